#include "server/player/quests/QuestGoals.h"
#include "data/MobTables.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include <deque>

namespace DevServer
{
using GameMain::MetaData::EnumMobRank;
using GameMain::MetaData::MobData;

namespace
{
constexpr int32_t MaxLevelsAbove = 4; // of enemies and quests above the player

int32_t LevelOf(uint32_t race) // 0 = unknown
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind ? kind->Level : 0;
}

EnumMobRank RankOf(uint32_t race) // PAWN for all but enemies
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind && kind->Type == TYPE_ENEMY ? kind->GetRank() : EnumMobRank::PAWN;
}
}

bool QuestGoals::IsStar(uint32_t race)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    return kind && kind->Type == TYPE_STONE;
}

bool QuestGoals::IsTooStrong(uint32_t race) const { return LevelOf(race) > Point(POINT_LEVEL) + MaxLevelsAbove; }

// A quest may be a few levels above the player, but not if it asks for strong enemies.
bool QuestGoals::IsTooHard(const Quest& quest) const
{
    const auto isStrong = [](const Kills& wanted) { return RankOf(wanted.Race) >= EnumMobRank::KNIGHT; };
    const bool hasStrongEnemies = std::ranges::any_of(quest.Pages.back().Kills, isStrong);
    return quest.Level > Point(POINT_LEVEL) + (hasStrongEnemies ? 0 : MaxLevelsAbove);
}

std::optional<Goal> QuestGoals::FindGoal(const Quest& quest)
{
    if (!_player.quests.CountMissing(quest))
        return FindNpc([&](const Npc& npc) { return npc.Race == quest.Race; }); // who gives the reward
    if (IsTooHard(quest)) return FindFieldForLevel();
    const DialogPage& last = quest.Pages.back();
    for (const Kills& wanted : last.Kills)
    {
        if (!_player.quests.KillsLeft(quest, wanted)) continue;
        if (IsTooStrong(wanted.Race)) return FindFieldForLevel();
        return _player.guide.IsAutoHunting() ? FindAutoHuntField(wanted.Race) : FindFieldOf(wanted.Race);
    }
    for (const GivenItem& item : last.Needs)
        if (_player.inventory.CountOwned(item.Vnum) < item.Count) return FindGoalForItem(item.Vnum);
    return FindGoalForObjective(last.Did);
}

// A player who can refine an own item needs at most a scroll from an NPC.
std::optional<Goal> QuestGoals::FindGoalForItem(uint32_t itemId)
{
    const auto isGradeBelow = [&](const auto& entry) {
        const ItemData* kind = FindItemKind(entry.second.Vnum);
        return kind && kind->RefinedId == int32_t(itemId);
    };
    const auto& ownItems = _player.inventory.ContainerOf(INVENTORY)->Items; // including worn ones
    if (std::ranges::none_of(ownItems, isGradeBelow)) return FindItemSource(itemId);
    const auto isScroll = [this](uint32_t item) {
        return FindBy(_world.scrolls, item, &RefineScroll::Vnum) != nullptr;
    };
    const auto hasScroll = [&](const auto& entry) { return isScroll(entry.second.Vnum); };
    if (std::ranges::any_of(ownItems, hasScroll)) return {}; // the player can refine it anywhere
    return FindNpc([&](const Npc& npc) {
        return !npc.Shop.empty() && std::ranges::any_of(npc.Shop.front().Items, isScroll, &GameShopItemData::Vnum);
    });
}

std::optional<Goal> QuestGoals::FindGoalForObjective(QuestObjective objective)
{
    constexpr uint32_t StoneOfStrength = 28030, Trader = 9010, GuildScribe = 9007, Blacksmith = 20016;
    const auto isStone = [](const auto& entry) {
        const ItemData* kind = FindItemKind(entry.second.Vnum);
        return kind && kind->IsRuvek() && kind->WearFlags; // a broken stone has no WearFlags
    };
    const auto findRace = [this](uint32_t race) { return FindNpc([=](const Npc& npc) { return npc.Race == race; }); };
    switch (objective)
    {
    case QuestObjective::STONE:
        if (std::ranges::any_of(_player.inventory.ContainerOf(INVENTORY)->Items, isStone)) return {};
        return FindItemSource(StoneOfStrength);
    case QuestObjective::SHOP: return findRace(Trader);
    case QuestObjective::GUILD: return findRace(GuildScribe);
    case QuestObjective::REFINE_6: return findRace(Blacksmith); // has the scrolls for it
    default: return {};                                         // the player can do it anywhere
    }
}

