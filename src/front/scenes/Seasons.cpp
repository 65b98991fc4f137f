#include "scenes/Seasons.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"
#include "text/Format.h"
#include "text/TextLayout.h"

namespace GameMain
{
void PanelSeason::Show(uint32_t point, uint32_t goal)
{
    _textPoint->SetText(ToMoneyStr(point) + "/" + ToMoneyStr(goal));
    _sliderPoint->Set(goal ? float(double(point) / goal) : 0.0f);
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
        buff->SetActive(isNear);
    _goLoveFarError->SetActive(!isNear);
}

// ---- text commands of the server

namespace
{
struct Season
{
    std::string word; // followed by "_event", "_progress" or "_progress_goal"
    const char* button;
    std::array<const char*, 2> tasks;
    bool hidesEmptyGoal;
};

template<class Panel> void AddSeason(MainWindows& main, const Season& season)
{
    main.Add<Panel>(MainCanvas::Canvas);
    main.OnButton(season.button, [&main] { main.Toggle<Panel>(); });
    main.ShowButton(season.button, false);
    main.OnCommandPrefix(season.word + "_", [&main, season](const CommandWords& words) {
        const std::string what = words[0].substr(season.word.size());
        uint32_t number = 0;
        if (!words.Read(1, number)) return;
        Panel& panel = main.Get<Panel>();
        if (what == "_progress") panel.SetPoint(number);
        if (what == "_progress_goal") panel.SetGoal(number);
        if (what == "_progress_goal" && season.hidesEmptyGoal) panel.ShowPoint(number != 0);
        if (what != "_event" || number > std::numeric_limits<uint8_t>::max()) return;
        const bool isOn = number == 1 || number == 2;
        if (isOn) panel.SetTask(TR::LocalizeGame(season.tasks[number - 1]));
        main.ShowButton(season.button, isOn);
        if (!isOn) main.Close<Panel>();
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
        std::array<int32_t, PanelLovePoint::Buffs> buffs{};
        if (std::apply([&](auto&... value) { return words.Read(1, value...); }, buffs))
            main.Get<PanelLovePoint>().SetBuffs(buffs);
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
        if (const Ref<PanelLovePoint> panel = main.Host()->InChildren<PanelLovePoint>(true))
            panel->SetNear(false); // even if it is closed
        main.Close<PanelLovePoint>();
    });
}
}

void AddSeasonWindows(MainWindows& main)
{
    AddLovePoints(main);
    AddSeason<PanelHalloween>(main,
                              {"halloween",
                               "ButtonHalloween",
                               {"EVENT_HALLOWEEN_OBJECTIVE_PICKUP_PUMPKIN", "EVENT_HALLOWEEN_OBJECTIVE_KILL_TANAKA"},
                               false});
    AddSeason<PanelValentine>(
        main, {"valentine", "ButtonValentine", {"EVENT_VALENTINE_OBJECTIVE_1", "EVENT_VALENTINE_OBJECTIVE_2"}, true});
}
}
