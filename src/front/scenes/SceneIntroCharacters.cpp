#include "app/MainApplication.h"
#include "assets/Scenes.h"
#include "locale/TR.h"
#include "model/GameEventUIToUI.h"
#include "scenes/SceneIntro.h"
#include "session/GameNetworkStream.h"
#include "webapi/WebSettings.h"

// Character selection, deletion, and entering the game.
namespace GameMain
{
namespace
{
// In seconds.
constexpr float FarewellTime = 3;            // for the motions of the selected and the other characters
constexpr float MoveTimeout = 60;            // between two messages of the game server
constexpr float DisconnectedMoveTimeout = 3; // for a new connection, after the last one was closed

// Runs on the application, as the load destroys the intro scene.
Routine LoadMainScene(Ref<SceneIntro> intro)
{
    static constexpr auto Address = "GamePlay/Scenes/MainUI.scene";
    const bool exists = Assets::Exists(Address);
    const Ref<Scene> scene = exists ? co_await Scenes::Load(Address, SceneMode::Single) : Ref<Scene>();
    if (scene) co_return;
    Log::Error("Main scene loading progress: {0}", exists ? "it can't be read" : "there is none");
    GameEventUIToUI::Instance().ActionMainSceneLoaded = {};
    if (intro) intro->OnMoveFailure();
}

// Returns whether the text has the form of the code that the operators demand for a deletion.
bool IsDeleteCode(std::string_view code)
{
    constexpr size_t Length = 7;
    return code.size() == Length && std::ranges::all_of(code, [](char c) { return c >= '0' && c <= '9'; });
}
}

void SceneIntro::OnCharacterSelect()
{
    _isProcess = false;
    Stop(_iEnumeratorPhase);
    _panelModal->CloseCommonModal();
    Restart(_iEnumerator, *this, ShowCharacters());
    Start(*this, PlayBGM("bgm/characterselect.mp3"));
}

Routine SceneIntro::ShowCharacters()
{
    SetCameraBlendTime(CameraBlendTime);
    if (_vcLogin) _vcLogin->SetActive(false);
    _trLogin->SetActive(false);
    _languages->SetActive(false);
    _isLoginScreen = false;
    co_await FadeOut([this] {
        SetCameraBlendTime(0);
        if (_vcAfterLogin) _vcAfterLogin->SetActive(false);
        _characterStage->Host()->SetActive(true);
        _popupWebView->Host()->SetActive(false); // may still be open from the login
    });
    _trCharacterSelect->SetActive(true);
    CloseAutoLogin(/*disconnect=*/false);
    co_await PreLoad();
    if (CharacterSelectPanel::IsAllSlotEmpty()) ShowEmpireSelectPanel();
    co_await FadeIn();
}

Routine SceneIntro::PreLoad()
{
    _isProcess = false;
    _characterSelect->RefreshEmpire();
    co_await _characterSelect->RefreshCharacters();
}

void SceneIntro::OnEmpireChanged(EnumEmpire empire)
{
    _selectedEmpire = empire;
    if (_isLoginScreen || GameNetworkStream::Instance().DirectEnterMode_IsSet())
        return; // the login, or the move to a game server, still needs its timeout
    Stop(_iEnumeratorPhase);
    _isProcess = false; // the server has replied
    _characterSelect->RefreshEmpire();
}

// ---- into the game

void SceneIntro::OnPlayClick()
{
    _panelModal->CloseCommonModal();
    if (_selectedEmpire == EMPIRE_NONE) return ShowEmpireSelectPanel();
    const size_t slot = _characterSelect->Selected();
    GameNetworkStream::Instance().SetCharacterSlot(uint8_t(slot));
    if (!CharacterSelectPanel::GetCharacterSlotId(slot))
        return Restart(_iEnumerator, *this, ShowCharacterCreatePanel());
    MainApplication::PlayMusic({});
    _characterSelect->PlaySelected();
    _trCharacterSelect->SetActive(false);
    Restart(_iEnumerator, *this, PlayGame());
}

Routine SceneIntro::PlayGame()
{
    _isProcess = true;
    co_await Seconds{FarewellTime};
    RestartMoveTimeout(MoveTimeout); // must come first: the connection may fail inside the call
    GameNetworkStream::Instance().ConnectGameServer(GameNetworkStream::Instance().GetCharacterSlot());
}

void SceneIntro::RestartMoveTimeout(float seconds) { Restart(_iEnumeratorPhase, *this, FailMoveAfter(seconds)); }

Routine SceneIntro::FailMoveAfter(float seconds)
{
    co_await Seconds{seconds};
    if (GameNetworkStream::Instance().DirectEnterMode_IsSet()) OnMoveFailure();
}

void SceneIntro::StartReplyTimeout() { Restart(_iEnumeratorPhase, *this, FailWithoutReply()); }

Routine SceneIntro::FailWithoutReply()
{
    co_await Seconds{MoveTimeout};
    OnMoveFailure();
}

void SceneIntro::OnPhaseChanged(EnumPhaseNetwork)
{
    if (GameNetworkStream::Instance().DirectEnterMode_IsSet() && _iEnumeratorPhase) RestartMoveTimeout(MoveTimeout);
}

void SceneIntro::OnConnectionLostDuringMove() { RestartMoveTimeout(DisconnectedMoveTimeout); }

void SceneIntro::OnMoveFailure()
{
    ShowPopupMessage(TR::LocalizeGame("LOGIN_CONNECT_FAILURE"), /*disconnect=*/true, /*closeButton=*/true);
    GoBackToLogin();
}

void SceneIntro::OnLoading() { Restart(_iEnumerator, *this, SendCharacterSelectPacket()); }

Routine SceneIntro::SendCharacterSelectPacket()
{
    co_await FadeOut({});
    _isProcess = true;
    Assets::UnloadUnused();
    co_await NextFrame{};
    GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
        GameNetworkStream& session = GameNetworkStream::Instance();
        session.SendSelectCharacterPacket(session.GetCharacterSlot());
    };
    Start(MainApplication::Instance(), LoadMainScene(*this));
}

