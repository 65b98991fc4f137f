#include "server/player/character/Experience.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

namespace DevServer
{
// Party members who see the enemy share its experience, by level or equally.
void Experience::Share(const WorldEntity& enemy)
{
    std::vector<GameConnection*> all{&_player};
    const Party* party = _world.parties.Of(Id());
    if (party)
        for (GameConnection* player : _world.players)
            if (player != &_player && party->members.contains(player->Id()) && player->view.Sees(enemy))
                all.push_back(player);
    const auto share = [&](const GameConnection* player) {
        return party && party->mode == PARTY_EXP_DISTRIBUTION_PARITY ? 1 : player->Point(POINT_LEVEL);
    };
    int64_t shares = 0;
    for (const GameConnection* player : all)
        shares += share(player);
    constexpr uint32_t MaxLevelsAbove = 5; // enemies further above the player give no more experience
    for (GameConnection* player : all)
    {
        const auto highest = uint32_t(player->Point(POINT_LEVEL)) + MaxLevelsAbove;
        const double worth = enemy.level <= highest ? 1
                                                    : double(Fights::LevelStats::Experience(highest)) /
                                                          Fights::LevelStats::Experience(enemy.level);
        const int32_t times = player->IsLucky(POINT_EXP_DOUBLE_BONUS) ? 2 : 1;
        player->experience.Gain(
            times * int32_t(enemy.experience * worth * share(player) * (100 + player->party.ExperienceBonus()) / 100 /
                            double(std::max<int64_t>(shares, 1))));
        player->quests.CountKill(enemy.race);
        player->experience._lastVictim = enemy.race;
    }
}

void Experience::Gain(int32_t experience)
{
    constexpr int32_t HighestLevel = 99;
    int32_t level = Point(POINT_LEVEL), all = std::max(Point(POINT_EXP), 0) + experience;
    for (; level < HighestLevel && all >= Point(POINT_NEXT_EXP); ++level)
    {
        all -= Point(POINT_NEXT_EXP);
        SetPoint(POINT_NEXT_EXP, Fights::LevelStats::NextLevel(uint32_t(level + 1)));
        SetPoint(POINT_STAT, Point(POINT_STAT) + 3);
        // Half a level for each skill, the rate of predefined characters.
        if (const int32_t useful = UsableSkillPoints(*_character) - Point(POINT_SKILL); useful > 0)
            SetPoint(POINT_SKILL, Point(POINT_SKILL) + std::min(useful, 3));
        SetPoint(POINT_SUB_SKILL, Point(POINT_SUB_SKILL) + 1);
        if (_character->skills[SkillIndex_Riding].Level) SetPoint(POINT_HORSE_SKILL, Point(POINT_HORSE_SKILL) + 1);
        RaiseLevel(level + 1);
        if (level == 1 && _character->wantsHints) Inform("HINT_POINTS");
    }
    SetPoint(POINT_EXP, all);
}

void Experience::RaiseLevel(int32_t level)
{
    const int32_t old = Point(POINT_LEVEL);
    _character->info.Level = uint8_t(level);
    SetPoint(POINT_LEVEL, level);
    _world.SendToViewers(*_body, PacketGCPointChange{_body->Vid(), false, POINT_LEVEL, level - old, level}, &_player);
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
