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

struct Step
{
    EventSet& set;
    const std::vector<ScriptArgument>& args;
    const bool isClosing; // a closing tag, such as "/COLOR"
    const Ref<IQuestDialog> dialog;

    std::string Text(std::string_view name) const
    {
        const ScriptArgument* arg = FindBy(args, name, &ScriptArgument::Name);
        return arg ? arg->Value : "";
    }
    template<class T> T Number(std::string_view name) const
    {
        T number{};
        if (!ReadField(Text(name), number))
            throw std::invalid_argument(fmt::format("{}={} is no such number", name, Text(name)));
        return number;
    }
    template<class T> T Number(std::string_view name, T otherwise) const
    {
        return Text(name).empty() ? otherwise : Number<T>(name);
    }
};

void Letter(const Step& step)
{
    step.dialog->CreateText(step.Text("value"), step.set.CurrentColor);
    step.set.LastDelayTime = step.set.WaitingTime;
}

template<int Full> void Color(const Step& step)
{
    const auto part = [&](std::string_view name) { return RoundEven<uint8_t>(step.Number<float>(name) * 255 / Full); };
    step.set.CurrentColor = step.isClosing ? Colour() : Colour(part("r"), part("g"), part("b"));
}

void Delay(const Step& step)
{
    step.set.WaitingTime = step.isClosing ? EventSet::NormalWaitingTime : step.Number<float>("value") / 1000;
}
void Sleep(const Step& step) { step.set.LastDelayTime = step.Number<float>("value") / 1000; }
// Ends the script. From now on the dialog waits for the player.
void Finish(EventSet& set, const Ref<IQuestDialog>& dialog)
{
    set.IsLock = true;
    if (dialog) dialog->OnComplete();
}
void End(const Step& step) { Finish(step.set, step.dialog); }
void Clear(const Step& step) { step.dialog->Clear(); }
void Question(const Step& step) { step.dialog->MakeQuestion(step.args); }
void Next(const Step& step) { step.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_NEXT); }
void Input(const Step& step) { step.dialog->CreateInput(); }
void TitleImage(const Step& step) { step.dialog->OnTitleImage(); }
void GiveWay(const Step& step) // hides the dialog: another window sends the answer
{
    if (step.dialog) step.dialog->Host()->SetActive(false);
}
void SelectItem(const Step& step)
{
    GiveWay(step);
    ItemEvents::Instance().OnEventSelectRuvekStone();
}
void SelectReward(const Step& step)
{
    GiveWay(step);
    ItemEvents::Instance().OnEventSelectReward();
}
void Done(const Step& step)
{
    step.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_DONE);
    step.dialog->Done();
}

void QuestButton(const Step& step)
{
    QuestEvents::Instance().OnQuestReceive(step.Number<int32_t>("idx"), step.Text("name"), step.Text("icon_type"),
                                           step.Text("icon_name"));
}
void QuestButtonClose(const Step& step) { QuestEvents::Instance().OnQuestClear(step.Number<int32_t>("idx")); }

void ItemName(const Step& step)
{
    const auto id = step.Number<uint32_t>("value");
    const auto* item = ItemManager::Get(id);
    if (!item) return;
    step.dialog->CreateItem({id, 0, TR::LocalizeItem(item->GetLocaleName(), false), RowColor});
    step.set.LastDelayTime = step.set.WaitingTime;
}

void MonsterName(const Step& step)
{
    step.dialog->CreateText(TR::LocalizeMob(std::to_string(step.Number<uint32_t>("value"))), RowColor);
    step.set.LastDelayTime = step.set.WaitingTime;
}

void InsertImage(const Step& step)
{
    const auto id = step.Number<uint32_t>("idx");
    const auto total = step.Number<int32_t>("total", 0);
    const auto* item = ItemManager::Get(id);
    if (!item) return;
    std::string text = TR::L(item->GetLocaleName(), EnumLocalizeType::Item);
    if (const std::string description = step.Text("desc"); !description.empty()) text += "\\n" + description;
    step.dialog->CreateItem({step.Text("image_name").empty() ? id : 0, total, text, {}});
}

void EventReward(const Step& step)
{
    const auto side = [&](std::string_view itemName, std::string_view countName) -> QuestTradeItem {
        const auto id = step.Number<uint32_t>(itemName);
        const auto count = step.Number<int32_t>(countName);
        const auto* item = ItemManager::Get(id);
        if (!item) return {};
        return {id, count, TR::L(item->GetLocaleName(), EnumLocalizeType::Item), fmt::format("x {}", count), ""};
    };
    QuestTradeItem required = side("r", "rc");
    const QuestTradeItem given = side("i", "ic");
    if (const auto gold = step.Number<uint32_t>("g")) required.Price = ToMoneyStr(gold) + " Gold";
    step.dialog->CreateItemEvent(required, given);
}

void StartConfirmWait(const Step& step, int32_t timeout)
{
    step.set.IsConfirmWait = true;
    step.set.ConfirmEndTime = ElapsedTimer::GetTime() + timeout;
    if (!step.dialog) return;
    step.dialog->CreateText("", step.set.CurrentColor);
    step.dialog->MakeButton(EnumButtonType::BUTTON_TYPE_CANCEL);
}
void ConfirmWait(const Step& step) { StartConfirmWait(step, step.Number<int32_t>("timeout")); }
void EndConfirmWait(const Step& step)
{
    const auto timeout = step.Number<int32_t>("timeout", 30);
    const auto sets = EventManager::Instance().GetEventSets(); // a copy, because closing a dialog removes its script
    for (const auto& [index, set] : sets)
    {
        if (!std::exchange(set->IsConfirmWait, false)) continue;
        set->ConfirmEndTime = 0;
        const auto dialog = QuestManager::Instance().GetDialog(index);
        if (dialog && index != step.set.Index) dialog->CloseSelf();
    }
    StartConfirmWait(step, timeout);
}

