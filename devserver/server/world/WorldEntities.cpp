#include "assets/Assets.h"
#include "core/GameTypes.h"
#include "data/MobTables.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

// Creatures and items in the world.
namespace DevServer
{
using GameMain::MetaData::MobData;

// ---- the beginning

void World::Populate()
{
    if (std::exchange(_isPopulated, true)) return;
    _raceTimings = Assets::LoadNow<RaceTimings>(RaceTimings::Address);
    AddNpcs();
    AddGates();
    for (const Building& building : std::exchange(savedBuildings, {}))
    {
        const glm::vec2 position = glm::vec2(building.X, building.Y) / float(HundredthsPerUnit);
        Add(TYPE_BUILDING, building.Kind, position, NewVid()).fixedAngle = building.Facing;
    }
    monsters.Populate(*this);
    shopSupply.CompleteSockets(*this);
    for (const Companion& companion : companions)
        AddCompanion(companion);
}

// NPCs look to the square of their map.
void World::AddNpcs()
{
    for (const Npc& npc : npcs)
        for (const std::string& name : npc.Places)
        {
            const auto place = atlas.Find(name);
            if (!place) continue; // there are no maps
            const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(npc.Race));
            WorldEntity& body = Add(kind ? EnumActorType(kind->Type) : TYPE_NPC, npc.Race, place->position, NewVid());
            body.npc = &npc;
            if (const auto square = atlas.Find(atlas.MapAt(place->position) + "/square"))
                body.TurnTowards(square->position);
        }
}

// A gate looks to the nearest position at which players arrive through another one.
void World::AddGates()
{
    std::vector<glm::vec2> arrivals;
    for (const Gate& gate : gates)
        if (const auto destination = atlas.Find(gate.To)) arrivals.push_back(destination->position);
    for (const Gate& gate : gates)
    {
        const auto place = atlas.Find(gate.Place), destination = atlas.Find(gate.To);
        if (!place || !destination) continue;
        const auto distance = [&](glm::vec2 arrival) { return glm::distance(arrival, place->position); };
        Add(TYPE_WARP, gate.Race, place->position, NewVid()).TurnTowards(std::ranges::min(arrivals, {}, distance));
        passages.push_back({*place, atlas.AreaAt(place->position), atlas.AreaAt(destination->position), gate.Race});
    }
}

void World::AddCompanion(const Companion& companion)
{
    constexpr int32_t HealthFactor = 5; // compared with a player of the same level
    const auto place = atlas.Find(companion.Place);
    WorldEntity& body = Add(TYPE_PC, companion.Job, place ? place->position : glm::vec2(0), companion.Id);
    body.ai = std::make_unique<AiState>(AiState{.home = body.Destination(), .range = place ? place->radius : 0});
    body.health = body.maxHealth = HealthFactor * Fights::LevelStats::Health(companion.Level);
    body.defence = Fights::LevelStats::Defence(companion.Level);
    body.name = companion.Name;
    body.level = companion.Level;
    body.empire = uint8_t(companion.Empire);
    SendVisibleState(companion.Id);
    constexpr size_t ArmourPart = 0, WeaponPart = 1;
    for (const uint32_t vnum : companion.Worn)
        if (const ItemData* kind = FindItemKind(vnum))
            body.visibleState.Part[kind->Type == ITEM_TYPE_WEAPON ? WeaponPart : ArmourPart] = uint16_t(vnum);
}

// ---- entities and items

WorldEntity& World::Add(EnumActorType type, uint32_t race, glm::vec2 position, uint32_t vid)
{
    auto& entity = entities[vid] = std::make_unique<WorldEntity>();
    entity->type = type;
    entity->race = uint16_t(race);
    entity->visibleState.VID = vid;
    entity->visibleState.MovingSpeed = entity->visibleState.AttackSpeed = 100;
    entity->revision = NewVid(); // unique: a new entity may have the VID of an old one that clients know
    entity->SetPosition(position);
    return *entity;
}

void World::Remove(uint32_t vid) { entities.erase(vid); }

WorldEntity* World::FindEntity(uint32_t vid) const
{
    const auto found = entities.find(vid);
    return found == entities.end() ? nullptr : found->second.get();
}

WorldEntity* World::FindNpc(uint32_t race) const
{
    const auto found = std::ranges::find_if(
        entities, [&](const auto& entry) { return entry.second->npc && entry.second->race == race; });
    return found == entities.end() ? nullptr : found->second.get();
}

void World::DropOnGround(const GameItemData& item, glm::vec2 position, const WorldEntity& owner)
{
    constexpr Milliseconds OwnedTime = 30'000, Lifetime = 180'000;
    const Milliseconds now = Now();
    ground[NewVid()] = {.item = item,
                        .position = position,
                        .ownerVid = owner.Vid(),
                        .owner = owner.name,
                        .ownedUntil = now + OwnedTime,
                        .vanishesAt = now + Lifetime};
}

