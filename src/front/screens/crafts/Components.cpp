#include "screens/Screens.h"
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
void RegisterCraftScreens()
{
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
