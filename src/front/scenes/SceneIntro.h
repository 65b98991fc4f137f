#pragma once
#include "drawing/CameraShots.h"
#include "model/Phases.h"
#include "scenes/CharacterCreatePanel.h"
#include "scenes/CharacterSelectPanel.h"
#include "scenes/EmpireSelectPanel.h"
#include "scenes/PopupWebView.h"
#include "scenes/ServerSelectPanel.h"
#include "sound/SoundSource.h"
#include "ui/InputField.h"
#include "ui/PanelModal.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
// The screens before the game: login, server selection, characters. Each feature has its own source file.
class SceneIntro final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/Intro";

    void Created() override;

    // ---- shared by all features (SceneIntro.cpp)
    Routine FadeOut(ClickAction atEnd); // each takes about a second
    Routine FadeIn();
    Routine PlayBGM(std::string address);
    void GoBackToLogin();
    void OpenPage(std::string_view name); // "register", "terms" or "privacy"
    // Ends the running login step and shows a message. Without a button, only code can close the message.
    void ShowPopupMessage(const std::string& message, bool disconnect, bool closeButton);

    // ---- login and consent (SceneIntroLogin.cpp)
    void SendLogin();
    void CloseAutoLogin(bool disconnect); // without `disconnect`, the login continues

    // ---- region, server and channel (SceneIntroServers.cpp)
    void LoadFarmData();          // the scene waits until this has set _regions and _isEndDataLoading
    void OpenPopupSelectServer(); // does nothing while _isProcess
    void RefreshSelectedServerText();
    // Receives the channels of the restored server. `serverSelected`: the server can be joined.
    void OnChannelCommandFinished2(const std::vector<std::shared_ptr<GameServerChannel>>& channels,
                                   bool serverSelected);

    // ---- character selection and entering the game (SceneIntroCharacters.cpp)
    void OnCharacterSelect();
    void OnMoveFailure(); // the game server can't be reached

    void Widgets(auto&& bind)
    {
        bind("Login", _trLogin);
        bind("Login/LoginPanel/Content", _loginForm);
        bind("Login/LoginPanel/Content/Username", _inputLoginUsername);
        bind("Login/LoginPanel/Content/Password", _inputLoginPassword);
        bind("Login/LoginPanel/Content/ButtonSubmit", _buttonLoginSubmit);
        bind("Login/LoginPanel/Content/ButtonRegister", _buttonRegister);
        bind("Login/LocalServer", _noteLocalServer);
        bind("Login/LanguageSelect/List", _languages);
        bind("Login/LoginPanel/PanelTapToStart", _panelTapToStart);
        bind("Login/LoginPanel/PanelTapToStart/Username", _textUSername);
        bind("Login/LoginPanel/PanelTapToStart/Button", _buttonTapToStart);
        bind("Login/LoginPanel/ButtonUser", _buttonUser);
        bind("Login/LoginPanel/Working/PanelLoginStatus", _panelLoginStatus);
        bind("Login/LoginPanel/Working/PanelLoginStatus/Text", _textLoginStatus);
        bind("Login/LoginPanel/Working/PanelAutoLogin", _panelAutoLogin);
        bind("Login/LoginPanel/Working/PanelAutoLogin/ButtonCancel", _buttonAutoLoginCancel);
        bind("Login/LoginPanel/CurrentServer/TextServerName", _textServerName);
        bind("Login/LoginPanel/CurrentServer/Button", _buttonCurrentServer);
        bind("Login/LoginPanel/Links/ButtonTerms", _buttonTerms);
        bind("Login/LoginPanel/Links/ButtonPrivacy", _buttonPrivacy);
        bind("Login/ButtonSettings", _buttonSettings);
        bind("Login/Web/ButtonWebSite", _buttonWebSite);
        bind("Login/Web/ButtonDiscord", _buttonDiscord);
        bind("Login/Web/ButtonTelegram", _buttonTelegram);
        bind("CharacterSelect", _trCharacterSelect);
        bind("CharacterSelect", _characterSelect);
        bind("CharacterStage", _characterStage);
        bind("CharacterCreate", _trCharacterCreate);
        bind("CharacterCreate", _characterCreate);
        bind("CharacterName", _trCharacterName);
        bind("CharacterName/CharNameModal/Background/InputName", _inputName);
        bind("CharacterName/CharNameModal/Buttons/Button1", _buttonNameCancel);
        bind("CharacterName/CharNameModal/Buttons/Button2", _buttonNameOk);
        bind("EmpireSelect", _trEmpireSelect);
        bind("EmpireSelect", _empireSelect);
        bind("Popup", _popups);
        bind("Popup/ServerSelectPanel", _serverSelect);
        bind("WebView", _popupWebView);
        bind("Fade", _trFade);
        bind("ResourcesLoad", _resourcesLoad);
        bind("Modal", _panelModal);
        bind("Sounds", _backgroundSource);
    }

