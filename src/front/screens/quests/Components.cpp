#include "screens/Screens.h"
#include "screens/quests/PanelQuestTrack.h"
#include "screens/quests/PopupGuildBuilding.h"
#include "screens/quests/QuestLayer.h"
#include "screens/quests/QuestLists.h"
#include "screens/quests/UIQuestDialog.h"

namespace GameMain
{
void RegisterQuestScreens()
{
    RegisterComponent<UIQuestDialog>("UIQuestDialog");
    RegisterComponent<QuestLayer>("QuestLayer");
    RegisterComponent<PanelQuest>("PanelQuest");
    RegisterComponent<PanelQuestController>("PanelQuestController");
    RegisterComponent<QuestRowCellView>("QuestRowCellView");
    RegisterComponent<PanelQuestList>("PanelQuestList");
    RegisterComponent<PanelQuestListController>("PanelQuestListController");
    RegisterComponent<QuestListRowCellView>("QuestListRowCellView");
    RegisterComponent<PanelQuestTrack>("PanelQuestTrack");
    RegisterComponent<PopupGuildBuilding>("PopupGuildBuilding");
    RegisterComponent<BuildingMaterialList>("BuildingMaterialList");
    RegisterComponent<BuildingMaterialCellView>("BuildingMaterialCellView");
}
}