struct Tag
{
    std::string_view word;
    void (*run)(const Step& step);
    std::string_view numbers = {}; // log text for unreadable numbers, with the arguments in braces
};
constexpr Tag Tags[] = {
    {"LETTER", Letter},
    {"COLOR", Color<1>, "COLOR=({r}, {g}, {b})"},
    {"COLOR256", Color<255>, "COLOR256=({r}, {g}, {b})"},
    {"DELAY", Delay, "DELAY={value}"},
    {"SLEEP", Sleep, "SLEEP={value}"},
    {"WAIT", End},
    {"CLEAR", Clear},
    {"CLEAR_TEXT", Clear},
    {"QUESTION", Question},
    {"NEXT", Next},
    {"DONE", Done},
    {"INPUT", Input},
    {"QUESTBUTTON", QuestButton},
    {"QUESTBUTTON_CLOSE", QuestButtonClose},
    {"TITLE_IMAGE", TitleImage},
    {"ITEM", ItemName, "ITEM_NAME={value}"},
    {"MOB", MonsterName, "MONSTER_NAME={value}"},
    {"INSERT_IMAGE", InsertImage, "INSERT_IMAGE=itemId:{idx}, total:{total}"},
    {"EVENT_REWARD", EventReward, "EVENT_REWARD=r:{r}, rc:{rc}, g:{g}, i:{i}, ic:{ic}"},
    {"CONFIRM_WAIT", ConfirmWait, "CONFIRM_WAIT={timeout}"},
    {"END_CONFIRM_WAIT", EndConfirmWait},
    {"SELECT_ITEM", SelectItem},
    {"SELECT_REWARD", SelectReward},
    {"END", End},
};

// Commands for cameras, fades and pictures. Servers still send them, but this client doesn't show them.
constexpr std::string_view NotShown[] = {"ENTER",          "LEFTIMAGE",      "TOPIMAGE",
                                         "BGIMAGE",        "IMAGE",          "ADDMAPSIGNAL",
                                         "CLEARMAPSIGNAL", "SETMSGPOS",      "ADJMSGPOS",
                                         "SETCMAPPOS",     "SET_CAMERA",     "FADE_OUT",
                                         "BLEND_CAMERA",   "RESTORE_CAMERA", "FADE_IN",
                                         "WHITE_OUT",      "WHITE_IN",       "DUNGEON_RESULT",
                                         "RUN_CINEMA",     "WINDOW_SIZE",    "TEXT_HORIZONTAL_ALIGN_CENTER"};
// Commands of a quest tracker that was never built. They throw, which ends the script's update for this frame.
constexpr std::string_view NotProcessed[] = {"TRACK",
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

std::string Written(const std::vector<ScriptArgument>& args) // the arguments as in the script
{
    std::string all;
    for (const auto& [name, value] : args)
        all += (all.empty() ? "" : "|") + name + ";" + value;
    return all;
}

void RunWithNumbers(const Tag& tag, const Step& step)
{
    try
    {
        tag.run(step);
    }
    catch (const std::exception& failure)
    {
        std::string report = "cannot parse EVENT_TYPE_" + std::string(tag.numbers);
        for (size_t begin = 0; (begin = report.find('{', begin)) != report.npos;)
        {
            const size_t end = report.find('}', begin);
            const std::string value = step.Text(report.substr(begin + 1, end - begin - 1));
            report.replace(begin, end + 1 - begin, value);
            begin += value.size();
        }
        Crash::Log(report);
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
        float elapsed = Timer::Instance().GetElapsedTime();
        delay = std::max(delay - elapsed, 0.0f);
        while (elapsed > 0)
        {
            delay -= elapsed; // subtracted twice: scripts are written for the resulting pace
            if (delay >= 0) return;
            elapsed = -delay;
            ProcessEventSet(*set);
            if (delay >= 0) continue;
            delay = 0;
            return;
        }
    });
}

void EventManager::ProcessEventSet(EventSet& set)
{
    if (set.IsLock) return;
    const auto command = set.Commands.GetCmd();
    if (!command) return Finish(set, QuestManager::Instance().GetDialog(set.Index));
    std::string_view word = command->Name;
    const bool isClosing = word.starts_with('/');
    word.remove_prefix(isClosing);
    const Step step{set, command->Args, isClosing, QuestManager::Instance().GetDialog(set.Index)};
    if (const auto tag = std::ranges::find(Tags, word, &Tag::word); tag != std::end(Tags))
        return tag->numbers.empty() ? tag->run(step) : RunWithNumbers(*tag, step);
    if (std::ranges::count(NotProcessed, word)) throw std::invalid_argument(fmt::format("{} is not processed", word));
    if (std::ranges::count(NotShown, word))
        return Log::Warning("{} is not implemented yet. Args: {}", command->Name, Written(command->Args));
    Log::Error("Parsing Error - Strange Command: {}", word);
}
}
