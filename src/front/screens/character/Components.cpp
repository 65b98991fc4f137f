#include "screens/Screens.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PanelQuickBar.h"
#include "screens/character/PanelQuickBars.h"
#include "screens/character/PanelQuickSlotEdit.h"
#include "screens/character/PlayerCopy.h"
#include "screens/character/PopupCharacterInfo.h"
#include "screens/character/PopupSkill.h"
#include "screens/character/QuickItemButton.h"
#include "screens/character/UIActionBar.h"
#include "screens/character/UISkillPages.h"

namespace GameMain
{
void RegisterCharacterScreens()
{
    RegisterComponent<SkillRow>("SkillRow");
    RegisterComponent<SkillCooldown>("SkillCooldown");
    RegisterComponent<QuickBarButton>("QuickBarButton");
    RegisterComponent<QuickItemButton>("QuickItemButton");
    RegisterComponent<RadialQuickbar>("RadialQuickbar");
    RegisterComponent<PanelQuickBar>("PanelQuickBar");
    RegisterComponent<PanelQuickBars>("PanelQuickBars");
    RegisterComponent<UIActionBar>("UIActionBar");
    RegisterComponent<QuickSlotList>("QuickSlotList");
    RegisterComponent<QuickSlotCellView>("QuickSlotCellView");
    RegisterComponent<PanelQuickSlotEdit>("PanelQuickSlotEdit");
    RegisterComponent<SkillList>("SkillList");
    RegisterComponent<SkillCellView>("SkillCellView");
    RegisterComponent<PopupSkill>("PopupSkill");
    RegisterComponent<UISkillSlot>("UISkillSlot");
    RegisterComponent<UIPassiveSkillSlot>("UIPassiveSkillSlot");
    RegisterComponent<UIPassiveSkillPageRow>("UIPassiveSkillPageRow");
    RegisterComponent<UIPassiveSkillPageTab>("UIPassiveSkillPageTab");
    RegisterComponent<UIPassiveSkillPage>("UIPassiveSkillPage");
    RegisterComponent<UISkillPage>("UISkillPage");
    RegisterComponent<UISkillWindow>("UISkillWindow");
    RegisterComponent<TurnPreview>("TurnPreview");
    RegisterComponent<ListViewCharacterPoints>("ListViewCharacterPoints");
    RegisterComponent<ListViewCharacterPointsItemComponent>("ListViewCharacterPointsItemComponent");
    RegisterComponent<PopupCharacterInfo>("PopupCharacterInfo");
    RegisterComponent<PanelMyCharacterInfo>("PanelMyCharacterInfo");
    RegisterComponent<PanelAlignment>("PanelAlignment");
}
}
