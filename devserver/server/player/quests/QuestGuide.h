#pragma once
#include "server/player/Feature.h"
#include "server/player/quests/QuestGoals.h"

namespace DevServer
{
// Guides the player to the next goal of a quest: a mark on the map and arrows on the ground. Auto-hunt follows them.
class QuestGuide final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsAutoHunting() const { return _isAutoHunting; }
    bool LeadsTo(glm::vec2 position) const { return _goal && _goal->place.position == position; }
    void UpdateSoon() { _nextUpdate = 0; }
    void Update(Milliseconds now); // once a second
    // Returns the script that the quest's button opens, which says what is missing and how to get it.
    std::string HintFor(const Quest& quest);
    std::optional<Goal> FindGoal(const Quest& quest) { return _goals.FindGoal(quest); } // none = nowhere to go

private:
    struct Counter // beside the quest's title
    {
        std::string name;
        int32_t value = 0;
        bool operator==(const Counter&) const = default;
    };
    void SetAutoHunt(bool isOn);
    void UpdateCounter(const Quest& quest);
    void SendNews(const Quest& quest, EnumChatType type, const std::string& text);
    void WarnOfManualTarget(const Quest& quest);
    std::string MissingItemsOf(const Quest& quest);
    void ShowGoal(const std::optional<Goal>& goal);
    void UpdateArrows(bool isNewGoal);

    QuestGoals _goals{_player};
    Milliseconds _nextUpdate = 0;
    bool _isAutoHunting = false;
    uint32_t _manualTarget = 0;            // race of the last enemy that WarnOfManualTarget() has checked
    std::optional<Goal> _goal;             // as the client knows it
    bool _hasArrows = false;               // on the ground, to the goal
    std::map<uint16_t, Counter> _counters; // those that the client shows, by quest
};
}
