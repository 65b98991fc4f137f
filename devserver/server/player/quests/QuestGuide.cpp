#include "server/player/quests/QuestGuide.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint32_t MapMark = 1, Arrows = 2; // IDs of the client's targets
}

void QuestGuide::Start()
{
    OnCommand("autoplay_on", [this](const CommandWords&) { SetAutoHunt(true); });
    OnCommand("autoplay_off", [this](const CommandWords&) { SetAutoHunt(false); });
}

void QuestGuide::SetAutoHunt(bool isOn)
{
    _isAutoHunting = isOn;
    _nextUpdate = 0;
    _manualTarget = 0;
}

void QuestGuide::Update(Milliseconds now)
{
    constexpr Milliseconds Interval = 1000;
    if (now < _nextUpdate || _player.travel.IsLeaving()) return;
    _nextUpdate = now + Interval;
    for (const Quest& quest : _world.quests)
    {
        const bool hasCounter = quest.IsMain() || !quest.CounterName.empty();
        if (hasCounter && _player.quests.IsUnderWay(quest)) UpdateCounter(quest);
    }
    const Quest* quest = _player.quests.TrackedQuest();
    std::optional<Goal> goal = quest ? _goals.FindGoal(*quest) : std::nullopt;
    if (_isAutoHunting && quest) WarnOfManualTarget(*quest);
    if (_isAutoHunting && (!goal || !goal->isToEnemies)) goal = _goals.FindFieldForLevel();
    ShowGoal(goal);
}

// The counter shows the required level, how much is missing, or the reward.
void QuestGuide::UpdateCounter(const Quest& quest)
{
    const uint32_t missing = _player.quests.CountMissing(quest);
    const bool isTooHard = missing && _goals.IsTooHard(quest);
    Counter counter{Token("QUEST_PAY"), quest.Pages.back().Gold};
    if (isTooHard)
        counter = {Token("QUEST_FROM"), quest.Level};
    else if (missing)
        counter = {Token("QUEST_LEFT"), int32_t(missing)};

    const auto [shown, isNew] = _counters.try_emplace(quest.Index, counter);
    if (!isNew && shown->second == counter) return;
    shown->second = counter;
    if (isTooHard)
        SendNews(quest, CHAT_TYPE_NOTICE, fmt::format("{} {}", counter.name, counter.value));
    else if (!isNew && !missing)
        SendNews(quest, CHAT_TYPE_INFO, Token("QUEST_DONE")); // above open windows
    Send(PacketGCQuestInfo{.Index = quest.Index,
                           .Flag = QUEST_SEND_COUNTER_NAME | QUEST_SEND_COUNTER_VALUE,
                           .QuestType = QUEST_PACKET_TYPE_UPDATE,
                           .CounterName = counter.name,
                           .CounterValue = counter.value});
}

void QuestGuide::SendNews(const Quest& quest, EnumChatType type, const std::string& text)
{
    Send(PacketGCChat{.Type = type, .Message = quest.Title + ": " + text, .Buffer = {}});
}

// Says once that auto-hunt won't attack the next enemy of the quest.
void QuestGuide::WarnOfManualTarget(const Quest& quest)
{
    const std::vector<Kills>& kills = quest.Pages.back().Kills;
    const auto isLeft = [&](const Kills& wanted) { return _player.quests.KillsLeft(quest, wanted) > 0; };
    const auto next = std::ranges::find_if(kills, isLeft);
    if (next == kills.end() || _goals.IsTooHard(quest) || _goals.IsTooStrong(next->Race)) return;
    if (std::exchange(_manualTarget, next->Race) == next->Race) return;
    if (QuestGoals::IsStar(next->Race)) return Inform("SAY_STARS_BY_HAND");
    const auto field = _goals.FindFieldOf(next->Race), autoHuntField = _goals.FindAutoHuntField(next->Race);
    const bool isSameField = field && autoHuntField && field->place.position == autoHuntField->place.position;
    if (field && !isSameField) Inform("SAY_BOSSES_BY_HAND");
}

// ---- the quest's button

