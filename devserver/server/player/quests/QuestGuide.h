#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The way to the next goal of a quest: a mark on the map and arrows on the ground. Auto-hunt follows them.
class QuestGuide final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    struct Goal
    {
        Atlas::Place place;
        bool isHunt = false;      // the arrows end inside the field, not at its centre
        bool isToEnemies = false; // also set for a gate on the way to them
        bool isGate = false;      // the arrows lead into the gate
    };
    bool IsAutoHunting() const { return _isAutoHunting; }
    bool LeadsTo(glm::vec2 place) const { return _goal && _goal->place.position == place; }
    void UpdateSoon() { _nextUpdate = 0; }
    void Update(Milliseconds now); // once a second
    std::string HintOf(const Quest& quest);
    std::optional<Goal> GoalOf(const Quest& quest); // none = the player can go on anywhere

private:
    void SetAutoHunt(bool isOn);
    std::optional<Goal> NearestNpc(auto test) const;
    bool IsTooHard(const Quest& quest) const; // the player needs a higher level first
    std::optional<Goal> SourceOf(uint32_t vnum, std::set<uint32_t> wantedFor = {});
    std::optional<Goal> FieldOf(uint32_t race) const;
    std::optional<Goal> HuntFor(uint32_t race) const; // where auto-hunt goes
    // `cost` gets a spawn; a result below 0 excludes it.
    std::optional<Goal> NearestField(auto cost, float perGate = PerGate) const;
    std::optional<Goal> OwnField() const;    // a field for the player's level
    std::optional<Goal> NearestBank() const; // to fish from
    // By land: the number of gates on the way, and the first of them.
    std::map<std::string, std::pair<uint32_t, const World::Passage*>> Reachable() const;
    void TellByHand(const Quest& quest);
    void ShowWay(const std::optional<Goal>& goal);

    static constexpr float PerGate = 2000; // walking distance that counts as much as a gate, in units
    Milliseconds _nextUpdate = 0;
    bool _isAutoHunting = false;
    uint32_t _toldByHand = 0;  // the race that auto-hunt leaves to the player, once the player has been told
    std::optional<Goal> _goal; // as the client knows it
    bool _isOnWay = false;     // arrows on the ground lead there
    std::map<uint16_t, std::pair<std::string, uint32_t>> _counters; // those that the client shows, by quest
};
}
