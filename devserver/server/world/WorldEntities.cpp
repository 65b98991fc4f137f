#include "assets/Assets.h"
#include "core/GameTypes.h"
#include "data/MobTables.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

// Creatures and items in the world, duels and shops.
namespace DevServer
{
using GameMain::MetaData::MobData;

void World::Settle()
{
    if (std::exchange(_isSettled, true)) return;
    _raceTimings = Assets::LoadNow<RaceTimings>(RaceTimings::Address);
    for (const Npc& npc : npcs)
        for (const std::string& name : npc.Places)
        {
            const auto place = atlas.Find(name);
            if (!place) continue; // there are no maps
            const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(npc.Race));
            WorldEntity& person = Add(kind ? EnumActorType(kind->Type) : TYPE_NPC, npc.Race, place->at, NewVid());
            person.npc = &npc;
            if (const auto square = atlas.Find(atlas.MapAt(place->at) + "/square")) person.LookAt(square->at);
        }
    std::vector<glm::vec2> arrivals;
    for (const Gate& gate : gates)
        if (const auto to = atlas.Find(gate.To)) arrivals.push_back(to->at);
    for (const Gate& gate : gates)
        if (const auto place = atlas.Find(gate.Place), to = atlas.Find(gate.To); place && to)
        {
            const auto away = [&](glm::vec2 arrival) { return glm::distance(arrival, place->at); };
            // Towards the place where players arrive.
            Add(TYPE_WARP, gate.Race, place->at, NewVid()).LookAt(std::ranges::min(arrivals, {}, away));
            passages.push_back({*place, atlas.LandAt(place->at), atlas.LandAt(to->at)});
        }
    for (const Building& one : std::exchange(builtBefore, {}))
        Add(TYPE_BUILDING, one.Kind, glm::vec2(one.X, one.Y) / 100.0f, NewVid()).facing = one.Facing;
    monsters.Settle(*this);
    // Sockets like those of new items: places for stones, or the lifetime.
    const auto complete = [](std::vector<OfflineshopItemInfo>& goods) {
        for (OfflineshopItemInfo& one : goods)
            if (one.Item.Sockets == decltype(one.Item.Sockets){}) one.Item.Sockets = MakeItem(one.Item.Vnum, 1).Sockets;
    };
    for (auto& [owner, shop] : offlineShops)
        complete(shop.Items);
    for (auto& [owner, goods] : _stocks)
        complete(goods);
    for (const Companion& companion : companions)
    {
        const auto place = atlas.Find(companion.Place);
        WorldEntity& body = Add(TYPE_PC, companion.Job, place ? place->at : glm::vec2(0), companion.Id);
        body.ai = std::make_unique<AiState>(AiState{.home = body.Destination(), .range = place ? place->radius : 0});
        body.health = body.maxHealth = 5 * Fights::LevelStats::Health(companion.Level);
        body.defence = Fights::LevelStats::Defence(companion.Level);
        body.name = companion.Name;
        body.level = companion.Level;
        body.empire = uint8_t(companion.Empire);
        ShowGroups(companion.Id);
        for (const uint32_t vnum : companion.Worn)
            if (const ItemData* kind = FindItemKind(vnum))
                body.looks.Part[kind->Type == ITEM_TYPE_WEAPON] = uint16_t(vnum);
    }
}

WorldEntity& World::Add(EnumActorType type, uint32_t race, glm::vec2 place, uint32_t vid)
{
    auto& entity = entities[vid] = std::make_unique<WorldEntity>();
    entity->type = type;
    entity->race = uint16_t(race);
    entity->looks.VID = vid;
    entity->looks.MovingSpeed = entity->looks.AttackSpeed = 100;
    entity->appearance = NewVid(); // a new entity may have the VID of an old one
    entity->Stand(place);
    return *entity;
}

WorldEntity* World::FindEntity(uint32_t vid) const
{
    const auto found = entities.find(vid);
    return found == entities.end() ? nullptr : found->second.get();
}

WorldEntity* World::FindNpc(uint32_t race) const
{
    const auto found =
        std::ranges::find_if(entities, [&](const auto& one) { return one.second->npc && one.second->race == race; });
    return found == entities.end() ? nullptr : found->second.get();
}

void World::Remove(uint32_t vid) { entities.erase(vid); }

bool World::IsFree(glm::vec2 place, float room, const WorldEntity* but) const
{
    const auto isIn = [&](const auto& one) {
        return one.second.get() != but && glm::distance(one.second->Destination(), place) < room;
    };
    const auto isOn = [&](const auto& thing) { return glm::distance(thing.second.place, place) < room / 2; };
    return std::ranges::none_of(entities, isIn) && std::ranges::none_of(ground, isOn);
}

float World::PaceOf(const WorldEntity& entity, bool isRunning) const
{
    const RaceTiming* timing =
        _raceTimings ? _raceTimings->Find(entity.looks.MountVnum ? entity.looks.MountVnum : entity.race) : nullptr;
    constexpr uint32_t WeddingDress = 201; // nobody runs in it
    if (const ItemData* clothes = entity.player ? FindItemKind(entity.looks.Part[0]) : nullptr)
        isRunning &= clothes->GetShapeId() != WeddingDress;
    const float full = timing ? isRunning ? timing->Run : timing->Walk : isRunning ? 5.0f : 1.5f;
    return full * 100 / float(TimeAtSpeed(entity.looks.MovingSpeed)); // as clients move it
}

