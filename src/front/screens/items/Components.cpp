#include "screens/Screens.h"
#include "screens/items/CharacterPreview.h"
#include "screens/items/PanelAttachRuvek.h"
#include "screens/items/PanelEquipmentView.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"
#include "screens/items/PanelUpgrade.h"
#include "screens/items/PopupEquipment.h"
#include "screens/items/PopupSafeBox.h"
#include "screens/items/PopupSelectRuvekStone.h"
#include "screens/items/StageFloor.h"
#include "screens/items/UIInventoryX.h"

namespace GameMain
{
void RegisterItemScreens()
{
    RegisterComponent<CharacterPreview>("CharacterPreview");
    RegisterComponent<StageFloor>("StageFloor");
    RegisterComponent<UIInventory>("UIInventory");
    RegisterComponent<UIInventoryX>("UIInventoryX");
    RegisterComponent<UIInventoryEquipment>("UIInventoryEquipment");
    RegisterComponent<UITooltip>("UITooltip");
    RegisterComponent<TooltipSidePanels>("TooltipSidePanels");
    RegisterComponent<ListViewItemReward>("ListViewItemReward");
    RegisterComponent<ListViewItemRewardComponent>("ListViewItemRewardComponent");
    RegisterComponent<PanelInventory>("PanelInventory");
    RegisterComponent<PanelEquipmentView>("PanelEquipmentView");
    RegisterComponent<PopupEquipment>("PopupEquipment");
    RegisterComponent<PopupEquipmentCostume>("PopupEquipmentCostume");
    RegisterComponent<PopupSafeBox>("PopupSafeBox");
    RegisterComponent<PopupSafeBoxMall>("PopupSafeBoxMall");
    RegisterComponent<PanelInventoryEquipment>("PanelInventoryEquipment");
    RegisterComponent<PanelInventoryCostume>("PanelInventoryCostume");
    RegisterComponent<UIRefineMaterial>("UIRefineMaterial");
    RegisterComponent<PanelRefineInformation>("PanelRefineInformation");
    RegisterComponent<PanelRefineResult>("PanelRefineResult");
    RegisterComponent<PanelUpgrade>("PanelUpgrade");
    RegisterComponent<UISelectItemDialog>("UISelectItemDialog");
    RegisterComponent<PanelAttachRuvek>("PanelAttachRuvek");
    RegisterComponent<PopupSelectRuvekStone>("PopupSelectRuvekStone");
}
}
