#include "scenes/PopupRevive.h"
#include "machine/Random.h"
#include "model/events/CharacterEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/SceneEvents.h"
#include "runtime/Clock.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void PopupRevive::Created()
{
    _buttonRestartHere->Clicked.Add(*this, [this] { SendRequest("/restart_here"); });
    _buttonRestartTown->Clicked.Add(*this, [this] { SendRequest("/restart_town"); });
    // In random order, so that the player has to read the buttons.
    (Random::Int(0, 2) ? _buttonRestartTown : _buttonRestartHere)->Host()->MoveFirst();
    EventSystem::Current()->CancelPresses(*Host(), EventSystem::UnexpectedContentDelay);
    _info->SetActive(false);
    SceneEvents::Instance().EventSceneLoadComplete.Add(*this, [this](bool) { Close(); });
    CharacterEvents::Instance().EventCloseRestartWindow.Add(*this, [this] { Close(); });
    MessageEvents::Instance().EventReceiveInfoMessage.Add(*this,
                                                          [this](const std::string& message) { ShowMessage(message); });
}

void PopupRevive::ShowMessage(const std::string& message)
{
    constexpr float Duration = 8; // seconds
    _textInfo->SetText(message);
    _remainSec = Duration;
    _info->SetActive(true);
}

void PopupRevive::Update(float)
{
    const double now = Clock::Time();
    if (now - _time > 1)
    {
        if (_remainSec > 0 && --_remainSec == 0) _info->SetActive(false);
        _time = now;
    }
    if (now - _lastClickTime >= _clickInterval) _isWaiting = false;
}

void PopupRevive::SendRequest(const char* command)
{
    if (std::exchange(_isWaiting, true)) return;
    _lastClickTime = Clock::Time();
    GameRequests::SendCommand(command);
}

void PopupRevive::Close()
{
    const Ref<Object> host = Host();
    host->Parent()->SetActive(false);
    PopupEvents::Instance().OnEventVisibleMainUI(true);
    Destroy(host);
}
}
