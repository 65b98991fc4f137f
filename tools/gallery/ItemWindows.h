#pragma once
#include "model/MainMenu.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"
#include "ui/popup/PopupMain.h"

// The windows of items, which come when the game's events ask for them, as the main scene does it.
class ItemWindows final : public Platform::Component
{
public:
    void Created() override;
    void OpenMenu(GameMain::EnumMainMenu menu, GameMain::EnumSubMenu tab = GameMain::EnumSubMenu::Default);

    Platform::Ref<GameMain::PanelInventory> Bag;
    Platform::Ref<GameMain::PanelRefineInformation> Refine;

private:
    void AnswerUpgrades();
    void AnswerQuestions();
    Platform::Ref<GameMain::PopupMain> _menu;
};
