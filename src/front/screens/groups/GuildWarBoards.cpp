#include "screens/groups/GuildWarBoards.h"
#include "model/GameChat.h"
#include "model/GameGuild.h"
#include "runtime/Instantiate.h"
#include "ui/Rectangle.h"

namespace GameMain
{
// ---- one board

void PanelGuildWarScoreBoard::Initialize(uint32_t allyGuildId, uint32_t enemyGuildId)
{
    _ally.guildId = allyGuildId;
    _enemy.guildId = enemyGuildId;
    for (Side* side : {&_ally, &_enemy})
    {
        const std::string* name = GameGuild::Instance().GetGuildName(side->guildId);
        side->guildName = name ? GameChat::RemoveRichText(*name) : "";
        side->score = -1;
        side->memberCount = -1;
    }
    Refresh();
}

PanelGuildWarScoreBoard::Side* PanelGuildWarScoreBoard::SideOf(uint32_t guildId)
{
    if (guildId == _ally.guildId) return &_ally;
    return guildId == _enemy.guildId ? &_enemy : nullptr;
}

void PanelGuildWarScoreBoard::SetScore(uint32_t gainGuildId, uint32_t /*opponentGuildId*/, int32_t score)
{
    if (Side* side = SideOf(gainGuildId)) side->score = score;
    Refresh();
}

void PanelGuildWarScoreBoard::UpdateMemberCount(uint32_t guildId, int32_t memberCount)
{
    if (Side* side = SideOf(guildId)) side->memberCount = memberCount;
    Refresh();
}

void PanelGuildWarScoreBoard::Refresh()
{
    const bool isCounted = _ally.memberCount != -1 && _enemy.memberCount != -1;
    for (const Side* side : {&_ally, &_enemy})
    {
        side->name->SetText(isCounted ? fmt::format("{}({})", side->guildName, side->memberCount) : side->guildName);
        side->scoreText->SetText(std::to_string(side->score)); // -1 until the first score, which comes at once
        if (isCounted) side->countText->SetText(std::to_string(side->memberCount));
        side->countGroup->SetActive(isCounted);
    }
    _allyScoreBeside->SetText(_ally.scoreText->Text());
}

void PanelGuildWarScoreBoard::SetShort(bool isShort)
{
    const float margin = isShort ? 1.5f : 5; // below the enemy's line
    Rectangle::GetOrAdd(*Host()).SetSize(1, isShort ? ShortHeight : Height);
    _enemyLine->SetPosition({_enemyLine->Position().x, margin + _enemyLine->Pivot().y * _enemyLine->Size().y});
    _allyScoreBeside->Host()->SetActive(isShort);
    for (const Ref<Object>& part : {_allyLine, _line})
        part->SetActive(!isShort);
}

// ---- all boards

void GuildWarBoards::Created()
{
    _panelGuildWarScoreBoard->Host()->SetActive(false);
    _defaultPosition = Rectangle::Of(*Host())->Position();
}

void GuildWarBoards::LateUpdate(float)
{
    const bool isBelowCountdown = IsAreaOccupied && IsAreaOccupied();
    const std::pair layout(_panelGuildWarScoreBoards.size(), isBelowCountdown);
    if (std::exchange(_layout, layout) != layout) ArrangeBoards(isBelowCountdown);
}

// Places the boards beside the small map. If there isn't room for all, they are short, and the oldest are hidden until
// others end.
void GuildWarBoards::ArrangeBoards(bool isBelowCountdown) const
{
    constexpr float TotalHeight = 138, CountdownHeight = 56, Gap = 6;
    const float offset = isBelowCountdown ? CountdownHeight : 0;
    const float availableHeight = TotalHeight - offset;
    const auto countFitting = [&](float boardHeight) { return size_t((availableHeight + Gap) / (boardHeight + Gap)); };
    const bool isShort = _panelGuildWarScoreBoards.size() > countFitting(PanelGuildWarScoreBoard::Height);
    const size_t maxBoards =
        countFitting(isShort ? PanelGuildWarScoreBoard::ShortHeight : PanelGuildWarScoreBoard::Height);
    Rectangle::Of(*Host())->SetPosition(_defaultPosition - glm::vec2(0, offset));
    for (const auto& [guilds, board] : _panelGuildWarScoreBoards)
    {
        board->SetShort(isShort);
        board->Host()->SetActive(board->Host()->Index() <= maxBoards); // child 0 is the template
    }
}

PanelGuildWarScoreBoard* GuildWarBoards::Find(uint32_t guildId1, uint32_t guildId2) const
{
    const auto found = _panelGuildWarScoreBoards.find(std::minmax(guildId1, guildId2));
    return found == _panelGuildWarScoreBoards.end() ? nullptr : found->second.Get();
}

void GuildWarBoards::StartWar(uint32_t ownGuildId, uint32_t opponentGuildId)
{
    Ref<PanelGuildWarScoreBoard>& board = _panelGuildWarScoreBoards[std::minmax(ownGuildId, opponentGuildId)];
    if (!board)
    {
        const Ref<Object> boardTemplate = _panelGuildWarScoreBoard->Host();
        board = Instantiate(boardTemplate, boardTemplate->Parent())->Get<PanelGuildWarScoreBoard>();
        board->Host()->MoveTo(boardTemplate->Index() + 1); // the newest board is at the top
        board->Initialize(ownGuildId, opponentGuildId);
    }
    board->Host()->SetActive(true);
    _layout = {}; // arranges the boards again
}

void GuildWarBoards::EndWar(uint32_t ownGuildId, uint32_t opponentGuildId)
{
    const auto found = _panelGuildWarScoreBoards.find(std::minmax(ownGuildId, opponentGuildId));
    if (found == _panelGuildWarScoreBoards.end()) return;
    Destroy(found->second->Host());
    _panelGuildWarScoreBoards.erase(found);
}

void GuildWarBoards::SetScore(uint32_t gainGuildId, uint32_t opponentGuildId, int32_t points)
{
    if (PanelGuildWarScoreBoard* board = Find(gainGuildId, opponentGuildId))
        board->SetScore(gainGuildId, opponentGuildId, points);
}

void GuildWarBoards::UpdateMemberCounts(uint32_t guildId1, int32_t count1, uint32_t guildId2, int32_t count2)
{
    PanelGuildWarScoreBoard* board = Find(guildId1, guildId2);
    if (!board) return;
    board->UpdateMemberCount(guildId1, count1);
    board->UpdateMemberCount(guildId2, count2);
}

void GuildWarBoards::Clear()
{
    for (const auto& [guilds, board] : _panelGuildWarScoreBoards)
        Destroy(board->Host());
    _panelGuildWarScoreBoards.clear();
}
}