private:
    // Keys in Preferences and in Credentials.
    static constexpr auto LastLoginUsername = "LastLoginUsername", LastLoginPassword = "LastLoginPassword";
    static constexpr auto LoginMusic = "bgm/login_window.mp3";
    static constexpr float ShotTime = 2; // seconds that the camera takes from one shot to the next

    void Subscribe();
    void WireButtons();
    std::array<std::pair<Ref<Button>, std::string API::RemoteSettings::*>, 3> WebLinks() const;
    void RequestAnnouncement();
    Routine ShowAnnouncement(std::string message);
    bool IsAllInMaintenance() const;
    Routine LoadSounds();
    Routine StartDataLoadingSlider();
    void BlendShots(float seconds);
    void ForgetLogin();
    void ShowLogin();
    void FillLastLogin();
    void ShowLastUser();
    void ShowLoginForm(bool shown); // false: shows the "tap to start" panel instead
    void OnUserClick();
    void OnDisconnect(bool isRemote, bool isForced);
    void OnConnectFailureGame();
    void OnBackClick();
    Routine BackToLogin();
    Routine StartTapped();
    Routine LeaveCharacters(void (SceneIntro::*where)());
    void ReturnToLogin();

    void CheckLogin();
    void StopAskingChannels(); // as the login continues, or the player selects a server
    void AskConsent(size_t page);
    void Connect();
    void AwaitNextStep();
    Routine LoginPhaseChecker();
    void ShowStatus(std::string_view key);
    bool IsLoggingIn() const;
    void CloseConnections();
    void OnAccountPhaseChanged(uint8_t phase);
    void OnLoginSuccess();
    void OnHandShake();
    void OnLoginStart();
    void GoOn(std::string_view key);
    void OnAccountExit();
    void OnConnectFailure();
    void OnLoginFailure(const std::string& key, bool isBlocked, const std::string& reason, uint32_t endTime);
    void ForgetPassword();
    void KeepTrying();
    Routine TryAgain();
    void StartAutoLogin();

    bool _isEndDataLoading = false;               // the regions are loaded
    bool _isProcess = false;                      // a step of the login or a change of the screen is running
    bool _asksChannels = false, _isEager = false; // waiting for the channels; the player has pressed "login" meanwhile
    bool _isFading = false, _isLoginScreen = false, _isAutoLogin = false;
    RoutineHandle _iEnumerator; // the running screen change; a new one stops it
    // Timeout for the server's next message, or the pause before retrying a full server.
    RoutineHandle _iEnumeratorPhase;
    std::vector<std::shared_ptr<GameRegion>> _regions;
    Asset<Sound> _loginOkAudio, _loginFailAudio;

    Ref<ShotBlender> _shots;
    Ref<Object> _vcLogin, _vcAfterLogin, _vcCharacterCreate;

    Ref<Object> _trLogin, _loginForm, _noteLocalServer, _languages, _panelTapToStart, _panelLoginStatus,
        _panelAutoLogin;
    Ref<Object> _trCharacterSelect, _trCharacterCreate, _trCharacterName, _trEmpireSelect, _popups, _resourcesLoad;
    Ref<InputField> _inputLoginUsername, _inputLoginPassword;
    Ref<Label> _textUSername, _textLoginStatus, _textServerName;
    Ref<Button> _buttonLoginSubmit, _buttonTapToStart, _buttonUser, _buttonAutoLoginCancel, _buttonCurrentServer,
        _buttonSettings;
    Ref<Button> _buttonRegister, _buttonTerms, _buttonPrivacy, _buttonWebSite, _buttonDiscord, _buttonTelegram;
    Ref<Group> _trFade;
    Ref<PanelModal> _panelModal;
    Ref<PopupWebView> _popupWebView;
    Ref<ServerSelectPanel> _serverSelect;
    Ref<SoundSource> _backgroundSource;

    Routine LoadFarmDataAgain(bool hasAnswered);
    void RestoreServer();
    bool FindSavedServer();  // true: the server can be joined
    void ShowChosenServer(); // on the login screen
    void OnLanguageChange();

    // ---- characters
    void WireCharacters();
    Routine ShowCharacters();
    Routine PreLoad();
    void RefreshEmpire();
    void OnEmpireChanged(EnumEmpire empire);
    void OnPlayClick();
    Routine PlayGame();
    void AwaitNextServer(float seconds);
    void AwaitAnswer(); // of the server; after a timeout the player is back at the login
    Routine EndWaiting();
    Routine EndMove(float seconds);
    void OnPhaseChanged(EnumPhaseNetwork);
    void OnCutWhileMoving();
    void OnLoading();
    Routine SendCharacterSelectPacket();
    void ShowAnswer(std::string_view key);
    void OnCharacterDeleteClick();
    void OnCharacterDeleteConfirm();
    void OnCharacterDeleteSuccess(uint8_t index, uint32_t vid);
    void OnCharacterDeleteFailure();

    // ---- empire selection and character creation (SceneIntroCreate.cpp)
    void ShowEmpireSelectPanel();
    void HideEmpireSelectPanel();
    void SelectEmpire();
    void CloseEmpireSelectPanel();
    void OnCharacterCreateClick();
    void CreateCharacter(); // in the first empty slot
    Routine ShowCharacterCreatePanel();
    // made: slot of a new character, which is then selected.
    Routine OnBackToCharacterSelect(std::optional<size_t> made = {});
    void LeaveCreation();
    void OnCreateCharacter();
    void OnNameGiven();
    void CreateNewCharacter();
    void OnCharacterCreateSuccess();
    Routine OnCharacterCreateSuccessRoutine();
    void OnCharacterCreateFailure(int32_t errorCode);

    EnumEmpire _selectedEmpire = EMPIRE_NONE;
    Ref<CharacterStage> _characterStage;
    Ref<CharacterSelectPanel> _characterSelect;
    Ref<CharacterCreatePanel> _characterCreate;
    Ref<EmpireSelectPanel> _empireSelect;
    Ref<InputField> _inputName;
    Ref<Button> _buttonNameCancel, _buttonNameOk;
};
}
