#include "screens/crafts/CraftWindows.h"
#include "assets/Template.h"
#include "model/events/CubeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/RewardEvents.h"

namespace GameMain
{
void CraftWindows::Created()
{
    Atlas = OpenScreen<PanelAtlas>(Host());
    ReceivedItems = OpenScreen<PanelReceivedItem>(Host()); // behind the windows, which stand wider, and before what is only told
    Cube = OpenScreen<PopupCube>(Host());
    CostumeTransfer = OpenScreen<PopupCostumeTransfer>(Host());
    AutoPotion = OpenScreen<PanelAutoPotion>(Host());
    PetSetting = OpenScreen<PanelPetSetting>(Host());
    AnswerCube();
    AnswerRewards();
    ItemEvents& items = ItemEvents::Instance();
    items.EventShowCostumeTransfer.Add(*this, [this] { CostumeTransfer->Host()->SetActive(true); });
    items.EventShowAutoPotionUI.Add(*this, [this] { AutoPotion->Host()->SetActive(true); });
}

void CraftWindows::AnswerCube()
{
    CubeEvents& cube = CubeEvents::Instance();
    cube.EventCubeOpen.Add(*this, [this](uint32_t npcId) {
        Cube->SetNpcId(npcId);
        Cube->Host()->SetActive(true);
    });
    cube.EventCubeClose.Add(*this, [this] { Cube->Host()->SetActive(false); });
    cube.EventCubeResult.Add(*this, [this](uint32_t npcId, const std::string& result) { Cube->OnCubeResult(npcId, result); });
    cube.EventCubeMaterialInfo.Add(*this,
                                   [this](uint32_t start, uint32_t count, const std::string& result) { Cube->OnCubeMaterialInfo(start, count, result); });
    cube.EventCubeSuccess.Add(*this, [this](uint32_t itemId, uint32_t count) { Cube->OnCubeSuccess(itemId, count); });
    cube.EventCubeFailed.Add(*this, [this] { Cube->OnCubeFailed(); });
    cube.EventCubeInfo.Add(*this, [this](uint32_t gold, uint32_t itemId, uint32_t count) { Cube->OnCubeInfo(gold, itemId, count); });
}

void CraftWindows::AnswerRewards()
{
    RewardEvents& rewards = RewardEvents::Instance();
    rewards.EventShowRewardView.Add(*this,
                                    [this](const std::string& title, const std::vector<GameItemData>& items, bool hasEffect, const std::string& message) {
                                        const auto view = OpenScreen<PopupRewardView>(Host());
                                        view->Host()->MoveTo(ReceivedItems->Host()->Index());
                                        view->SetTitle(title);
                                        view->SetItems(items);
                                        if (hasEffect) view->SetRewardEffect();
                                        view->SetMessage(message);
                                    });
    rewards.EventShowItemView.Add(*this, [this](const GameItemData& item) { OpenScreen<PopupItemView>(Host())->SetItem(item); });
}
}
