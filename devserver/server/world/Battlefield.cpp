#include "net/packets/GCQuest.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

// Guild wars on the battlefield map, with a camp and a flag for each guild. Both guild masters have agreed to them.
namespace DevServer
{
namespace
{
constexpr const char* Map = "map_battlefield";

Atlas::Place PlaceOf(const World& world, const char* what, size_t side)
{
    return world.atlas.Find(fmt::format("{}/{}-{}", Map, what, side + 1)).value_or(Atlas::Place());
}

void Carry(GameConnection& player, size_t side, bool isOn)
{
    player.Body().SetFlag(uint32_t(AFFECT_WAR_FLAG1 + side), isOn);
    player.appearance.Update();
}

// Returns null if the player is elsewhere or still changing maps.
GameConnection* There(const World& world, uint32_t pid)
{
    GameConnection* player = world.Find(&Person::pid, pid).player;
    return player && !player->travel.IsLeaving() && world.atlas.MapAt(player->Body().Destination()) == Map ? player
                                                                                                           : nullptr;
}

void TellFighters(const World& world, const auto& fighters, const std::string& told)
{
    for (const auto& [pid, fighter] : fighters)
        if (GameConnection* player = There(world, pid))
            player->Send(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = told, .Buffer = {}});
}
}

// ---- fighters

void Wars::Call(World& world, War& war)
{
    constexpr int32_t ToAnswer = 30;  // seconds
    constexpr Moment ToCome = 60'000; // ms
    war.state = War::Gathers;
    war.until = Now() + ToCome;
    for (size_t side = 0; side < 2; ++side)
        for (const PacketGCGuildSubMember& member : world.FindGuild(war.guilds[side])->Members)
            if (GameConnection* player = world.Find(&Person::pid, member.PID).player)
            {
                war.called.insert(member.PID);
                player->Send(PacketGCQuestConfirm{
                    Token("SAY_WAR_CALL", {world.FindGuild(war.guilds[1 - side])->Info.Name}), ToAnswer, member.PID});
            }
}

bool Wars::Answer(World& world, GameConnection& called, bool comes)
{
    const auto war = std::ranges::find_if(_wars, [&](const War& one) { return one.called.contains(called.Id()); });
    if (war == _wars.end()) return false;
    war->called.erase(called.Id());
    const Guild* own = world.GuildOf(called.Id());
    if (!comes || war->state != War::Gathers || !own || !war->Has(own->Info.GuildID)) return true;
    if (Fights::IsDead(called.Body())) called.recovery.Revive(false);
    const size_t side = war->guilds[1] == own->Info.GuildID;
    war->fighters[called.Id()] = {side, called.Body().PositionAt(Now())};
    called.travel.Warp(PlaceOf(world, "camp", side).at);
    return true;
}

bool Wars::Admits(const War& war, uint32_t pid)
{
    const auto fighter = war.fighters.find(pid);
    return fighter != war.fighters.end() && !fighter->second.isOut;
}

bool Wars::Admits(const World& world, uint32_t pid, glm::vec2 place) const
{
    return world.atlas.MapAt(place) != Map ||
           std::ranges::any_of(_wars, [&](const War& war) { return Admits(war, pid); });
}

// Returns where a fallen fighter revives. Fighters who are out, and all in a battle, return to where they came from. In
// other wars they may choose the town, which is their camp here. None = as usual.
std::optional<glm::vec2> Wars::RisesAt(const World& world, uint32_t pid, bool isInTown) const
{
    for (const War& war : _wars)
        if (const auto fighter = war.fighters.find(pid); fighter != war.fighters.end() && There(world, pid))
        {
            if (fighter->second.isOut || war.kind == Battle) return fighter->second.from;
            return isInTown ? std::optional(PlaceOf(world, "camp", fighter->second.side).at) : std::nullopt;
        }
    return {};
}

void Wars::FaceField(const World& world, WorldEntity& arrived)
{
    if (world.atlas.MapAt(arrived.Destination()) == Map)
        arrived.LookAt(world.atlas.Find(fmt::format("{}/square", Map))->at);
}

// ---- the fight

