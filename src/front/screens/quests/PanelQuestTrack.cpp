#include "screens/quests/PanelQuestTrack.h"
#include "locale/TR.h"
#include "model/ItemManager.h"
#include "model/QuestTrackManager.h"

namespace GameMain
{
namespace
{
std::string ItemOf(const QuestTrackObjective& goal) { return TR::LocalizeItem(goal.ItemId); }
std::string MonsterOf(const QuestTrackObjective& goal) { return TR::LocalizeMob(fmt::to_string(goal.NpcId)); }
std::string PlaceOf(const QuestTrackObjective& goal) { return fmt::format("{}, {}", goal.Location.x, goal.Location.y); }

constexpr struct
{
    const char* what;
    std::string (*of)(const QuestTrackObjective& goal);
} Goals[] = {{"Find Item", ItemOf},      {"Deliver Item", ItemOf},    {"Kill Enemy", MonsterOf},
             {"Talk to NPC", MonsterOf}, {"Go to Location", PlaceOf}, {"Collect Item", ItemOf},
             {"Use Item", ItemOf}};

constexpr const char* Tab = "    ";

std::string Describe(const QuestTrack& quest)
{
    std::string text = fmt::format("<b>({}) {}</b>\n{}\n", quest.Id, quest.Name, quest.Description);
    for (const QuestTrackObjective& goal : quest.GetObjectives())
    {
        const auto& [what, of] = Goals[goal.Type];
        if (of == ItemOf && !ItemManager::Get(goal.ItemId)) continue;
        text += fmt::format("<color={}>{}- {} {}: {}</color>\n", goal.IsCompleted ? "green" : "red", Tab, what,
                            of(goal), goal.Description);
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
    _panel->SetActive(!_text->Text().empty() && !(IsPlaceTaken && IsPlaceTaken()));
}

void PanelQuestTrack::Refresh()
{
    std::string text;
    for (const QuestTrack& quest : QuestTrackManager::Instance().GetTracks())
    {
        const auto isStrange = [](const QuestTrackObjective& goal) { return goal.Type >= std::size(Goals); };
        if (std::ranges::any_of(quest.GetObjectives(), isStrange)) return; // unknown kind of goal: keeps the old text
        text += Describe(quest);
    }
    if (!text.empty()) text.pop_back(); // the last line break would be an empty line
    if (text != _text->Text()) _text->SetText(text);
}
}