// ---- deletion

void SceneIntro::ShowMessage(std::string_view key)
{
    _panelModal->Choice(TR::LocalizeGame(key), TR::LocalizeInterface("OK"));
}

void SceneIntro::OnCharacterDeleteClick()
{
    if (_isProcess) return; // another finger has pressed "play"
    if (!CharacterSelectPanel::GetCharacterSlotId(_characterSelect->Selected()))
        return ShowMessage("SELECT_EMPTY_SLOT");
    // The first text is "Delete character". Despite its key, the player enters no code.
    const std::string question = TR::LocalizeGame("INPUT_PRIVATE_CODE_DIALOG_TITLE") + "\n" +
                                 TR::LocalizeGame("SELECT_DO_YOU_DELETE_REALLY") + "\n";
    _panelModal->Choice(
        question, [this] { OnCharacterDeleteConfirm(); }, TR::LocalizeInterface("OK"),
        [this] { _panelModal->CloseCommonModal(); }, TR::LocalizeInterface("CANCEL"), /*autoClose=*/false);
}

void SceneIntro::OnCharacterDeleteConfirm()
{
    _panelModal->CloseCommonModal();
    const std::string& code = API::WebSettings::Current().CharacterDeleteCode;
    const bool isSent = IsDeleteCode(code) && GameNetworkStream::Instance().SendDestroyCharacterPacket(
                                                  uint8_t(_characterSelect->Selected()), code);
    ShowMessage(isSent ? "SELECT_DELEING" : "SELECT_CAN_NOT_DELETE");
}

// `vid` is the PID: on the stage, characters have it as their VID, too.
void SceneIntro::OnCharacterDeleteSuccess(uint8_t index, uint32_t vid)
{
    ShowMessage("SELECT_DELETED");
    _characterSelect->DestroyCharacter(index, vid);
}

void SceneIntro::OnCharacterDeleteFailure() { ShowMessage("SELECT_CAN_NOT_DELETE"); }
}
