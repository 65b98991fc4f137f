#include "core/Log.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "net/packets/GCItems.h"
#include "scenes/MainWindows.h"
#include "screens/items/PanelAttachRuvek.h"
#include "screens/items/PanelEquipmentView.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"
#include "screens/items/PanelUpgrade.h"
#include "screens/items/PopupSelectRuvekStone.h"

namespace GameMain
{
namespace
{
void AnswerUpgrades(MainWindows& main)
{
    using Stone = EnumUpgradeStoneType;
    using Bonus = EnumUpgradeEnchantType;
    const auto open = [&main](int32_t material, uint32_t cell) {
        PanelUpgrade& upgrade = main.Get<PanelUpgrade>();
        upgrade.Host()->SetActive(true); // the first activation creates its widgets
        upgrade.Clear();
        upgrade.SetDstPos(cell); // must come first: the material is checked against the target
        upgrade.SetSrcPos(EnumUpgradeType::Refine, material, Stone::Add, Bonus::Add);
    };
    main.Add<PanelUpgrade>(MainCanvas::Canvas);
    main.On(&GameEventUIToUI::EventShowUpgrade, [open](uint32_t cell) { open(-1, cell); });
    main.On(&GameEventUIToUI::EventShowUpgradeRefine,
            [open](uint32_t material, uint32_t cell) { open(int32_t(material), cell); });
    main.On(&GameEventUIToUI::EventShowUpgradeStone, [] {});
    main.On(&GameEventUIToUI::EventShowUpgradeEnchant, [] {});
}
}

void ItemWindows(MainWindows& main)
{
    main.Add<PanelInventory>(MainCanvas::Canvas);
    main.OnButton("ButtonInventory", [&main] { main.Toggle<PanelInventory>(); });
    main.OnButton("PanelMenu/ButtonGear", [&main] { main.OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::Equipment); });
    main.OnButton("PanelMenuTop/ButtonGear",
                  [&main] { main.OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::Equipment); });
    main.OnButton("PanelMenu/ButtonCostume",
                  [&main] { main.OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::EquipmentCostume); });
    AnswerUpgrades(main);

    main.Add<PanelRefineInformation>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventRefineInformation, [&main](uint8_t type, uint8_t cell, const RefineTable& table) {
        main.Get<PanelRefineInformation>().SetRefineInformation(type, cell, table);
    });
    main.Add<PanelAttachRuvek>(MainCanvas::Canvas);
    main.On(&GameEventUIToUI::EventOpenRuvekAttachDialog,
            [&main](int32_t source, int32_t target) { main.Get<PanelAttachRuvek>().Show(source, target); });
    main.Add<PopupSelectRuvekStone>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventSelectRuvekStone,
            [&main] { main.Get<PopupSelectRuvekStone>().Host()->SetActive(true); });
    main.Add<PanelEquipmentView>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventViewEquip, [&main](uint32_t vid, const std::vector<EquipmentItemSet>& worn) {
        main.Get<PanelEquipmentView>().SetCharacterEquipments(vid, worn);
        Log::Info(" View equipments of VID: {}", vid);
    });
    // Their NPCs stay behind.
    main.OnMapLoading(
        [&main] { main.Close<PanelUpgrade, PanelRefineInformation, PopupSelectRuvekStone, PanelEquipmentView>(); });
}
}
