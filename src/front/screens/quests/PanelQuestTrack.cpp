#include "screens/quests/PanelQuestTrack.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/QuestTrackManager.h"

namespace GameMain
{
namespace
{
std::string ItemName(const QuestTrackObjective& goal) { return TR::LocalizeItem(goal.ItemId); }
std::string CharacterName(const QuestTrackObjective& goal) { return TR::LocalizeMob(fmt::to_string(goal.NpcId)); }
std::string Position(const QuestTrackObjective& goal)
{
    return fmt::format("{}, {}", goal.Location.x, goal.Location.y);
}

struct GoalKind
{
    const char* action;
    std::string (*describeTarget)(const QuestTrackObjective& goal);
};
constexpr GoalKind GoalKinds[] = { // by EnumQuestTrackType; the game has no translations for the actions
    {"Find Item", ItemName},        {"Deliver Item", ItemName},   {"Kill Enemy", CharacterName},
    {"Talk to NPC", CharacterName}, {"Go to Location", Position}, {"Collect Item", ItemName},
    {"Use Item", ItemName}};

std::string Describe(const QuestTrack& quest)
{
    std::string text = fmt::format("<b>({}) {}</b>\n{}\n", quest.Id, quest.Name, quest.Description);
    for (const QuestTrackObjective& goal : quest.GetObjectives())
    {
        const GoalKind& kind = GoalKinds[goal.Type];
        const bool isUnknownItem = kind.describeTarget == ItemName && !ItemManager::Get(goal.ItemId);
        if (isUnknownItem) continue;
        text += fmt::format("<color={}>    - {} {}: {}</color>\n", goal.IsCompleted ? "green" : "red", kind.action,
                            kind.describeTarget(goal), goal.Description);
    }
    return text + "-------------------------\n";
}
}

void PanelQuestTrack::Update(float dt)
{
    _time += dt;
    if (_time >= _updateTime)
    {
        _time = 0;
        Refresh();
    }
    _panel->SetActive(!_text->Text().empty() && !(IsAreaOccupied && IsAreaOccupied()));
}

void PanelQuestTrack::Refresh()
{
    std::string text;
    for (const QuestTrack& quest : QuestTrackManager::Instance().GetTracks())
    {
        const auto isUnknown = [](const QuestTrackObjective& goal) { return goal.Type >= std::size(GoalKinds); };
        if (std::ranges::any_of(quest.GetObjectives(), isUnknown)) return; // keeps the old text
        text += Describe(quest);
    }
    if (!text.empty()) text.pop_back(); // the last line break would be an empty line
    if (text != _text->Text()) _text->SetText(text);
}
}
