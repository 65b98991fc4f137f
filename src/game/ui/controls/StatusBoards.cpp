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
    const auto show = [&player](const auto& bar, const auto& text, EnumPointTypes now, EnumPointTypes most) {
        Show(*bar, *text, player.GetStatus(now), player.GetStatus(most));
    };
    _textLevel->SetText(fmt::format("{}", player.GetStatus(POINT_LEVEL)));
    _textName->SetText(Escape(player.GetName()));
    show(_barSp, _barSpText, POINT_STAMINA, POINT_MAX_STAMINA);
    show(_barHp, _barHpText, POINT_HP, POINT_MAX_HP);
    show(_barMp, _barMpText, POINT_SP, POINT_MAX_SP);
    _imageCharacterAvatar->SetImage(
        UILogicHelper::GetRaceToFaceImage(EnumRace(GameNetworkStream::Instance().GetMainActorRace())));
}

void UICharacterBoard::Show(ProgressBar& bar, UILogicText& text, int32_t now, int32_t most)
{
    if (most <= 0) return;
    const float value = float(std::min(now, most));
    bar.Set(value / float(most));
    text.SetPercentageText(value, float(most));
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

void UICharacterXPBar::SetExperience(int32_t now, int32_t next)
{
    now = std::max(now, 0);
    next = std::max(next, 0);
    if (next > 0 && now <= next)
        for (size_t quarter = 0; quarter < std::size(_imageBars); ++quarter)
            _imageBars[quarter]->Set(std::clamp(float(double(now) / next * 4 - double(quarter)), 0.0f, 1.0f));
    _barText->SetPercentage(float(now), float(next));
}

void UICharacterXPBar::ShowText() { _showingTime = Clock::Time() + 1; }

void UICharacterXPBar::Update(float dt)
{
    constexpr float Fade = 0.5f; // seconds
    if (_showingTime > 0 && Clock::Time() > _showingTime) _showingTime = 0;
    const float goal = _showingTime > 0 ? 1.0f : 0.0f;
    if (_canvasGroupText->Alpha != goal)
        _canvasGroupText->Alpha += std::clamp(goal - _canvasGroupText->Alpha, -dt / Fade, dt / Fade);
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
    const int32_t seconds = int32_t(std::min(_remainSec, 359999.0f));
    _textTimer->SetText(_remainSec <= 0 ? "0"
                        : seconds < 60  ? fmt::format("{:02}", seconds)
                                        : fmt::format("{:02}:{:02}", seconds / 60, seconds % 60));
}
}