// The script has the request, what is missing, how to do it, who gives the reward, and the next gate on the way.
std::string QuestGuide::HintFor(const Quest& quest)
{
    // NPCs explain the other objectives.
    constexpr QuestObjective ExplainedHere[] = {QuestObjective::COLLECT, QuestObjective::PET,  QuestObjective::RIDE,
                                                QuestObjective::STONE,   QuestObjective::READ, QuestObjective::BONUS,
                                                QuestObjective::JEWEL};
    const auto nameOf = [](uint32_t race) { return fmt::format("[MOB value;{}]", race); };
    const DialogPage& last = quest.Pages.back();
    std::string lines;
    for (const Kills& wanted : last.Kills)
        if (const uint32_t left = _player.quests.KillsLeft(quest, wanted))
            lines += "\n" + Token("QUEST_NUMBER", {nameOf(wanted.Race), std::to_string(left)});
    if (std::ranges::count(ExplainedHere, last.Did) && !_character->objectives.contains(last.Did))
        lines += "\n" + Token(fmt::format("QUEST_HOW_{}", EnumName(last.Did)));
    lines += "\n" + Token("QUEST_FOR", {nameOf(quest.Race)});
    if (const auto goal = _goals.FindGoal(quest); goal && goal->isGate)
        for (const World::Passage& gate : _world.passages)
            if (gate.place.position == goal->place.position) lines += "\n" + Token("QUEST_WAY", {nameOf(gate.race)});

    constexpr std::string_view EndOfScript = "[DONE]";
    const std::string_view request = std::string_view(quest.Hint).substr(0, quest.Hint.rfind(EndOfScript));
    return fmt::format("{}\n{}{}{}", request, lines, MissingItemsOf(quest), EndOfScript);
}

// Returns script commands that show pictures of the missing items.
std::string QuestGuide::MissingItemsOf(const Quest& quest)
{
    std::string pictures;
    for (const GivenItem& item : quest.Pages.back().Needs)
        if (const uint32_t owned = _player.inventory.CountOwned(item.Vnum); owned < item.Count)
            pictures += fmt::format("[INSERT_IMAGE idx;{}|total;{}]", item.Vnum, item.Count - owned);
    return pictures;
}

// ---- mark and arrows

void QuestGuide::ShowGoal(const std::optional<Goal>& goal)
{
    const bool isSame = goal && _goal && goal->place.position == _goal->place.position;
    if (_goal && !isSame)
    {
        Send(PacketGCTargetDelete{MapMark});
        if (std::exchange(_hasArrows, false)) Send(PacketGCTargetDelete{Arrows});
    }
    _goal = goal;
    if (!goal) return;
    if (!isSame)
    {
        const glm::vec2 position = goal->place.position;
        Send(
            PacketGCTargetCreateNew{.Id = MapMark, .Type = Network::EnumCreateTargetType::CREATE_TARGET_TYPE_LOCATION});
        Send(PacketGCTargetUpdate{MapMark, position.x, position.y});
    }
    UpdateArrows(!isSame);
}

// Hides the arrows when the player arrives, and shows them again when the player leaves.
void QuestGuide::UpdateArrows(bool isNewGoal)
{
    // Units. The arrows lead into a gate, but only to the edge of a field.
    constexpr float ArrivalDistance = 5, MinDistanceToReturn = 15;
    constexpr float FieldPart = 0.7f; // of its radius
    const glm::vec2 position = _goal->place.position;
    const float distance = glm::distance(_body->PositionAt(Now()), position);
    float arrivalDistance = ArrivalDistance;
    if (_goal->isField) arrivalDistance = _goal->place.radius * FieldPart;
    if (_goal->isGate) arrivalDistance = 0;

    if (_hasArrows && distance < arrivalDistance)
    {
        _hasArrows = false;
        Send(PacketGCTargetDelete{Arrows});
    }
    else if (!_hasArrows && distance > arrivalDistance + (isNewGoal ? 0 : MinDistanceToReturn))
    {
        _hasArrows = true;
        Send(PacketGCTargetCreateNew{.Id = Arrows,
                                     .Arg1 = uint32_t(position.x * HundredthsPerUnit),
                                     .Arg2 = uint32_t(position.y * HundredthsPerUnit),
                                     .Type = Network::EnumCreateTargetType::CREATE_TARGET_TYPE_TUTORIAL});
    }
}
}