// ---- sources of items

// Tries in this order: enemies, ore veins, a craftsman, fishing, the market.
std::optional<Goal> QuestGoals::FindItemSource(uint32_t itemId, std::set<uint32_t> products)
{
    const auto field = FindField([&](const Spawn& spawn) { return IsDroppedBy(spawn.Race, itemId) ? 0.0f : Excluded; });
    if (field) return field;
    if (const auto vein = FindNpc([&](const Npc& npc) { return IsDroppedBy(npc.Race, itemId); })) return vein;
    if (const auto craftsman = FindCraftsman(itemId, std::move(products))) return craftsman;
    if (FindBy(_world.fishes, itemId, &DropItem::Vnum)) return FindFishingBank();
    if (!IsInOfflineShop(itemId)) return {};
    return FindNpc([](const Npc& npc) { return npc.Command == "ShowOfflineShop"; }); // the market's trader
}

// Returns the goal for a missing material first, then the NPC who makes the item of them.
std::optional<Goal> QuestGoals::FindCraftsman(uint32_t itemId, std::set<uint32_t> products)
{
    const auto makesItem = [&](const Npc& npc) { return FindBy(npc.Recipes, itemId, &Recipe::Vnum) != nullptr; };
    const auto maker = std::ranges::find_if(_world.npcs, makesItem);
    if (maker == _world.npcs.end()) return {};
    const std::vector<GivenItem>& materials = FindBy(maker->Recipes, itemId, &Recipe::Vnum)->Materials;
    const auto missing = std::ranges::find_if(materials, [&](const GivenItem& material) {
        return _player.inventory.ContainerOf(INVENTORY)->Count(material.Vnum) < int32_t(material.Count);
    });
    if (missing == materials.end()) return FindNpc(makesItem);
    products.insert(itemId);
    if (products.contains(missing->Vnum)) return {};
    return FindItemSource(missing->Vnum, std::move(products));
}

bool QuestGoals::IsDroppedBy(uint32_t race, uint32_t itemId) const
{
    constexpr uint32_t MinPercent = 10; // it would take too long otherwise
    const Drop* drop = FindBy(_world.monsters.drops, race, &Drop::Race);
    const DropItem* item = drop ? FindBy(drop->Items, itemId, &DropItem::Vnum) : nullptr;
    return item && item->Percent >= MinPercent && !IsTooStrong(race);
}

bool QuestGoals::IsInOfflineShop(uint32_t itemId) const
{
    for (const auto& [owner, shop] : _world.offlineShops)
        for (const OfflineshopItemInfo& item : shop.Items)
            if (item.Item.Vnum == itemId) return true;
    return false;
}

// ---- fields

// Stars don't move, so their goal is the star itself, not the middle of its field.
std::optional<Goal> QuestGoals::FindFieldOf(uint32_t race) const
{
    constexpr float ViewDistance = 8; // units from which the player sees the star
    const auto field = FindField([&](const Spawn& spawn) { return spawn.Race == race ? 0.0f : Excluded; });
    if (!field || field->isGate) return field;
    for (const auto& [vid, entity] : _world.entities)
    {
        const bool isLivingStar = entity->race == race && entity->type == TYPE_STONE && !Fights::IsDead(*entity);
        if (isLivingStar && glm::distance(entity->Destination(), field->place.position) <= field->place.radius)
            return Goal{.place = {entity->Destination(), ViewDistance}, .isField = true, .isToEnemies = true};
    }
    return field;
}

// Auto-hunt leaves bosses and stars to the player, unless the area has no other suitable enemies.
std::optional<Goal> QuestGoals::FindAutoHuntField(uint32_t race) const
{
    const auto field = FindFieldOf(race);
    if (RankOf(race) < EnumMobRank::BOSS && !IsStar(race)) return field;
    const auto otherField = FindFieldForLevel();
    const bool isHere = field && !field->isGate, isOtherHere = otherField && !otherField->isGate;
    return isHere && !isOtherHere ? field : otherField;
}

