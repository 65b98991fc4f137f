#include "model/EventManager.h"
#include "core/GameTypes.h"
#include "core/TextExtensions.h"
#include "core/Timer.h"
#include "locale/TR.h"
#include "log/Crash.h"
#include "model/ItemManager.h"
#include "model/QuestManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/QuestEvents.h"
#include "runtime/Fields.h"
#include "runtime/Find.h"

namespace GameMain
{
namespace
{
constexpr Colour RowColor{255, 51, 51}; // for item and monster names

// A command of a script while it runs.
struct RunningCommand
{
    EventSet& set;
    const std::vector<ScriptArgument>& args;
    const bool isClosing; // a closing tag, such as "/COLOR"
    const Ref<IQuestDialog> dialog;

    std::string GetText(std::string_view name) const // "" without such an argument
    {
        const ScriptArgument* arg = FindBy(args, name, &ScriptArgument::Name);
        return arg ? arg->Value : "";
    }
    template<class T> T GetNumber(std::string_view name) const
    {
        T number{};
        if (!ReadField(GetText(name), number))
            throw std::invalid_argument(fmt::format("{}={} is no such number", name, GetText(name)));
        return number;
    }
    template<class T> T GetNumber(std::string_view name, T defaultValue) const
    {
        return GetText(name).empty() ? defaultValue : GetNumber<T>(name);
    }
};

void PauseAfterRow(EventSet& set) { set.LastDelayTime = set.WaitingTime; }

void AddText(const RunningCommand& command)
{
    command.dialog->CreateText(command.GetText("value"), command.set.CurrentColor);
    PauseAfterRow(command.set);
}

template<int MaxValue> void SetColor(const RunningCommand& command)
{
    const auto channel = [&](std::string_view name) {
        return RoundEven<uint8_t>(command.GetNumber<float>(name) * 255 / MaxValue);
    };
    command.set.CurrentColor = command.isClosing ? Colour() : Colour(channel("r"), channel("g"), channel("b"));
}

void SetPauseAfterRows(const RunningCommand& command)
{
    command.set.WaitingTime =
        command.isClosing ? EventSet::NormalWaitingTime : command.GetNumber<float>("value") / 1000;
}
void Pause(const RunningCommand& command) { command.set.LastDelayTime = command.GetNumber<float>("value") / 1000; }

// From now on the dialog waits for the player.
void EndScript(EventSet& set, const Ref<IQuestDialog>& dialog)
{
    set.IsLock = true;
    dialog->OnComplete();
}
void End(const RunningCommand& command) { EndScript(command.set, command.dialog); }

void ClearDialog(const RunningCommand& command) { command.dialog->Clear(); }
void AddAnswers(const RunningCommand& command) { command.dialog->MakeQuestion(command.args); }
void AddNextButton(const RunningCommand& command) { command.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_NEXT); }
void AddInputField(const RunningCommand& command) { command.dialog->CreateInput(); }
void ShowDialog(const RunningCommand& command) { command.dialog->OnTitleImage(); }
void AddDoneButton(const RunningCommand& command)
{
    command.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_DONE);
    command.dialog->Done();
}

// In the next two commands another window replaces the dialog and sends the answer.
void HideDialog(const RunningCommand& command) { command.dialog->Host()->SetActive(false); }
void SelectItem(const RunningCommand& command)
{
    HideDialog(command);
    ItemEvents::Instance().OnEventSelectRuvekStone();
}
void SelectReward(const RunningCommand& command)
{
    HideDialog(command);
    ItemEvents::Instance().OnEventSelectReward();
}

void AddQuestButton(const RunningCommand& command)
{
    QuestEvents::Instance().OnQuestReceive(command.GetNumber<int32_t>("idx"), command.GetText("name"),
                                           command.GetText("icon_type"), command.GetText("icon_name"));
}
void RemoveQuestButton(const RunningCommand& command)
{
    QuestEvents::Instance().OnQuestClear(command.GetNumber<int32_t>("idx"));
}

void AddItemName(const RunningCommand& command)
{
    const auto id = command.GetNumber<uint32_t>("value");
    const auto* item = ItemManager::Get(id);
    if (!item) return;
    command.dialog->CreateItem(
        {.ItemId = id, .Count = 0, .Text = TR::LocalizeItem(item->GetLocaleName(), false), .Color = RowColor});
    PauseAfterRow(command.set);
}

void AddMonsterName(const RunningCommand& command)
{
    const auto monsterId = command.GetNumber<uint32_t>("value");
    command.dialog->CreateText(TR::LocalizeMob(std::to_string(monsterId)), RowColor);
    PauseAfterRow(command.set);
}

