#include "screens/groups/GuildTabs.h"
#include "model/events/GuildEvents.h"
#include "screens/groups/PopupGuild.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"

namespace GameMain
{
// ---- news

void GuildNewsController::Created()
{
    GuildEvents::Instance().EventGuildBoardCommentRefresh.Add(*this, [this] { Refresh(); });
}

void GuildNewsController::Activated()
{
    GuildList::Activated(); // shows the known comments until the server replies
    GameRequests::Instance().SendGuildBoardRefreshCommentsRequest(/*highestIndex=*/0); // all
}

void GuildNewsController::Refresh()
{
    const auto comments = GameGuild::Instance().GetComments();
    if (DataSource() && comments.size() != size_t(DataSource()->Count()))
        EventSystem::Current()->CancelPresses(*Host(), EventSystem::ExpectedContentDelay); // rows move
    Show(comments);
}

// ---- members and grades

void GuildMembersController::Refresh() { Show(GameGuild::Instance().GetGuildMemberData()); }

void GuildMembersController::Update(float)
{
    const GameGuild& guild = GameGuild::Instance();
    if (_members != guild.GetGuildMemberData())
    {
        std::vector<GuildMemberData> rows = _members = guild.GetGuildMemberData();
        // The model moves a member to its end when their level or donation changes. The rows keep their order.
        std::ranges::stable_sort(rows, {}, [this](const GuildMemberData& member) {
            return std::ranges::find(*DataSource(), member.PlayerId, &GuildMemberData::PlayerId) -
                   DataSource()->begin();
        });
        UpdateRows(std::move(rows));
    }
    if (IsReloadPending() || _grades == guild.GetGradeData()) return;
    _grades = guild.GetGradeData();
    RedrawRows();
}

void GuildMembersController::Fill(ListRowBase& row, int index)
{
    EditableGuildList::Fill(row, index);
    if (_popupGuild)
        static_cast<GuildMemberCellView&>(row).SetButtonHandler(_popupGuild->PopupSelectGrade(),
                                                                (*DataSource())[size_t(index)]);
}

void GuildGradesController::ReloadRows()
{
    for (const GradeRow& row : *DataSource())
        if (const GuildGradeData* grade = GameGuild::Instance().GetGradeData(row->Index))
            *row = {.Index = row->Index, .Name = grade->Name, .AuthorityFlag = grade->AuthorityFlag};
    RedrawRows();
}

void GuildGradesController::Refresh()
{
    std::vector<GradeRow> grades;
    for (const auto& [number, grade] : GameGuild::Instance().GetGradeData())
        grades.push_back(std::make_shared<GradeData>(number, grade.Name, grade.AuthorityFlag));
    Show(std::move(grades));
}

// Shows changes by others, but not while a change by the player is pending: its row already has the new values.
void GuildGradesController::Update(float)
{
    const auto isOutdated = [](const GradeRow& row) {
        const GuildGradeData* grade = GameGuild::Instance().GetGradeData(row->Index);
        return grade && (grade->Name != row->Name || grade->AuthorityFlag != row->AuthorityFlag);
    };
    if (!IsReloadPending() && std::ranges::any_of(*DataSource(), isOutdated)) ReloadRows();
}

void GuildGradesController::Fill(ListRowBase& row, int index)
{
    EditableGuildList::Fill(row, index);
    if (_popupGuild) static_cast<GuildGradeCellView&>(row).SetButtonHandler(_popupGuild->PopupChangeGradeName());
}

// ---- skills and enemies

void GuildSkillList::Refresh()
{
    constexpr int32_t FirstSkillId = 151;
    const auto& guildSkills = GameGuild::Instance().GetGuildSkill(); // none until the server has sent them
    std::vector<GuildSkillRow> skills;
    for (const MetaData::SkillData* skill :
         MetaData::SkillData::FindEntities([](const auto& row) { return row.Type == SKILL_TYPE_GUILD; }))
    {
        const auto index = size_t(skill->Id - FirstSkillId);
        const bool isKnown = guildSkills && index < guildSkills->SkillLevel.size();
        skills.push_back({.Skill = skill, .Level = isKnown ? guildSkills->SkillLevel[index] : uint8_t()});
    }
    Show(std::move(skills));
    Host()->Parent()->Find("Points")->Get<Label>()->SetText(std::to_string(guildSkills ? guildSkills->SkillPoint : 0));
}

static std::vector<GuildEnemyData> GetEnemies()
{
    const GameGuild& guild = GameGuild::Instance();
    std::vector<GuildEnemyData> enemies;
    for (const uint32_t id : guild.GetEnemyGuildIds())
        if (id) enemies.push_back({int32_t(id), guild.GetEnemyGuildName(id)});
    return enemies;
}

void GuildEnemiesController::Refresh() { Show(GetEnemies()); }

void GuildEnemiesController::Update(float)
{
    UpdateRows(GetEnemies());
    Host()->Parent()->Find("Nobody")->SetActive(!DataSource()->Count());
}
}
