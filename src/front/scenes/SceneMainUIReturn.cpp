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
Routine SceneMainUI::EndGameAfterTimeout()
{
    constexpr int Timeout = 60;
    for (int second = 0; second < Timeout; ++second)
        co_await RealSeconds{1};
    OnEventDisconnect(true);
}

void SceneMainUI::OnEventDisconnect(bool isRemote)
{
    if (isRemote) EndGame(_isLoggingOut ? "" : "DISCONNECTED_MESSAGE");
}

// Asks the server to log the player out, which may count down first, or refuse. If nothing at all arrives any more, the
// connection is dead, and the game ends at once.
Routine SceneMainUI::LogOut()
{
    // In seconds.
    constexpr float ReplyTimeout = 5, Countdown = 10;
    constexpr float InteractionPause = 3; // the player can't use anything meanwhile
    const GameNetworkStream& session = GameNetworkStream::Instance();
    _isLoggingOut = true;
    GameRequests::SendCommand("/closeofflineshop"); // closes its window; the player's own shop goes on selling
    GameRequests::SendCommand("/logout");
    GamePlayer::Instance().SetNextInteractionTime(InteractionPause);
    const double lastPacket = session.LastPacketTime();
    co_await Seconds{ReplyTimeout};
    if (session.LastPacketTime() == lastPacket) co_return EndGame("");
    co_await Seconds{Countdown};
    _isLoggingOut = false; // the server has refused
}

void SceneMainUI::EndGame(std::string_view reason)
{
    if (disconnected || _isReturning) return;
    disconnected = true;
    Stop(_phaseTimeout);
    Stop(_soulAppearance);
    ClearAccountData();
    PopupEvents::Instance().OnEventCloseAllPopup();
    GameNetworkStream::Instance().Disconnect();
    _windows->ShowCanvases(
        {MainCanvas::Canvas, Canvas1, CanvasHud, CanvasTouch, CanvasDeath, CanvasObserver, CanvasBuildGuilding}, false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1}, false);
    _windows->ShowCanvases({Canvas3}, true); // may be hidden
    _windows->EnableCanvases({Canvas3}, true);
    _windows->EnableInput({Canvas3}, true);
    OnEventLoadingHide();
    if (reason.empty()) return ReturnToLogin(); // the player has logged out
    // Uses its own dialog, as a late reply may still open the common one.
    _popupConnectionLost->Get<UI::Dialogs::PopupDialogInfo>()->ShowDialog(
        TR::LocalizeInterface("ERROR"), TR::LocalizeInterface(reason), TR::LocalizeInterface("OK"),
        [this] { ReturnToLogin(); }, "", nullptr);
}

void SceneMainUI::ReturnToLogin()
{
    if (std::exchange(_isReturning, true)) return;
    Stop(_phaseTimeout);
    Stop(_soulAppearance);
    Start(*this, Disconnected()); // clears the game and loads the login
}

void SceneMainUI::ClearAccountData()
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
    ClearAccountData(); // again, as EndGame() doesn't run if the next server can't be reached
    CharacterManager::Instance().DestroyAll();
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    if (EffectManager::Instantiated()) EffectManager::Instance().Destroy();
    GameNetworkStream::Instance().ClearNetworkActorManager();
    AssetManager::ReleaseAll();
    Assets::UnloadUnused();
    MapManager& maps = MapManager::Instance();
    if (!maps.IsMapReady()) // a map that is still loading would appear in the next scene
    {
        maps.Destroy();
        maps.Create();
    }
    co_await Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single);
    _isReturning = false; // only reached if the scene couldn't be loaded
}
}