// ---- space

bool World::IsPositionFree(glm::vec2 position, float radius, const WorldEntity* except) const
{
    const auto isCreatureThere = [&](const auto& entry) {
        return entry.second.get() != except && glm::distance(entry.second->Destination(), position) < radius;
    };
    const auto isItemThere = [&](const auto& entry) {
        return glm::distance(entry.second.position, position) < radius / 2;
    };
    return std::ranges::none_of(entities, isCreatureThere) && std::ranges::none_of(ground, isItemThere);
}

void World::ClearArea(glm::vec2 centre, float radius, EnumActorType type)
{
    const Milliseconds now = Now();
    for (const auto& [vid, entity] : entities)
    {
        const glm::vec2 offset = entity->PositionAt(now) - centre;
        const float distance = glm::length(offset);
        if (entity->type != type || distance >= radius) continue;
        const bool isNearCentre = distance <= 0.1f * radius; // then any direction will do
        const glm::vec2 direction = isNearCentre ? glm::vec2(0, 1) : glm::normalize(offset);
        entity->SetPosition(atlas.StopBeforeObstacle(centre, centre + direction * radius));
        if (entity->ai) entity->ai->nextDecision = now; // until it moves again, clients let it finish its old walk
        if (entity->player)
            entity->player->view.AnnounceAgain(); // a house would stop a player from sliding out
        else
            SendToViewers(*entity, PacketGCSyncPosition{{{vid, entity->Destination().x, entity->Destination().y}}});
    }
}

// ---- speed and attacks

float World::SpeedOf(const WorldEntity& entity, bool isRunning) const
{
    constexpr uint32_t WeddingDress = 201;          // nobody runs in it
    constexpr float UsualRun = 5, UsualWalk = 1.5f; // of races without timings
    const PacketGCCharacterUpdate& state = entity.visibleState;
    const bool showsClothes = entity.player && !entity.mask;
    if (const ItemData* clothes = showsClothes ? FindItemKind(state.Part[0]) : nullptr)
        isRunning &= clothes->GetShapeId() != WeddingDress;
    const RaceTiming* timing =
        _raceTimings ? _raceTimings->Find(state.MountVnum ? state.MountVnum : entity.VisibleRace()) : nullptr;
    const float run = timing ? timing->Run : UsualRun, walk = timing ? timing->Walk : UsualWalk;
    return (isRunning ? run : walk) * 100 / float(TimeAtSpeed(state.MovingSpeed)); // as clients move it
}

// Changes the speed in percent, from which clients calculate the units.
void World::SetRunningSpeed(WorldEntity& entity, float unitsPerSecond) const
{
    // With less, the wings of a pet would stand still; a packet can't hold more.
    constexpr int64_t Min = 55, Max = 255;
    // 100 times the speed at 100 percent, so that dividing it gives a time in percent.
    const float usual = SpeedOf(entity, true) * float(TimeAtSpeed(entity.visibleState.MovingSpeed));
    const int64_t percent = SpeedAtTime(Truncate<int64_t>(usual / std::max(unitsPerSecond, 1.0f)));
    const auto speed = uint8_t(std::clamp(percent, Min, Max));
    if (std::exchange(entity.visibleState.MovingSpeed, speed) != speed) SendToViewers(entity, entity.visibleState);
}

AttackTiming World::AttackTimingOf(const WorldEntity& entity) const
{
    const RaceTiming* timing = _raceTimings ? _raceTimings->Find(entity.race) : nullptr;
    return timing && !timing->Attacks.empty() ? timing->Attacks.front() : AttackTiming{};
}

bool World::IsArcher(const WorldEntity& entity) const
{
    return entity.player ? entity.player->equipment.HasBow() : AttackTimingOf(entity).Reach <= 0; // 0 = shoots
}

// ---- what players see

std::vector<VisibleEntity> World::VisibleEntities(Milliseconds now) const
{
    std::vector<VisibleEntity> visible;
    visible.reserve(entities.size() + ground.size() + offlineShops.size());
    for (const auto& [vid, entity] : entities)
        visible.push_back({vid, entity->revision, entity->PositionAt(now), entity.get()});
    for (const auto& [vid, item] : ground)
        visible.push_back({.vid = vid, .revision = item.revision, .position = item.position, .item = &item});
    for (const auto& [owner, shop] : offlineShops)
        if (shop.IsOpen()) // its sign never changes while it is open, so it needs no revision
            visible.push_back({.vid = shop.Vid(), .revision = 0, .position = {shop.X, shop.Y}, .shop = &shop});
    std::ranges::sort(visible, {}, &VisibleEntity::vid);
    return visible;
}

void World::RefreshViews()
{
    const Milliseconds now = Now();
    const std::vector<VisibleEntity> visible = VisibleEntities(now);
    for (GameConnection* player : players)
        player->view.Update(visible, now);
}
}
