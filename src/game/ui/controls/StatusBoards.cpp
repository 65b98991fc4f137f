#include "ui/controls/StatusBoards.h"
#include "model/GamePlayer.h"
#include "model/Phases.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ConnectionEvents.h"
#include "runtime/Clock.h"
#include "session/GameNetworkStream.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
// ---- the player's state

void UICharacterBoard::RefreshStatus()
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto show = [&player](const auto& bar, const auto& text, EnumPointTypes value, EnumPointTypes max) {
        Show(*bar, *text, player.GetStatus(value), player.GetStatus(max));
    };
    _textLevel->SetText(fmt::format("{}", player.GetStatus(POINT_LEVEL)));
    _textName->SetText(Escape(player.GetName()));
    // The layout calls stamina Sp and mana Mp. In the points, SP is mana.
    show(_barSp, _barSpText, POINT_STAMINA, POINT_MAX_STAMINA);
    show(_barHp, _barHpText, POINT_HP, POINT_MAX_HP);
    show(_barMp, _barMpText, POINT_SP, POINT_MAX_SP);
    _imageCharacterAvatar->SetImage(
        UILogicHelper::GetRaceToFaceImage(EnumRace(GameNetworkStream::Instance().GetMainActorRace())));
}

void UICharacterBoard::Show(ProgressBar& bar, UILogicText& text, int32_t value, int32_t max)
{
    if (max <= 0) return;
    const float shownValue = float(std::min(value, max));
    bar.Set(shownValue / float(max));
    text.SetPercentageText(shownValue, float(max));
}

// ---- experience

void UICharacterXPBar::Created()
{
    UILogicWindow::Created();
    _showingTime = Clock::Time() + 1;
    CharacterEvents::Instance().EventOnPointChange.Add(*this, [this](uint32_t, EnumPointTypes type, int32_t, int32_t) {
        if (type == POINT_EXP) RefreshStatus();
    });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
        if (phase == Phase_Game) RefreshStatus();
    });
}

void UICharacterXPBar::RefreshStatus()
{
    const GamePlayer& player = GamePlayer::Instance();
    SetExperience(player.GetStatus(POINT_EXP), player.GetStatus(POINT_NEXT_EXP));
}

void UICharacterXPBar::SetExperience(int32_t experience, int32_t next)
{
    experience = std::max(experience, 0);
    next = std::max(next, 0);
    if (next > 0 && experience <= next) // at the highest level, experience may exceed it: the quarters stay
    {
        const double quarters = double(experience) / next * 4;
        for (size_t i = 0; i < std::size(_imageBars); ++i)
            _imageBars[i]->Set(std::clamp(float(quarters - double(i)), 0.0f, 1.0f));
    }
    _barText->SetPercentage(float(experience), float(next));
}

void UICharacterXPBar::ShowText() { _showingTime = Clock::Time() + 1; }

void UICharacterXPBar::Update(float dt)
{
    constexpr float FadeTime = 0.5f; // seconds
    const float alpha = Clock::Time() <= _showingTime ? 1.0f : 0.0f, maxStep = dt / FadeTime;
    if (_canvasGroupText->Alpha != alpha)
        _canvasGroupText->Alpha += std::clamp(alpha - _canvasGroupText->Alpha, -maxStep, maxStep);
}

// ---- the countdown

void PanelTimer::SetTimer(float seconds)
{
    _remainSec = seconds;
    ShowTime();
}

void PanelTimer::Update(float)
{
    if (_remainSec <= 0) return;
    _remainSec = std::max(_remainSec - Clock::UnscaledDelta(), 0.0f);
    ShowTime();
    if (_remainSec == 0) StopTimer();
}

void PanelTimer::ShowTime()
{
    constexpr float Max = 5999 * 60 + 59; // 100 hours, less a second
    const int32_t seconds = int32_t(std::min(_remainSec, Max));
    if (_remainSec <= 0)
        _textTimer->SetText("0");
    else if (seconds < 60)
        _textTimer->SetText(fmt::format("{:02}", seconds));
    else
        _textTimer->SetText(fmt::format("{:02}:{:02}", seconds / 60, seconds % 60));
}
}
