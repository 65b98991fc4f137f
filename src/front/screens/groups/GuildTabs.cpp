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
    GuildList::Activated(); // shows the known comments until the server answers
    GameRequests::Instance().SendGuildBoardRefreshCommentsRequest(0);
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
    Follow(guild.GetGuildMemberData());
    if (AwaitsAnswer() || _grades == guild.GetGradeData()) return;
    _grades = guild.GetGradeData();
    RedrawRows();
}

void GuildMembersController::Fill(ListRowBase& row, int index)
{
    ChangedGuildList::Fill(row, index);
    if (_popupGuild)
        static_cast<GuildMemberCellView&>(row).SetButtonHandler(_popupGuild->PopupSelectGrade(),
                                                                (*DataSource())[size_t(index)]);
}

void GuildGradesController::ReadAgain()
{
    for (const GradeRow& row : *DataSource())
        if (const GuildGradeData* grade = GameGuild::Instance().GetGradeData(row->Index))
            *row = {row->Index, grade->Name, grade->AuthorityFlag};
    RedrawRows();
}

void GuildGradesController::Refresh()
{
    std::vector<GradeRow> grades;
    for (const auto& [number, grade] : GameGuild::Instance().GetGradeData())
        grades.push_back(std::make_shared<GradeData>(number, grade.Name, grade.AuthorityFlag));
    Show(std::move(grades));
}

// Shows changes by others, but only after the player's own request has been answered, because the next change builds on
// it.
void GuildGradesController::Update(float)
{
    const auto isOld = [](const GradeRow& row) {
        const GuildGradeData* now = GameGuild::Instance().GetGradeData(row->Index);
        return now && (now->Name != row->Name || now->AuthorityFlag != row->AuthorityFlag);
    };
    if (!AwaitsAnswer() && std::ranges::any_of(*DataSource(), isOld)) ReadAgain();
}

void GuildGradesController::Fill(ListRowBase& row, int index)
{
    ChangedGuildList::Fill(row, index);
    if (_popupGuild) static_cast<GuildGradeCellView&>(row).SetButtonHandler(_popupGuild->PopupChangeGradeName());
}

// ---- skills and enemies

void GuildSkillList::Refresh()
{
    constexpr int32_t First = 151;
    const auto& told = GameGuild::Instance().GetGuildSkill();
    std::vector<GuildSkillRow> skills;
    for (const MetaData::SkillData* skill :
         MetaData::SkillData::FindEntities([](const auto& row) { return row.Type == SKILL_TYPE_GUILD; }))
    {
        const auto place = size_t(skill->Id - First);
        skills.push_back({skill, told && place < told->SkillLevel.size() ? told->SkillLevel[place] : uint8_t()});
    }
    Show(std::move(skills));
    Host()->Parent()->Find("Points")->Get<Label>()->SetText(std::to_string(told ? told->SkillPoint : 0));
}

static std::vector<GuildEnemyData> Enemies()
{
    const GameGuild& guild = GameGuild::Instance();
    std::vector<GuildEnemyData> enemies;
    for (const uint32_t id : guild.GetEnemyGuildIds())
        if (id) enemies.push_back({int32_t(id), guild.GetEnemyGuildName(id)});
    return enemies;
}

void GuildEnemiesController::Refresh() { Show(Enemies()); }

void GuildEnemiesController::Update(float)
{
    Follow(Enemies());
    Host()->Parent()->Find("Nobody")->SetActive(!DataSource()->Count());
}
}
