#include "screens/Screens.h"
#include "screens/crafts/CraftWindows.h"

namespace GameMain
{
void RegisterCraftScreens()
{
    RegisterComponent<CraftWindows>("CraftWindows");
    RegisterComponent<PopupCube>("PopupCube");
    RegisterComponent<CubeRowList>("CubeRowList");
    RegisterComponent<CubeRowCellView>("CubeRowCellView");
    RegisterComponent<PopupCollection>("PopupCollection");
    RegisterComponent<ListViewCollection>("ListViewCollection");
    RegisterComponent<ListViewCollectionItemComponent>("ListViewCollectionItemComponent");
    RegisterComponent<DialogCollectionAdd>("DialogCollectionAdd");
    RegisterComponent<DialogCollectionSelectItem>("DialogCollectionSelectItem");
    RegisterComponent<PopupCostumeTransfer>("PopupCostumeTransfer");
    RegisterComponent<PopupSelectCostumeItem>("PopupSelectCostumeItem");
    RegisterComponent<PanelAutoPotion>("PanelAutoPotion");
    RegisterComponent<ListViewAutoWaters>("ListViewAutoWaters");
    RegisterComponent<ListViewAutoWatersItemComponent>("ListViewAutoWatersItemComponent");
    RegisterComponent<PanelPetSetting>("PanelPetSetting");
    RegisterComponent<PanelReceivedItem>("PanelReceivedItem");
    RegisterComponent<PickupItemComponent>("PickupItemComponent");
    RegisterComponent<PanelLoot>("PanelLoot");
    RegisterComponent<LootItem>("LootItem");
    RegisterComponent<PopupRewardView>("PopupRewardView");
    RegisterComponent<TileViewReward>("TileViewReward");
    RegisterComponent<TileViewRewardComponent>("TileViewRewardComponent");
    RegisterComponent<PopupItemView>("PopupItemView");
    RegisterComponent<PanelAtlas>("PanelAtlas");
    RegisterComponent<AtlasList>("AtlasList");
    RegisterComponent<AtlasListRow>("AtlasListRow");
}
}