// Changes the speed, because clients calculate the pace from it.
void World::SetPace(WorldEntity& entity, float pace) const
{
    // With less, the wings of a pet would stand still; a packet can't hold more.
    constexpr int64_t Least = 55, Most = 255;
    const float usual = PaceOf(entity, true) * float(TimeAtSpeed(entity.looks.MovingSpeed));
    const auto speed = uint8_t(std::clamp(SpeedAtTime(Truncate<int64_t>(usual / std::max(pace, 1.0f))), Least, Most));
    if (std::exchange(entity.looks.MovingSpeed, speed) != speed) SendToViewers(entity, entity.looks);
}

AttackTiming World::AttackOf(const WorldEntity& entity) const
{
    const RaceTiming* timing = _raceTimings ? _raceTimings->Find(entity.race) : nullptr;
    return timing && !timing->Attacks.empty() ? timing->Attacks.front() : AttackTiming{};
}

void World::TellHealth(const WorldEntity& entity) const
{
    for (GameConnection* player : players)
        player->combat.SendHealth(entity);
}

static bool IsIn(const std::pair<uint32_t, uint32_t>& pair, uint32_t vid)
{
    return pair.first == vid || pair.second == vid;
}

void World::EndDuels(uint32_t vid, uint32_t killer)
{
    EndChallenges(
        [&](const auto& one) { return IsIn(one.first, vid) && (!one.second.isRevenge || IsIn(one.first, killer)); });
    std::erase_if(duels, [&](const auto& pair) {
        if (IsIn(pair, vid)) SendToAll(PacketGCPVP{pair.first, pair.second, PVP_MODE_NONE});
        return IsIn(pair, vid);
    });
    TellRevenge(vid); // clients forget revenge when a duel ends
}

// Adds a challenge by the murderer, so that the victim can accept it.
void World::LetAvenge(const WorldEntity& victim, const WorldEntity& murderer)
{
    constexpr Moment Remembers = 600'000;
    challenges[{murderer.Vid(), victim.Vid()}] = {Now() + Remembers, true};
    TellRevenge(victim.Vid());
}

// Players who are changing maps get the message that there is none, as it may be over when they arrive.
void World::TellRevenge(uint32_t vid) const
{
    for (const auto& [pair, challenge] : challenges)
        for (const uint32_t one : {pair.first, pair.second})
            if (GameConnection* player =
                    challenge.isRevenge && IsIn(pair, vid) ? Find(&Person::vid, one).player : nullptr)
                player->Send(PacketGCPVP{pair.first, pair.second,
                                         player->travel.IsLeaving() ? PVP_MODE_NONE : PVP_MODE_REVENGE});
}

// Removes challenges, so that new ones are possible. Duels that have begun go on.
void World::EndChallenges(auto isOver)
{
    std::erase_if(challenges, [&](const auto& one) {
        const auto& [challenger, asked] = one.first;
        if (isOver(one) && !IsDuel(challenger, asked)) SendToAll(PacketGCPVP{challenger, asked, PVP_MODE_NONE});
        return isOver(one);
    });
}

void World::LayDown(const GameItemData& item, glm::vec2 place, const WorldEntity& owner)
{
    constexpr Moment Owned = 30'000, Lies = 180'000;
    ground[NewVid()] = {item, place, owner.Vid(), owner.name, 0, Now() + Owned, Now() + Lies};
}

std::vector<VisibleEntity> World::VisibleEntities(Moment now) const
{
    std::vector<VisibleEntity> all;
    all.reserve(entities.size() + ground.size() + offlineShops.size());
    for (const auto& [vid, entity] : entities)
        all.push_back({vid, entity->appearance, entity->PositionAt(now), entity.get()});
    for (const auto& [vid, item] : ground)
        all.push_back({vid, item.appearance, item.place, nullptr, &item});
    for (const auto& [owner, shop] : offlineShops)
        if (shop.IsOpen()) all.push_back({shop.Vid(), 0, glm::vec2(shop.X, shop.Y), nullptr, nullptr, &shop});
    std::ranges::sort(all, {}, &VisibleEntity::vid);
    return all;
}

void World::RefreshViews()
{
    const Moment now = Now();
    const std::vector<VisibleEntity> visible = VisibleEntities(now);
    for (GameConnection* player : players)
        player->view.Update(visible, now);
}

// Closes players' shops when their time is over. The owners can fetch what is left.
void World::CloseShops(Moment now)
{
    constexpr Moment Minute = 60'000;
    for (; now >= _counted + Minute; _counted += Minute)
        for (auto& [owner, shop] : offlineShops)
            if (shop.IsOpen() && !_stocks.contains(owner) && shop.Info.Duration && !--shop.Info.Duration)
                while (shop.IsOpen())
                    shop.TakeBack(shop.Items.front().ItemId);
}

void World::FillShops(Moment now)
{
    constexpr Moment Hour = 3'600'000;
    if (now < _filled + Hour) return;
    _filled = now;
    for (const auto& [owner, items] : _stocks)
    {
        offlineShops[owner].Items = items;
        RefreshOfflineShop(owner);
    }
}

void World::Step(Moment now)
{
    if (players.empty()) return;
    FillShops(now);
    CloseShops(now);
    std::erase_if(ground, [=](const auto& one) { return now >= one.second.end; });
    monsters.Step(*this, now);
    for (GameConnection* player : players)
        player->Update(now);
    wars.Step(*this, now);
    EndChallenges([now](const auto& one) { return now >= one.second.lapses; });
    for (auto& [vid, item] : ground)
        if (item.ownerVid && now >= item.free)
        {
            item.ownerVid = 0;
            item.owner.clear();
            ++item.appearance;
        }
    RefreshViews();
}

void World::RefreshOfflineShop(uint32_t owner)
{
    for (GameConnection* player : players)
        player->offlineShops.Refresh(offlineShops[owner]);
}
}
