#pragma once
#include "screens/crafts/PanelAtlas.h"
#include "screens/crafts/PanelAutoPotion.h"
#include "screens/crafts/PanelLoot.h"
#include "screens/crafts/PanelPetSetting.h"
#include "screens/crafts/PanelReceivedItem.h"
#include "screens/crafts/PopupCollection.h"
#include "screens/crafts/PopupCostumeTransfer.h"
#include "screens/crafts/PopupCube.h"
#include "screens/crafts/PopupRewardView.h"

namespace GameMain
{
// The windows of this folder on one screen. They come when the game's events ask for them.
class CraftWindows final : public Component
{
public:
    void Created() override;

    Ref<PanelAtlas> Atlas;
    Ref<PopupCube> Cube;
    Ref<PopupCostumeTransfer> CostumeTransfer;
    Ref<PanelAutoPotion> AutoPotion;
    Ref<PanelPetSetting> PetSetting;
    Ref<PanelReceivedItem> ReceivedItems;

private:
    void AnswerCube();
    void AnswerRewards();
};
}
