#pragma once
#include "assets/Template.h"
#include "ui/Label.h"
#include <functional>
#include <map>

namespace GameMain
{
// The score board of one war. Numbers are -1 until the server has sent them.
class PanelGuildWarScoreBoard final : public Component
{
public:
    void Initialize(uint32_t allyGuildId, uint32_t enemyGuildId);
    void SetScore(uint32_t gainGuildId, uint32_t opponentGuildId, int32_t score);
    void UpdateMemberCount(uint32_t guildId, int32_t memberCount);
    static constexpr float Height = 66, ShortHeight = 30;
    void SetShort(bool isShort); // shows both guilds in one line instead of two

    void Widgets(auto&& bind)
    {
        bind("Ally", _allyLine);
        bind("Line", _line);
        bind("Enemy", _enemyLine);
        bind("Enemy/AllyScore", _allyScoreBeside);
        bind("Ally/Name", _ally.name);
        bind("Ally/Score", _ally.scoreText);
        bind("Ally/Count", _ally.countGroup);
        bind("Ally/Count/Text", _ally.countText);
        bind("Enemy/Name", _enemy.name);
        bind("Enemy/Score", _enemy.scoreText);
        bind("Enemy/Count", _enemy.countGroup);
        bind("Enemy/Count/Text", _enemy.countText);
    }

private:
    struct Side
    {
        uint32_t guildId = 0;
        std::string guildName;
        int32_t score = -1, memberCount = -1;
        Ref<Label> name, scoreText, countText;
        Ref<Object> countGroup;
    };
    Side* SideOf(uint32_t guildId); // null for other guilds
    void Refresh();
    Side _ally, _enemy;
    Ref<Object> _allyLine, _line;
    Ref<Rectangle> _enemyLine;
    Ref<Label> _allyScoreBeside; // shown in the enemy's line if there is only one line
};

// A board for each war. The order in which the server names the two guilds doesn't matter.
class GuildWarBoards final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupGuild/GuildWarBoards";
    std::function<bool()> IsAreaOccupied; // whether a countdown is shown at the top

    void StartWar(uint32_t ownGuildId, uint32_t opponentGuildId);
    void EndWar(uint32_t ownGuildId, uint32_t opponentGuildId);
    void SetScore(uint32_t gainGuildId, uint32_t opponentGuildId, int32_t points);
    void UpdateMemberCounts(uint32_t guildId1, int32_t count1, uint32_t guildId2, int32_t count2);
    void Clear();

    void Created() override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind) { bind("Board", _panelGuildWarScoreBoard); }

private:
    PanelGuildWarScoreBoard* Find(uint32_t guildId1, uint32_t guildId2) const; // null without such a war
    void ArrangeBoards(bool isBelowCountdown) const;

    Ref<PanelGuildWarScoreBoard> _panelGuildWarScoreBoard; // the template
    // By the IDs of both guilds, the lower one first.
    std::map<std::pair<uint32_t, uint32_t>, Ref<PanelGuildWarScoreBoard>> _panelGuildWarScoreBoards;
    glm::vec2 _defaultPosition{0};   // without a countdown
    std::pair<size_t, bool> _layout; // the number of boards, and whether a countdown is above them
};
}
