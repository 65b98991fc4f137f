#include "screens/Screens.h"
#include "screens/groups/GuildPrompts.h"
#include "screens/groups/GuildWarBoards.h"
#include "screens/groups/PanelParty.h"
#include "screens/groups/PopupGuild.h"

namespace GameMain
{
void RegisterGroupScreens()
{
    RegisterComponent<PanelParty>("PanelParty");
    RegisterComponent<PanelPartyController>("PanelPartyController");
    RegisterComponent<PanelPartyMemberInfo>("PanelPartyMemberInfo");
    RegisterComponent<PartyCellView>("PartyCellView");
    RegisterComponent<PartyRowCellView>("PartyRowCellView");
    RegisterComponent<PopupGuild>("PopupGuild");
    RegisterComponent<GuildNewsController>("GuildNewsController");
    RegisterComponent<GuildNewsCellView>("GuildNewsCellView");
    RegisterComponent<GuildMembersController>("GuildMembersController");
    RegisterComponent<GuildMemberCellView>("GuildMemberCellView");
    RegisterComponent<GuildGradesController>("GuildGradesController");
    RegisterComponent<GuildGradeCellView>("GuildGradeCellView");
    RegisterComponent<GuildSkillList>("GuildSkillList");
    RegisterComponent<GuildSkillCellView>("GuildSkillCellView");
    RegisterComponent<GuildEnemiesController>("GuildEnemiesController");
    RegisterComponent<GuildEnemyCellView>("GuildEnemyCellView");
    RegisterComponent<GuildWarBoards>("GuildWarBoards");
    RegisterComponent<PanelGuildWarScoreBoard>("PanelGuildWarScoreBoard");
    RegisterComponent<GuildPrompts>("GuildPrompts");
}
}
