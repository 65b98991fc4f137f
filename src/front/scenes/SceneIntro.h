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
    Routine FadeOut(ClickAction atEnd); // to black, in a second
    Routine FadeIn();                   // from black, in a second
    Routine PlayBGM(std::string address);
    void GoBackToLogin();
    void OpenPage(std::string_view name); // "register", "terms" or "privacy"
    // Ends the running login step and shows a message. Without `closeButton`, the player can't close the message.
    void ShowPopupMessage(const std::string& message, bool disconnect, bool closeButton);

    // ---- login and consent (SceneIntroLogin.cpp)
    void SendLogin();
    void CloseAutoLogin(bool disconnect); // without `disconnect`, the login continues

    // ---- region, server and channel (SceneIntroServers.cpp)
    void LoadFarmData();          // loads the regions with their servers; the scene waits until they have arrived
    void OpenPopupSelectServer(); // does nothing while _isProcess
    void RefreshSelectedServerText();
    // Receives the channels of the server that the player used last. `serverSelected`: the server can be joined.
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
    static constexpr float CameraBlendTime = 2; // seconds that the camera takes to its next position

    // ---- start, login screen, and the way back to it (SceneIntro.cpp)
    void Subscribe();
    void InitializeLoginButtons();
    std::array<std::pair<Ref<Button>, std::string API::RemoteSettings::*>, 3> WebLinks() const; // buttons, addresses
    void RequestAnnouncement();
    Routine ShowAnnouncement(std::string message);
    bool IsAllInMaintenance() const;
    Routine LoadSounds();
    Routine StartDataLoadingSlider();       // loads the regions and the scenery, then shows the login screen
    void SetCameraBlendTime(float seconds); // 0 = the camera jumps to its next position
    void ClearSessionLogin();
    void ShowLogin();
    void FillLastLogin();           // fills in the saved name and password
    void ShowLastUser();            // shows the "tap to start" panel if name and password are saved, otherwise the form
    void ShowLoginForm(bool shown); // false: shows the "tap to start" panel instead
    void OnUserClick();
    void OnDisconnect(bool isRemote, bool isForced);
    void OnConnectFailureGame();
    void OnBackClick();
    Routine BackToLogin();
    Routine OnTapToStart();
    Routine LeaveCharacterSelection(void (SceneIntro::*action)());
    void ReturnToLogin();

    // ---- login attempts (SceneIntroLogin.cpp)
    void CheckLogin(); // shows the login screen for the first time
    void EndWaitingForChannels();
    void RequestConsent(size_t page); // to the terms, then connects
    void Connect();
    void RestartLoginTimeout();
    Routine LoginPhaseChecker();           // the timeout: ends the login if the next message doesn't arrive
    void ShowStatus(std::string_view key); // instead of the login form; key: of the text
    bool IsLoggingIn() const;
    void CloseConnections();
    void OnAccountPhaseChanged(uint8_t phase);
    void OnLoginSuccess();
    void OnHandShake();
    void OnLoginStart();
    void ContinueLogin(std::string_view statusKey);
    void OnAccountExit();
    void OnConnectFailure();
    void OnLoginFailure(const std::string& key, bool isBlocked, const std::string& reason, uint32_t endTime);
    void ClearSavedPassword();
    void RetryWhileServerIsFull();
    Routine RetryAfterPause();
    void StartAutoLogin(); // shows that the login is repeated until a full server has room

    // ---- state
    bool _isEndDataLoading = false;     // the regions are loaded
    bool _isProcess = false;            // busy: a step of the login or a change of the screen is running
    bool _isWaitingForChannels = false; // of the server that the player used last
    bool _wantsLogin = false;           // the player has pressed "login" while waiting for the channels
    bool _isFading = false;             // from the beginning of FadeOut() to the end of FadeIn()
    bool _isLoginScreen = false;
    bool _isAutoLogin = false;  // the login is repeated until a full server has room
    RoutineHandle _iEnumerator; // the running screen change; a new one stops it
    // Timeout for the server's next message, or the pause before retrying a full server.
    RoutineHandle _iEnumeratorPhase;
    std::vector<std::shared_ptr<GameRegion>> _regions;
    Asset<Sound> _loginOkAudio, _loginFailAudio;

    Ref<ShotBlender> _cameraBlender;
    Ref<Object> _vcLogin, _vcAfterLogin, _vcCharacterCreate; // camera positions; the one activated last is used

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

    // ---- region, server and channel (SceneIntroServers.cpp)
    Routine RetryLoadFarmData(bool hasReply);
    void RestoreServer();
    bool SelectSavedServer();  // returns whether the server can be joined
    void ShowSelectedServer(); // on the login screen
    void OnLanguageChange();

    // ---- character selection and entering the game (SceneIntroCharacters.cpp)
    void InitializeCharacterScreens();
    Routine ShowCharacters();
    Routine PreLoad(); // creates the characters for the stage
    void OnEmpireChanged(EnumEmpire empire);
    void OnPlayClick();
    Routine PlayGame();
    // Without the server's next message in time, the player is back at the login.
    void RestartMoveTimeout(float seconds); // while the client moves to the game server
    Routine FailMoveAfter(float seconds);
    void StartReplyTimeout(); // for other requests
    Routine FailWithoutReply();
    void OnPhaseChanged(EnumPhaseNetwork);
    void OnConnectionLostDuringMove();
    void OnLoading();
    Routine SendCharacterSelectPacket(); // loads the main scene, which then sends the packet
    void ShowMessage(std::string_view key);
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
    void CreateCharacter(); // opens the creation of a character in the first empty slot
    Routine ShowCharacterCreatePanel();
    Routine OnBackToCharacterSelect(std::optional<size_t> newCharacterSlot = {}); // none: selects the first character
    void CloseCharacterCreation();
    void OnCreateCharacter(); // asks for the name
    void OnNameConfirmed();
    void CreateNewCharacter(); // checks the name and sends the request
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
