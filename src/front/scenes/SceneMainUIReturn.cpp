#include "assets/Scenes.h"
#include "core/AssetManager.h"
#include "effects/EffectManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "model/GameSafeBox.h"
#include "model/events/PopupEvents.h"
#include "scenes/SceneMainUI.h"
#include "session/GameNetworkStream.h"
#include "ui/PopupDialogs.h"
#include "ui/slots/MouseController.h"
#include "world/MapManager.h"

namespace GameMain
{
using enum MainCanvas;

// Ends the game if no new phase begins within a minute: a silent server would leave the player at the loading picture.
// Counts single seconds, so that time spent in standby doesn't count.
Routine SceneMainUI::WatchMove()
{
    for (int second = 0; second < 60; ++second)
        co_await RealSeconds{1};
    OnEventDisconnect(true);
}

void SceneMainUI::OnEventDisconnect(bool isRemote)
{
    if (isRemote) EndGame(_isLeaving ? "" : "DISCONNECTED_MESSAGE");
}

// Logs out. The server may count down first, or refuse. If the connection is dead, the game ends without an answer.
Routine SceneMainUI::Leave()
{
    constexpr float Silence = 5, Countdown = 10, Pause = 3; // seconds; Pause: without interactions
    const GameNetworkStream& session = GameNetworkStream::Instance();
    _isLeaving = true;
    GameRequests::SendCommand("/closeofflineshop");
    GameRequests::SendCommand("/logout");
    GamePlayer::Instance().SetNextInteractionTime(Pause);
    const double lastPacket = session.LastPacketTime();
    co_await Seconds{Silence};
    if (session.LastPacketTime() == lastPacket) co_return EndGame("");
    co_await Seconds{Countdown};
    _isLeaving = false;
}

void SceneMainUI::EndGame(std::string_view reason)
{
    if (disconnected || _isReturning) return;
    disconnected = true;
    Stop(_enumeratorMove);
    Stop(_enumeratorSoul);
    ForgetAccount();
    PopupEvents::Instance().OnEventCloseAllPopup();
    GameNetworkStream::Instance().Disconnect();
    _windows->ShowCanvases(
        {MainCanvas::Canvas, Canvas1, CanvasHud, CanvasTouch, CanvasDeath, CanvasObserver, CanvasBuildGuilding}, false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1}, false);
    _windows->ShowCanvases({Canvas3}, true); // may be hidden
    _windows->EnableCanvases({Canvas3}, true);
    _windows->EnableInput({Canvas3}, true);
    OnEventLoadingHide();
    if (reason.empty()) return GoBack(); // the player has logged out
    // Uses its own dialog, as a late answer may still open the common one.
    _popupLost->Get<UI::Dialogs::PopupDialogInfo>()->ShowDialog(
        TR::LocalizeInterface("ERROR"), TR::LocalizeInterface(reason), TR::LocalizeInterface("OK"),
        [this] { GoBack(); }, "", nullptr);
}

void SceneMainUI::GoBack()
{
    if (std::exchange(_isReturning, true)) return;
    Stop(_enumeratorMove);
    Stop(_enumeratorSoul);
    Start(*this, Disconnected());
}

void SceneMainUI::ForgetAccount()
{
    if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
    GameQuest::Instance().Clear();
    GameChat::Instance().Clear();
    GameGuild::Instance().Clear();
    GameMessenger::Instance().Clear();
    GameOfflineShop::Instance().Clear();
    GameSafeBox::Instance().SetMoney(0);
    GamePlayer::Instance().ClearPlayerStatus();
    GamePlayer::Instance().ExitParty();
    GamePlayer::Instance().ForgetEntities();
}

Routine SceneMainUI::Disconnected()
{
    ForgetAccount();
    CharacterManager::Instance().DestroyAll();
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    if (EffectManager::Instantiated()) EffectManager::Instance().Destroy();
    GameNetworkStream::Instance().ClearNetworkActorManager();
    AssetManager::ReleaseAll();
    Assets::UnloadUnused();
    if (MapManager& maps = MapManager::Instance();
        !maps.IsMapReady()) // a map that is still loading would appear in the next scene
    {
        maps.Destroy();
        maps.Create();
    }
    co_await Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single);
    _isReturning = false; // only reached if the scene couldn't be loaded
}
}