void AddItemWithDescription(const RunningCommand& command)
{
    const auto id = command.GetNumber<uint32_t>("idx");
    const auto count = command.GetNumber<int32_t>("total", 0);
    const auto* item = ItemManager::Get(id);
    if (!item) return;
    std::string text = TR::L(item->GetLocaleName(), EnumLocalizeType::Item);
    if (const std::string description = command.GetText("desc"); !description.empty()) text += "\\n" + description;
    const bool hasOwnImage = !command.GetText("image_name").empty(); // not shown yet: the slot stays empty
    command.dialog->CreateItem({.ItemId = hasOwnImage ? 0 : id, .Count = count, .Text = text, .Color = {}});
}

// Offers the player an item for another one. Unknown items hide their side.
void AddTrade(const RunningCommand& command)
{
    const auto readItem = [&](std::string_view idName, std::string_view countName) -> QuestTradeItem {
        const auto id = command.GetNumber<uint32_t>(idName);
        const auto count = command.GetNumber<int32_t>(countName);
        const auto* item = ItemManager::Get(id);
        if (!item) return {};
        return {.ItemId = id,
                .Count = count,
                .Name = TR::L(item->GetLocaleName(), EnumLocalizeType::Item),
                .CountText = fmt::format("x {}", count),
                .Price = ""};
    };
    QuestTradeItem required = readItem("r", "rc");
    const QuestTradeItem given = readItem("i", "ic");
    if (const auto gold = command.GetNumber<uint32_t>("g")) required.Price = ToMoneyStr(gold) + " Gold";
    command.dialog->CreateItemEvent(required, given);
}

// Waits until another player has agreed, with a button to cancel.
void StartConfirmWait(const RunningCommand& command, int32_t timeoutSeconds)
{
    command.set.IsConfirmWait = true;
    command.set.ConfirmEndTime = ElapsedTimer::GetTime() + timeoutSeconds;
    command.dialog->CreateText("", command.set.CurrentColor);
    command.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_CANCEL);
}
void ConfirmWait(const RunningCommand& command) { StartConfirmWait(command, command.GetNumber<int32_t>("timeout")); }
// Closes the dialogs of other scripts that wait. Despite the command's name, this script then waits in their place.
void EndConfirmWait(const RunningCommand& command)
{
    constexpr int32_t DefaultTimeout = 30; // seconds
    const auto timeout = command.GetNumber<int32_t>("timeout", DefaultTimeout);
    const auto sets = EventManager::Instance().GetEventSets(); // a copy, because closing a dialog removes its script
    for (const auto& [index, set] : sets)
    {
        if (!std::exchange(set->IsConfirmWait, false)) continue;
        set->ConfirmEndTime = 0;
        const auto dialog = QuestManager::Instance().GetDialog(index);
        if (dialog && index != command.set.Index) dialog->CloseSelf();
    }
    StartConfirmWait(command, timeout);
}

struct Tag
{
    std::string_view word;
    void (*run)(const RunningCommand& command);
    // Log text for a command whose numbers can't be read, with the names of its arguments in braces. The script goes
    // on.
    std::string_view errorText = {};
};
constexpr Tag Tags[] = {
    {"LETTER", AddText},
    {"COLOR", SetColor<1>, "COLOR=({r}, {g}, {b})"},
    {"COLOR256", SetColor<255>, "COLOR256=({r}, {g}, {b})"},
    {"DELAY", SetPauseAfterRows, "DELAY={value}"},
    {"SLEEP", Pause, "SLEEP={value}"},
    {"WAIT", End},
    {"CLEAR", ClearDialog},
    {"CLEAR_TEXT", ClearDialog},
    {"QUESTION", AddAnswers},
    {"NEXT", AddNextButton},
    {"DONE", AddDoneButton},
    {"INPUT", AddInputField},
    {"QUESTBUTTON", AddQuestButton},
    {"QUESTBUTTON_CLOSE", RemoveQuestButton},
    {"TITLE_IMAGE", ShowDialog},
    {"ITEM", AddItemName, "ITEM_NAME={value}"},
    {"MOB", AddMonsterName, "MONSTER_NAME={value}"},
    {"INSERT_IMAGE", AddItemWithDescription, "INSERT_IMAGE=itemId:{idx}, total:{total}"},
    {"EVENT_REWARD", AddTrade, "EVENT_REWARD=r:{r}, rc:{rc}, g:{g}, i:{i}, ic:{ic}"},
    {"CONFIRM_WAIT", ConfirmWait, "CONFIRM_WAIT={timeout}"},
    {"END_CONFIRM_WAIT", EndConfirmWait},
    {"SELECT_ITEM", SelectItem},
    {"SELECT_REWARD", SelectReward},
    {"END", End},
};

