#include "server/player/character/Experience.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

namespace DevServer
{
namespace
{
// Enemies far above the player give no more experience than one that is five levels above.
double ExperienceFactor(uint32_t enemyLevel, uint32_t playerLevel)
{
    constexpr uint32_t MaxLevelsAbove = 5;
    const uint32_t maxLevel = playerLevel + MaxLevelsAbove;
    if (enemyLevel <= maxLevel) return 1;
    return double(Fights::LevelStats::Experience(maxLevel)) / Fights::LevelStats::Experience(enemyLevel);
}
}

// The party's mode decides whether its members get equal shares, or shares by level.
void Experience::Share(const WorldEntity& enemy)
{
    const Party* party = _world.parties.Of(Id());
    const std::vector<GameConnection*> players = PlayersWhoShare(enemy, party);
    const auto shareOf = [&](const GameConnection* player) {
        return party && party->mode == PARTY_EXP_DISTRIBUTION_PARITY ? 1 : player->Point(POINT_LEVEL);
    };
    int64_t allShares = 0;
    for (const GameConnection* player : players)
        allShares += shareOf(player);
    for (GameConnection* player : players)
    {
        const int32_t multiplier = player->IsLucky(POINT_EXP_DOUBLE_BONUS) ? 2 : 1;
        const double factor = ExperienceFactor(enemy.level, uint32_t(player->Point(POINT_LEVEL)));
        const double experience = enemy.experience * factor * shareOf(player) *
                                  (100 + player->party.ExperienceBonus()) / 100 /
                                  double(std::max<int64_t>(allShares, 1));
        player->experience.Gain(multiplier * int32_t(experience));
        player->quests.CountKill(enemy.race);
        if (enemy.type != TYPE_STONE) player->experience._lastVictim = enemy.race;
    }
}

std::vector<GameConnection*> Experience::PlayersWhoShare(const WorldEntity& enemy, const Party* party) const
{
    std::vector<GameConnection*> players{&_player};
    if (!party) return players;
    for (GameConnection* player : _world.players)
        if (player != &_player && party->members.contains(player->Id()) && player->view.Sees(enemy))
            players.push_back(player);
    return players;
}

void Experience::Gain(int32_t experience)
{
    constexpr int32_t MaxLevel = 99;
    int32_t level = Point(POINT_LEVEL), total = std::max(Point(POINT_EXP), 0) + experience;
    for (; level < MaxLevel && total >= Point(POINT_NEXT_EXP); ++level)
    {
        total -= Point(POINT_NEXT_EXP);
        SetPoint(POINT_NEXT_EXP, Fights::LevelStats::ExperienceToNextLevel(uint32_t(level + 1)));
        AddLevelPoints();
        RaiseLevel(level + 1);
        if (level == 1 && _character->wantsHints) Inform("HINT_POINTS");
    }
    SetPoint(POINT_EXP, total);
}

// Adds the points that each new level gives, to be spent on stats and skills.
void Experience::AddLevelPoints()
{
    constexpr int32_t StatPoints = 3;
    constexpr int32_t MaxSkillPoints = 3; // half a level for each of the path's six skills, as in AddPathSkills()
    SetPoint(POINT_STAT, Point(POINT_STAT) + StatPoints);
    const int32_t usable = UsableSkillPoints(*_character) - Point(POINT_SKILL);
    if (usable > 0) SetPoint(POINT_SKILL, Point(POINT_SKILL) + std::min(usable, MaxSkillPoints));
    SetPoint(POINT_SUB_SKILL, Point(POINT_SUB_SKILL) + 1); // for support skills
    if (_character->skills[SkillIndex_Riding].Level) SetPoint(POINT_HORSE_SKILL, Point(POINT_HORSE_SKILL) + 1);
}

void Experience::RaiseLevel(int32_t level)
{
    const int32_t oldLevel = Point(POINT_LEVEL);
    _character->info.Level = uint8_t(level);
    SetPoint(POINT_LEVEL, level);
    const PacketGCPointChange change{_body->Vid(), /*IsBaseStat=*/false, POINT_LEVEL, level - oldLevel, level};
    _world.SendToViewers(*_body, change, &_player);
    _body->level = uint32_t(level);
    if (Guild* guild = _world.guilds.Of(Id()))
    {
        PacketGCGuildSubMember& member = *guild->Member(Id());
        member.Level = uint8_t(level);
        _world.guilds.Send(_world, *guild, {.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {member}});
    }
    _player.equipment.UpdateDefence();
    _player.recovery.Heal(Point(POINT_MAX_HP), Point(POINT_MAX_SP));
    if (LearnToRide(*_character))
    {
        _player.training.SendSkills();
        if (_character->mount) _player.horse.Ride(true); // changes to the better horse
    }
    _player.skillPath.OfferLater();
    if (!_player.dialogs.IsAboutQuest()) _player.skillPath.Offer(); // otherwise the quest's own dialog comes first
}
}
