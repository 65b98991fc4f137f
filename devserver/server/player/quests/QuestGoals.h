#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Where the player can go on with a quest. If that is on another map, the goal is the first gate on the way.
struct Goal
{
    Atlas::Place place;
    bool isField = false;     // with enemies, who are anywhere in it
    bool isToEnemies = false; // also set for a gate on the way to them
    bool isGate = false;
};

// Finds the next goal of a quest, and fields for auto-hunt. Functions return none if there is nowhere to go.
class QuestGoals final : public Feature
{
public:
    using Feature::Feature;
    std::optional<Goal> FindGoal(const Quest& quest);
    std::optional<Goal> FindFieldOf(uint32_t race) const;
    std::optional<Goal> FindFieldForLevel() const;
    std::optional<Goal> FindAutoHuntField(uint32_t race) const; // of this race, or another one that suits auto-hunt
    bool IsTooHard(const Quest& quest) const;                   // the player needs a higher level first
    bool IsTooStrong(uint32_t race) const;
    static bool IsStar(uint32_t race);

private:
    struct Route
    {
        uint32_t gateCount = 0;
        const World::Passage* firstGate = nullptr; // null = the player is there already
    };
    static constexpr float CostPerGate = 2000; // walking distance that counts as much as a gate, in units
    static constexpr float Excluded = -1;      // the cost of a spawn that is no goal

    std::map<std::string, Route> FindRoutes() const; // from the player to all areas, see Atlas::AreaAt()
    // `costOf`: gets a spawn, and returns its cost or Excluded. The result has the lowest cost, including the way.
    std::optional<Goal> FindField(auto costOf, float costPerGate = CostPerGate) const;
    std::optional<Goal> FindNpc(auto isWanted) const;
    std::optional<Goal> FindFishingBank() const;

    std::optional<Goal> FindGoalForItem(uint32_t itemId);
    std::optional<Goal> FindGoalForObjective(QuestObjective objective);
    // `products`: those that need the item. An NPC who asks for one of them can't help.
    std::optional<Goal> FindItemSource(uint32_t itemId, std::set<uint32_t> products = {});
    std::optional<Goal> FindCraftsman(uint32_t itemId, std::set<uint32_t> products);
    bool IsDroppedBy(uint32_t race, uint32_t itemId) const;
    bool IsInOfflineShop(uint32_t itemId) const;
};
}