// Commands for cameras, fades and pictures. Servers still send them, but this client doesn't show them.
constexpr std::string_view TagsNotShown[] = {"ENTER",          "LEFTIMAGE",      "TOPIMAGE",
                                             "BGIMAGE",        "IMAGE",          "ADDMAPSIGNAL",
                                             "CLEARMAPSIGNAL", "SETMSGPOS",      "ADJMSGPOS",
                                             "SETCMAPPOS",     "SET_CAMERA",     "FADE_OUT",
                                             "BLEND_CAMERA",   "RESTORE_CAMERA", "FADE_IN",
                                             "WHITE_OUT",      "WHITE_IN",       "DUNGEON_RESULT",
                                             "RUN_CINEMA",     "WINDOW_SIZE",    "TEXT_HORIZONTAL_ALIGN_CENTER"};
// Commands for QuestTrackManager. No server sends them yet, so nothing passes them on. They throw, which ends the
// script's update for this frame.
constexpr std::string_view TagsOfQuestTracker[] = {"TRACK",
                                                   "TRACKREM",
                                                   "QOBJ",
                                                   "QOBJREM",
                                                   "QOBJITEM",
                                                   "QOBJUSEITEM",
                                                   "QOBJKILLMOB",
                                                   "QOBJUPD",
                                                   "QOBJDONE",
                                                   "QOBJUNDONE",
                                                   "NPCDIALOG",
                                                   "NOTIFY",
                                                   "NOTIFYDONE",
                                                   "QOBJNPC",
                                                   "QOBJDELITEM",
                                                   "DIALOGREWARD",
                                                   "DIALOGREWARDADD",
                                                   "DIALOGOBJ",
                                                   "DIALOGOBJADD",
                                                   "DIALOGOBJADDMOB",
                                                   "DIALOGOBJFINDNPC",
                                                   "DIALOGOBJKILLMOB",
                                                   "DIALOGOBJFINDITEM",
                                                   "DIALOGOBJUSEITEM",
                                                   "DIALOGOBJDELITEM"};

// Returns the arguments as they stand in the script.
std::string ToScriptText(const std::vector<ScriptArgument>& args)
{
    std::string text;
    for (const auto& [name, value] : args)
        text += (text.empty() ? "" : "|") + name + ";" + value;
    return text;
}

// Replaces the names in braces by the values of these arguments.
std::string FillIn(std::string text, const RunningCommand& command)
{
    for (size_t begin = 0; (begin = text.find('{', begin)) != text.npos;)
    {
        const size_t end = text.find('}', begin);
        const std::string value = command.GetText(text.substr(begin + 1, end - begin - 1));
        text.replace(begin, end + 1 - begin, value);
        begin += value.size();
    }
    return text;
}

void Run(const Tag& tag, const RunningCommand& command)
{
    if (tag.errorText.empty()) return tag.run(command);
    try
    {
        tag.run(command);
    }
    catch (const std::exception& failure)
    {
        Crash::Log(FillIn("cannot parse EVENT_TYPE_" + std::string(tag.errorText), command));
        Crash::Report(failure);
    }
}
}

int32_t EventManager::RegisterEventSetFromString(std::string message)
{
    auto set = std::make_shared<EventSet>(_nextIndex, message);
    if (!set->Commands.Create(
            LocalizationManager::Instance().ParseLocalized(ReplaceAll(std::move(message), "[ENTER]", " "))))
        return -1;
    set->Commands.AddCommand({"END", {}});
    _eventSets[_nextIndex] = std::move(set);
    return _nextIndex++;
}

void EventManager::UpdateEventSet(int32_t index)
{
    const auto* running = FindIn(_eventSets, index);
    if (!running) return;
    const auto set = *running;
    float& delay = set->LastDelayTime;
    Guard("EventManager.UpdateEventSet", [&] {
        float remaining = Timer::Instance().GetElapsedTime(); // of this frame
        delay = std::max(delay - remaining, 0.0f);
        while (remaining > 0)
        {
            delay -= remaining; // again: servers write their pauses for a clock that runs twice as fast
            if (delay >= 0) return;
            remaining = -delay;
            ProcessEventSet(*set);
            const bool isPausing = delay >= 0;
            if (isPausing) continue;
            delay = 0; // the next command follows in the next frame
            return;
        }
    });
}

void EventManager::ProcessEventSet(EventSet& set)
{
    const auto dialog = QuestManager::Instance().GetDialog(set.Index);
    if (set.IsLock || !dialog) return;
    const auto command = set.Commands.GetCmd();
    if (!command) return EndScript(set, dialog);
    const bool isClosing = command->Name.starts_with('/');
    const std::string_view word = std::string_view(command->Name).substr(isClosing ? 1 : 0);

    if (const auto tag = std::ranges::find(Tags, word, &Tag::word); tag != std::end(Tags))
        return Run(*tag, {set, command->Args, isClosing, dialog});
    if (std::ranges::count(TagsOfQuestTracker, word))
        throw std::invalid_argument(fmt::format("{} is not processed", word));
    if (std::ranges::count(TagsNotShown, word))
        return Log::Warning("{} is not implemented yet. Args: {}", command->Name, ToScriptText(command->Args));
    Log::Error("Parsing Error - Strange Command: {}", word);
}
}