// Returns a field of common enemies at the player's level or one below, without strong ones among them, if possible in
// the same area. Auto-hunt leaves an area only if all its enemies are too strong.
std::optional<Goal> QuestGoals::FindFieldForLevel() const
{
    constexpr float CostPerLevel = 300, AreaCost = 100'000, TooStrongCost = 10 * AreaCost;
    const int32_t level = Point(POINT_LEVEL);
    const bool isAutoHunting = _player.guide.IsAutoHunting();
    std::set<std::string> dangerousPlaces;
    for (const Spawn& spawn : _world.monsters.spawns)
        if (RankOf(spawn.Race) >= EnumMobRank::KNIGHT) dangerousPlaces.insert(spawn.Place);
    const auto costOf = [&](const Spawn& spawn) {
        const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race));
        if (!kind || kind->Type != TYPE_ENEMY || dangerousPlaces.contains(spawn.Place)) return Excluded;
        const int32_t levelsBelow = std::max(level - 1 - kind->Level, 0),
                      levelsAbove = std::max(kind->Level - level, 0);
        const bool isTooStrong = isAutoHunting && kind->Level > level + 1;
        return CostPerLevel * float(levelsBelow + 5 * levelsAbove) + (isTooStrong ? TooStrongCost : 0);
    };
    return FindField(costOf, isAutoHunting ? AreaCost : CostPerGate);
}

std::optional<Goal> QuestGoals::FindField(auto costOf, float costPerGate) const
{
    const std::map<std::string, Route> routes = FindRoutes();
    std::optional<Goal> best;
    float minCost = std::numeric_limits<float>::max();
    for (const Spawn& spawn : _world.monsters.spawns)
    {
        const float ownCost = costOf(spawn);
        if (ownCost < 0) continue;
        const auto field = _world.atlas.Find(spawn.Place);
        const Route* route = field ? FindIn(routes, _world.atlas.AreaAt(field->position)) : nullptr;
        if (!route) continue;
        const Atlas::Place& next = route->firstGate ? route->firstGate->place : *field;
        const float cost =
            ownCost + costPerGate * float(route->gateCount) + glm::distance(next.position, _body->Destination());
        if (cost >= minCost) continue;
        minCost = cost;
        best = Goal{
            .place = next, .isField = !route->firstGate, .isToEnemies = true, .isGate = route->firstGate != nullptr};
    }
    return best;
}

// ---- other places

std::optional<Goal> QuestGoals::FindNpc(auto isWanted) const
{
    constexpr float TalkDistance = 2; // units
    const std::map<std::string, Route> routes = FindRoutes();
    std::optional<Goal> nearest;
    float minCost = std::numeric_limits<float>::max();
    for (const auto& [vid, entity] : _world.entities)
    {
        if (!entity->npc || !isWanted(*entity->npc)) continue;
        const Route* route = FindIn(routes, _world.atlas.AreaAt(entity->Destination()));
        if (!route) continue;
        const float cost =
            CostPerGate * float(route->gateCount) + glm::distance(entity->Destination(), _body->Destination());
        if (cost >= minCost) continue;
        minCost = cost;
        nearest = route->firstGate ? Goal{.place = route->firstGate->place, .isGate = true}
                                   : Goal{.place = {entity->Destination(), TalkDistance}};
    }
    return nearest;
}

// Returns the nearest bank of this map. They are numbered, beginning with "map_a1/bank-1".
std::optional<Goal> QuestGoals::FindFishingBank() const
{
    const glm::vec2 position = _body->Destination();
    std::optional<Goal> nearest;
    for (int i = 1;; ++i)
    {
        const auto bank = _world.atlas.Find(fmt::format("{}/bank-{}", _world.atlas.MapAt(position), i));
        if (!bank) return nearest;
        if (!nearest || glm::distance(bank->position, position) < glm::distance(nearest->place.position, position))
            nearest = Goal{*bank};
    }
}

// A breadth-first search, which finds the fewest gates to each area.
std::map<std::string, QuestGoals::Route> QuestGoals::FindRoutes() const
{
    const std::string start = _world.atlas.AreaAt(_body->Destination());
    std::map<std::string, Route> routes{{start, {}}};
    for (std::deque<std::string> queue{start}; !queue.empty(); queue.pop_front())
    {
        const Route route = routes[queue.front()];
        for (const World::Passage& gate : _world.passages)
        {
            if (gate.from != queue.front() || routes.contains(gate.to)) continue;
            routes[gate.to] = {route.gateCount + 1, route.firstGate ? route.firstGate : &gate};
            queue.push_back(gate.to);
        }
    }
    return routes;
}
}
