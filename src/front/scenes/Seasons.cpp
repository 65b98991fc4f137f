#include "scenes/Seasons.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"
#include "text/Format.h"
#include "text/TextLayout.h"

namespace GameMain
{
void PanelSeason::UpdateProgress()
{
    _textPoint->SetText(ToMoneyStr(_point) + "/" + ToMoneyStr(_goal));
    _sliderPoint->Set(_goal ? float(double(_point) / _goal) : 0.0f);
}

// ---- couples

void PanelLovePoint::SetPartner(std::string_view name) { _textLoveCharacterName->SetText(Escape(name)); }

void PanelLovePoint::SetPercent(uint8_t percent)
{
    _sliderLovePoint->Set(float(percent) / 100);
    _textLovePoint->SetText(Format("{0}%", percent));
}

void PanelLovePoint::SetBuffs(const std::array<int32_t, Buffs>& percent)
{
    for (size_t i = 0; i < Buffs; ++i)
    {
        _goLovePointBuff[i]->SetActive(percent[i] > 0);
        _goLovePointBuff[i]->Find("Value")->Get<Label>()->SetText(Format("+{0}%", percent[i]));
    }
    _goLoveFarError->SetActive(false);
}

void PanelLovePoint::SetNear(bool isNear)
{
    for (const Ref<Object>& buff : _goLovePointBuff)
        buff->SetActive(isNear); // also one of 0%, until SetBuffs() hides it again
    _goLoveFarError->SetActive(!isNear);
}

// ---- text commands of the server

namespace
{
struct Season
{
    std::string commandPrefix;        // followed by "_event", "_progress" or "_progress_goal"
    const char* button;               // opens the panel; shown while the event runs
    std::array<const char*, 2> tasks; // keys of texts, for stages 1 and 2 of the event
    bool hidesEmptyGoal;              // shows no numbers while the goal is 0
};

template<class Panel> void AddSeason(MainWindows& main, const Season& season)
{
    main.Add<Panel>(MainCanvas::Canvas);
    main.OnButton(season.button, [&main] { main.Toggle<Panel>(); });
    main.ShowButton(season.button, false);
    main.OnCommandPrefix(season.commandPrefix + "_", [&main, season](const CommandWords& words) {
        const std::string command = words[0].substr(season.commandPrefix.size());
        uint32_t number = 0;
        if (!words.Read(1, number)) return;
        Panel& panel = main.Get<Panel>();
        if (command == "_progress") panel.SetPoint(number);
        if (command == "_progress_goal")
        {
            panel.SetGoal(number);
            if (season.hidesEmptyGoal) panel.ShowPoint(number != 0);
        }
        if (command == "_event" && number <= std::numeric_limits<uint8_t>::max()) // larger ones are invalid
        {
            const bool isRunning = number == 1 || number == 2;
            if (isRunning) panel.SetTask(TR::LocalizeGame(season.tasks[number - 1]));
            main.ShowButton(season.button, isRunning);
            if (!isRunning) main.Close<Panel>();
        }
    });
    main.OnMapLoading([&main, button = season.button] {
        main.ShowButton(button, false);
        main.Close<Panel>();
    });
}

void AddLovePoints(MainWindows& main)
{
    main.Add<PanelLovePoint>(MainCanvas::Canvas);
    main.OnButton("ButtonLovePoint", [&main] { main.Toggle<PanelLovePoint>(); });
    main.ShowButton("ButtonLovePoint", false);
    main.OnCommand("lover_far", [&main](const CommandWords&) { main.Get<PanelLovePoint>().SetNear(false); });
    main.OnCommand("lover_near", [&main](const CommandWords&) { main.Get<PanelLovePoint>().SetNear(true); });
    main.OnCommandPrefix("lover_bonus", [&main](const CommandWords& words) {
        std::array<int32_t, PanelLovePoint::Buffs> percent{};
        const auto readAll = [&words](auto&... value) { return words.Read(1, value...); };
        if (std::apply(readAll, percent)) main.Get<PanelLovePoint>().SetBuffs(percent);
    });
    main.On(&GameEventToUI::EventLoveInfo, [&main](const std::string& name, uint8_t percent) {
        main.Get<PanelLovePoint>().SetPartner(name);
        main.Get<PanelLovePoint>().SetPercent(percent);
        main.ShowButton("ButtonLovePoint", true);
    });
    main.On(&GameEventToUI::EventLovePointUpdate,
            [&main](uint8_t percent) { main.Get<PanelLovePoint>().SetPercent(percent); });
    main.OnMapLoading([&main] {
        main.ShowButton("ButtonLovePoint", false);
        if (const Ref<PanelLovePoint> panel = main.Host()->FindInChildren<PanelLovePoint>(true)) // even if it is closed
            panel->SetNear(false);
        main.Close<PanelLovePoint>();
    });
}
}

void AddSeasonWindows(MainWindows& main)
{
    AddLovePoints(main);
    AddSeason<PanelHalloween>(
        main, {.commandPrefix = "halloween",
               .button = "ButtonHalloween",
               .tasks = {"EVENT_HALLOWEEN_OBJECTIVE_PICKUP_PUMPKIN", "EVENT_HALLOWEEN_OBJECTIVE_KILL_TANAKA"},
               .hidesEmptyGoal = false});
    AddSeason<PanelValentine>(main, {.commandPrefix = "valentine",
                                     .button = "ButtonValentine",
                                     .tasks = {"EVENT_VALENTINE_OBJECTIVE_1", "EVENT_VALENTINE_OBJECTIVE_2"},
                                     .hidesEmptyGoal = true});
}
}
