#include "net/packets/GCQuest.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

// Guild wars on the battlefield map, with a camp and a flag for each guild. Both guild masters have agreed to them.
namespace DevServer
{
namespace
{
constexpr const char* Map = "map_battlefield";

// `what`: "camp" or "flag".
Atlas::Place PlaceOf(const World& world, const char* what, size_t side)
{
    return world.atlas.Find(fmt::format("{}/{}-{}", Map, what, side + 1)).value_or(Atlas::Place());
}

// Returns null if the player is elsewhere or still changing maps.
GameConnection* FindOnBattlefield(const World& world, uint32_t pid)
{
    GameConnection* player = world.FindByPid(pid).player;
    if (!player || player->travel.IsLeaving()) return nullptr;
    return world.atlas.MapAt(player->Body().Destination()) == Map ? player : nullptr;
}

GameConnection* FindAliveOnBattlefield(const World& world, uint32_t pid)
{
    GameConnection* player = FindOnBattlefield(world, pid);
    return player && !Fights::IsDead(player->Body()) ? player : nullptr;
}

void SendToFighters(const World& world, const auto& fighters, const std::string& notice)
{
    for (const auto& [pid, fighter] : fighters)
        if (GameConnection* player = FindOnBattlefield(world, pid))
            player->Send(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = notice, .Buffer = {}});
}
}

// ---- fighters

// Asks all members of both guilds whether they come.
void Wars::CallMembers(World& world, War& war)
{
    constexpr int32_t SecondsToAnswer = 30;
    constexpr Milliseconds TimeToGather = 60'000;
    war.state = War::Gathering;
    war.stateEnd = Now() + TimeToGather;
    for (size_t side = 0; side < 2; ++side)
    {
        const std::string question = Token("SAY_WAR_CALL", {world.guilds.Find(war.guilds[1 - side])->Info.Name});
        for (const PacketGCGuildSubMember& member : world.guilds.Find(war.guilds[side])->Members)
            if (GameConnection* player = world.FindByPid(member.PID).player)
            {
                war.called.insert(member.PID);
                player->Send(PacketGCQuestConfirm{question, SecondsToAnswer, member.PID});
            }
    }
}

bool Wars::AnswerCall(World& world, GameConnection& player, bool accepts)
{
    const uint32_t pid = player.Id();
    const auto war = std::ranges::find_if(_wars, [&](const War& one) { return one.called.contains(pid); });
    if (war == _wars.end()) return false;
    war->called.erase(pid);
    const Guild* guild = world.guilds.Of(pid);
    if (!accepts || war->state != War::Gathering || !guild || !war->Includes(guild->Info.GuildID)) return true;
    if (Fights::IsDead(player.Body())) player.recovery.Revive(false);
    const size_t side = war->SideOf(guild->Info.GuildID);
    war->fighters[pid] = {.side = side, .returnPosition = player.Body().PositionAt(Now())};
    player.travel.Warp(PlaceOf(world, "camp", side).position);
    return true;
}

bool Wars::IsFighter(const War& war, uint32_t pid)
{
    const auto fighter = war.fighters.find(pid);
    return fighter != war.fighters.end() && !fighter->second.isOut;
}

bool Wars::MayBeAt(const World& world, uint32_t pid, glm::vec2 position) const
{
    return world.atlas.MapAt(position) != Map ||
           std::ranges::any_of(_wars, [&](const War& war) { return IsFighter(war, pid); });
}

// Fighters who are out, and all in a battle, return to where they came from. In other wars they may choose the town,
// which is their camp here.
std::optional<glm::vec2> Wars::RevivalPosition(const World& world, uint32_t pid, bool isInTown) const
{
    for (const War& war : _wars)
    {
        const auto found = war.fighters.find(pid);
        if (found == war.fighters.end() || !FindOnBattlefield(world, pid)) continue;
        const Fighter& fighter = found->second;
        if (fighter.isOut || war.kind == Battle) return fighter.returnPosition;
        if (isInTown) return PlaceOf(world, "camp", fighter.side).position;
        return {};
    }
    return {};
}

void Wars::TurnToBattlefield(const World& world, WorldEntity& fighter)
{
    if (world.atlas.MapAt(fighter.Destination()) == Map)
        fighter.TurnTowards(world.atlas.Find(fmt::format("{}/square", Map))->position);
}

// ---- the fight

bool Wars::HaveAllArrived(const World& world, const War& war)
{
    const auto hasArrived = [&](const auto& entry) { return FindOnBattlefield(world, entry.first) != nullptr; };
    return war.called.empty() && std::ranges::all_of(war.fighters, hasArrived);
}

bool Wars::IsEliminated(World& world, const War& war, uint32_t pid, const Fighter& fighter)
{
    if (fighter.isOut) return true;
    const Guild* guild = world.guilds.Of(pid);
    if (!guild || guild->Info.GuildID != war.guilds[fighter.side]) return true; // has left the guild
    if (war.kind == Battle) return !FindAliveOnBattlefield(world, pid);
    const GameConnection* player = world.FindByPid(pid).player;
    const bool isTravelling = player && player->travel.IsLeaving();   // perhaps to the battlefield
    return player && !isTravelling && !FindOnBattlefield(world, pid); // players who are offline may come back
}

