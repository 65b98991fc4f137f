#include "ItemWindows.h"
#include "assets/Template.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/StorageEvents.h"
#include "model/events/UpgradeEvents.h"
#include "screens/items/PanelAttachRuvek.h"
#include "screens/items/PanelEquipmentView.h"
#include "screens/items/PanelUpgrade.h"
#include "screens/items/PopupSelectRuvekStone.h"
#include "ui/PopupDialogs.h"
#include "ui/UIDialog.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::UI::Dialogs;

void ItemWindows::Created()
{
    static API::RemoteConfig config;
    API::RemoteConfig::Create(config).Global.IsMallEnabled = true;
    Bag = OpenScreen<PanelInventory>(Host());
    AnswerUpgrades();
    const auto gear = OpenScreen<PanelEquipmentView>(Host());
    ItemEvents::Instance().EventViewEquip.Add(*gear,
                                              [gear](uint32_t vid, const std::vector<EquipmentItemSet>& equips) { gear->SetCharacterEquipments(vid, equips); });
    PopupEvents::Instance().EventPopupOpen.Add(*this, [this](EnumMainMenu menu, EnumSubMenu tab) { OpenMenu(menu, tab); });
    StorageEvents::Instance().EventSafeBoxOpen.Add(*this, [this](uint8_t) { OpenMenu(EnumMainMenu::SafeBox); });
    StorageEvents::Instance().EventMallOpen.Add(*this, [this](uint8_t) { OpenMenu(EnumMainMenu::Mall); });
    AnswerQuestions();
}

void ItemWindows::OpenMenu(EnumMainMenu menu, EnumSubMenu tab)
{
    const MainMenu* shown = GameMenus::GetMainMenu(menu);
    if (!shown || menu == EnumMainMenu::ItemMall) return; // there is no mall in here
    if (_menu) _menu->SubMenuClear();
    else _menu = OpenScreen<PopupMain>(Host());
    _menu->DisplayMenu(*shown, tab);
}

void ItemWindows::AnswerUpgrades()
{
    ItemEvents& items = ItemEvents::Instance();
    UpgradeEvents& upgrades = UpgradeEvents::Instance();
    const auto upgrade = OpenScreen<PanelUpgrade>(Host());
    using Stone = EnumUpgradeStoneType;
    using Bonus = EnumUpgradeEnchantType;
    const auto open = [upgrade](EnumUpgradeType type, Stone stone, Bonus bonus, int32_t material, uint32_t cell) {
        upgrade->Host()->SetActive(true); // the first time its widgets wake
        upgrade->Clear();
        upgrade->SetSrcPos(type, material, stone, bonus);
        upgrade->SetDstPos(cell);
    };
    upgrades.EventShowUpgrade.Add(*upgrade, [open](uint32_t cell) { open(EnumUpgradeType::Refine, Stone::Add, Bonus::Add, -1, cell); });
    upgrades.EventShowUpgradeRefine.Add(
        *upgrade, [open](uint32_t material, uint32_t cell) { open(EnumUpgradeType::Refine, Stone::Add, Bonus::Add, int32_t(material), cell); });
    upgrades.EventShowUpgradeStone.Add(
        *upgrade, [open](Stone stone, uint32_t material, uint32_t cell) { open(EnumUpgradeType::Stone, stone, Bonus::Add, int32_t(material), cell); });
    upgrades.EventShowUpgradeEnchant.Add(
        *upgrade, [open](Bonus bonus, uint32_t material, uint32_t cell) { open(EnumUpgradeType::Enchantment, Stone::Add, bonus, int32_t(material), cell); });
    Refine = OpenScreen<PanelRefineInformation>(Host());
    items.EventRefineInformation.Add(*this, [this](uint8_t type, uint8_t pos, const RefineTable& table) { Refine->SetRefineInformation(type, pos, table); });
    const auto stone = OpenScreen<PanelAttachRuvek>(Host());
    upgrades.EventOpenRuvekAttachDialog.Add(*stone, [stone](int32_t source, int32_t target) { stone->Show(source, target); });
    const auto stones = OpenScreen<PopupSelectRuvekStone>(Host());
    items.EventSelectRuvekStone.Add(*stones, [stones] { stones->Host()->SetActive(true); });
}

void ItemWindows::AnswerQuestions()
{
    const auto question = OpenScreen<PopupDialogInfo>(Host());
    const auto amount = OpenScreen<PopupDialogMoney>(Host());
    const auto error = OpenScreen<UIDialog>(Host());
    PopupEvents::Instance().EventShowDialog.Add(*question, [question](const std::string& message, const ClickAction& ok, const ClickAction& cancel) {
        question->ShowDialog({}, message, "OK", ok, "CANCEL", cancel);
    });
    PopupEvents::Instance().EventErrorMessage.Add(*error, [error](const std::string& message) { error->ShowError(message); });
    ExchangeEvents& amounts = ExchangeEvents::Instance();
    amounts.EventDialogMoneyOpen.Add(*amount, [amount](const std::function<void(uint64_t)>& ok, const ClickAction& cancel, uint64_t now, int64_t most) {
        amount->Initialize(ok, cancel, now, most);
        amount->Host()->SetActive(true);
    });
    amounts.EventDialogMoneyClose.Add(*amount, [amount] { amount->Host()->SetActive(false); });
}
