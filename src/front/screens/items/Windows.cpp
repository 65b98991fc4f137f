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
void AddUpgradePanel(MainWindows& main)
{
    constexpr int32_t NoMaterial = -1;
    const auto open = [&main](int32_t materialCell, uint32_t itemCell) {
        PanelUpgrade& panel = main.Get<PanelUpgrade>();
        panel.Host()->SetActive(true); // the first activation creates its widgets
        panel.Clear();
        panel.SetDstPos(itemCell); // must come first: the material is checked against this item
        panel.SetSrcPos(EnumUpgradeType::Refine, materialCell, EnumUpgradeStoneType::Add, EnumUpgradeEnchantType::Add);
    };
    main.Add<PanelUpgrade>(MainCanvas::Canvas);
    main.On(&GameEventUIToUI::EventShowUpgrade, [open](uint32_t itemCell) { open(NoMaterial, itemCell); });
    main.On(&GameEventUIToUI::EventShowUpgradeRefine,
            [open](uint32_t materialCell, uint32_t itemCell) { open(int32_t(materialCell), itemCell); });
    // Nothing raises these two yet. An event without a handler would be logged.
    main.On(&GameEventUIToUI::EventShowUpgradeStone, [] {});
    main.On(&GameEventUIToUI::EventShowUpgradeEnchant, [] {});
}
}

void AddItemWindows(MainWindows& main)
{
    const auto openEquipment = [&main] { main.OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::Equipment); };
    const auto openCostumes = [&main] { main.OpenPopup(EnumMainMenu::Equipment, EnumSubMenu::EquipmentCostume); };
    main.Add<PanelInventory>(MainCanvas::Canvas);
    main.OnButton("ButtonInventory", [&main] { main.Toggle<PanelInventory>(); });
    main.OnButton("PanelMenu/ButtonGear", openEquipment);
    main.OnButton("PanelMenuTop/ButtonGear", openEquipment);
    main.OnButton("PanelMenu/ButtonCostume", openCostumes);
    AddUpgradePanel(main);

    main.Add<PanelRefineInformation>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventRefineInformation, [&main](uint8_t type, uint8_t cell, const RefineTable& table) {
        main.Get<PanelRefineInformation>().SetRefineInformation(type, cell, table);
    });
    main.Add<PanelAttachRuvek>(MainCanvas::Canvas);
    main.On(&GameEventUIToUI::EventOpenRuvekAttachDialog,
            [&main](int32_t stoneCell, int32_t itemCell) { main.Get<PanelAttachRuvek>().Show(stoneCell, itemCell); });
    main.Add<PopupSelectRuvekStone>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventSelectRuvekStone,
            [&main] { main.Get<PopupSelectRuvekStone>().Host()->SetActive(true); });
    main.Add<PanelEquipmentView>(MainCanvas::Canvas);
    main.On(&GameEventToUI::EventViewEquip, [&main](uint32_t vid, const std::vector<EquipmentItemSet>& worn) {
        main.Get<PanelEquipmentView>().SetCharacterEquipments(vid, worn);
        Log::Info(" View equipments of VID: {}", vid);
    });
    // These belong to NPCs, quests and players of the land that the player leaves.
    main.OnMapLoading(
        [&main] { main.Close<PanelUpgrade, PanelRefineInformation, PopupSelectRuvekStone, PanelEquipmentView>(); });
}
}