void Wars::StepBattlefield(World& world, War& war, Milliseconds now)
{
    if (war.state == War::Over)
    {
        if (now >= war.stateEnd) SendHome(world, war);
        return;
    }
    if (war.state == War::Gathering && now < war.stateEnd && !HaveAllArrived(world, war)) return;

    std::array<size_t, 2> remaining{}; // fighters on the battlefield, by side
    bool isDeserted = true;            // players who are changing maps still count
    for (auto& [pid, fighter] : war.fighters)
    {
        fighter.isOut = IsEliminated(world, war, pid, fighter);
        if (fighter.isOut) continue;
        if (FindOnBattlefield(world, pid)) ++remaining[fighter.side];
        if (world.FindByPid(pid).player) isDeserted = false;
    }
    const bool isOneSideEmpty = !remaining[0] || !remaining[1];
    if (war.state == War::Gathering)
    {
        if (isOneSideEmpty) return End(world, war, {});
        Start(world, war);
    }
    if (war.kind == Battle && isOneSideEmpty)
    {
        std::optional<size_t> winner;
        if (remaining[0]) winner = 0;
        if (remaining[1]) winner = 1;
        End(world, war, winner);
    }
    if (war.kind != Flags) return;
    if (isDeserted)
        End(world, war, {});
    else
        StepFlags(world, war, now);
}

// ---- flags. An enemy who reaches a flag carries it, and wins the war by reaching their own flag with it.

static void SetCarriesFlag(GameConnection& player, size_t side, bool carries)
{
    player.Body().SetFlag(uint32_t(AFFECT_WAR_FLAG1 + side), carries);
    player.appearance.Update();
}

static bool IsAtFlag(const World& world, GameConnection& player, size_t side, Milliseconds now)
{
    const Atlas::Place flag = PlaceOf(world, "flag", side);
    return glm::distance(player.Body().PositionAt(now), flag.position) <= flag.radius;
}

void Wars::StepFlags(World& world, War& war, Milliseconds now)
{
    for (size_t side = 0; side < 2; ++side)
    {
        const uint32_t carrierPid = war.flagCarriers[side];
        GameConnection* carrier = carrierPid ? FindAliveOnBattlefield(world, carrierPid) : nullptr;
        if (carrier)
        {
            const size_t carriersSide = 1 - side;
            if (!IsAtFlag(world, *carrier, carriersSide, now)) continue;
            SetCarriesFlag(*carrier, side, false);
            return End(world, war, carriersSide);
        }
        if (carrierPid) ReturnFlag(world, war, side); // the carrier has died or left
        LetEnemiesTakeFlag(world, war, side, now);
    }
}

void Wars::ReturnFlag(World& world, War& war, size_t side)
{
    if (GameConnection* player = world.FindByPid(war.flagCarriers[side]).player) SetCarriesFlag(*player, side, false);
    war.flagCarriers[side] = 0;
    SendToFighters(world, war.fighters, Token("SAY_FLAG_BACK", {world.guilds.Find(war.guilds[side])->Info.Name}));
}

void Wars::LetEnemiesTakeFlag(World& world, War& war, size_t side, Milliseconds now)
{
    for (const auto& [pid, fighter] : war.fighters)
    {
        if (fighter.side == side || fighter.isOut) continue;
        GameConnection* player = FindAliveOnBattlefield(world, pid);
        if (!player || !IsAtFlag(world, *player, side, now)) continue;
        war.flagCarriers[side] = pid;
        SetCarriesFlag(*player, side, true);
        const std::string& owner = world.guilds.Find(war.guilds[side])->Info.Name;
        SendToFighters(world, war.fighters, Token("SAY_FLAG_TAKEN", {player->Name(), owner}));
        return;
    }
}

// ---- the end of a war

static std::vector<GameItemData> Prize()
{
    constexpr uint32_t RedPotion = 27003, BluePotion = 27006, Count = 20;
    return {MakeItem(RedPotion, Count), MakeItem(BluePotion, Count)};
}

// Winners who are offline or have no room get the prize later, from PayLate().
void Wars::Reward(const World& world, const War& war, size_t winner)
{
    for (const auto& [pid, fighter] : war.fighters)
    {
        if (fighter.side != winner) continue;
        GameConnection* player = world.FindByPid(pid).player;
        if (!player || !player->inventory.Put(Prize())) _unpaid.insert(pid);
    }
}

void Wars::PayLate(GameConnection& player)
{
    if (_unpaid.erase(player.Id())) player.inventory.Put(Prize(), {.dropsRest = true});
}

void Wars::SendHome(const World& world, War& war)
{
    for (auto& [pid, fighter] : war.fighters)
    {
        fighter.isOut = true;
        GameConnection* player = FindOnBattlefield(world, pid);
        if (!player) continue;
        if (Fights::IsDead(player->Body()))
            player->recovery.Revive(true); // at returnPosition, see RevivalPosition()
        else
            player->travel.Warp(fighter.returnPosition);
    }
}
}