void Wars::StepBattlefield(World& world, War& war, Moment now)
{
    if (war.state == War::IsOver)
    {
        if (now >= war.until) SendHome(world, war);
        return;
    }
    const bool areThere = std::ranges::all_of(war.fighters, [&](const auto& one) { return There(world, one.first); });
    if (war.state == War::Gathers && now < war.until && !(war.called.empty() && areThere)) return;
    std::array<size_t, 2> remaining{}; // fighters of each side
    bool isDeserted = true;
    for (auto& [pid, fighter] : war.fighters)
    {
        GameConnection *player = There(world, pid), *anywhere = world.Find(&Person::pid, pid).player;
        const Guild* guild = world.GuildOf(pid);
        const bool hasLeft = !player && anywhere && !anywhere->travel.IsLeaving(),
                   isDeadOrAway = !player || Fights::IsDead(player->Body());
        if (!guild || guild->Info.GuildID != war.guilds[fighter.side] || hasLeft ||
            (isDeadOrAway && war.kind == Battle))
            fighter.isOut = true;
        remaining[fighter.side] += !fighter.isOut && player;
        isDeserted = isDeserted && (fighter.isOut || !anywhere); // players who are changing maps still count
    }
    if (war.state == War::Gathers)
    {
        if (!remaining[0] || !remaining[1]) return End(world, war, {});
        Begin(world, war);
    }
    if (war.kind == Battle && (!remaining[0] || !remaining[1]))
        End(world, war, remaining[0] + remaining[1] ? std::optional<size_t>(!remaining[0]) : std::nullopt);
    if (war.kind == Flags) isDeserted ? End(world, war, {}) : StepFlags(world, war, now);
}

// An enemy who reaches a flag carries it, and wins the war by reaching their own flag with it. The flag returns when
// its carrier dies or leaves.
void Wars::StepFlags(World& world, War& war, Moment now)
{
    for (size_t side = 0; side < 2; ++side)
    {
        const auto isAt = [&](GameConnection& player, size_t camp) {
            const Atlas::Place flag = PlaceOf(world, "flag", camp);
            return glm::distance(player.Body().PositionAt(now), flag.at) <= flag.radius;
        };
        const std::string& owner = world.FindGuild(war.guilds[side])->Info.Name;
        uint32_t& carrier = war.carriers[side];
        if (GameConnection* player = carrier ? There(world, carrier) : nullptr;
            player && !Fights::IsDead(player->Body()))
        {
            if (!isAt(*player, 1 - side)) continue;
            Carry(*player, side, false);
            return End(world, war, 1 - side);
        }
        if (carrier)
        {
            if (GameConnection* player = world.Find(&Person::pid, carrier).player) Carry(*player, side, false);
            carrier = 0;
            TellFighters(world, war.fighters, Token("SAY_FLAG_BACK", {owner}));
        }
        for (const auto& [pid, fighter] : war.fighters)
        {
            GameConnection* player = fighter.side == side || fighter.isOut ? nullptr : There(world, pid);
            if (!player || Fights::IsDead(player->Body()) || !isAt(*player, side)) continue;
            carrier = pid;
            Carry(*player, side, true);
            TellFighters(world, war.fighters, Token("SAY_FLAG_TAKEN", {player->Name(), owner}));
            break;
        }
    }
}

// ---- the end of a war

static std::vector<GameItemData> Prize()
{
    constexpr uint32_t RedPotion = 27003, BluePotion = 27006, Each = 20;
    return {MakeItem(RedPotion, Each), MakeItem(BluePotion, Each)};
}

// Winners who are offline or have no room get the prize later, from PayLate().
void Wars::Reward(const World& world, const War& war, size_t winner)
{
    for (const auto& [pid, fighter] : war.fighters)
        if (GameConnection* player = world.Find(&Person::pid, pid).player;
            fighter.side == winner && !(player && player->inventory.Give(Prize())))
            _unpaid.insert(pid);
}

void Wars::PayLate(GameConnection& player)
{
    if (_unpaid.erase(player.Id())) player.inventory.Receive(Prize());
}

void Wars::SendHome(const World& world, War& war)
{
    for (auto& [pid, fighter] : war.fighters)
    {
        fighter.isOut = true;
        GameConnection* player = There(world, pid);
        if (!player) continue;
        if (Fights::IsDead(player->Body()))
            player->recovery.Revive(true);
        else
            player->travel.Warp(fighter.from);
    }
}
}
