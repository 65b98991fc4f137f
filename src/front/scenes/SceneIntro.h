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
// Everything between the start and the game: login, choice of a server, characters. One source file for each feature.
class SceneIntro final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/Intro";

    void Created() override;

    // ---- what all features use (SceneIntro.cpp)
    Routine FadeOut(ClickAction atEnd); // about a second each
    Routine FadeIn();
    Routine PlayBGM(std::string address);
    void GoBackToLogin();
    void OpenPage(std::string_view name); // "register", "terms" or "privacy"
    // Ends the running step: the message, and who was last here below it. Without a button it stays until we close it.
    void ShowPopupMessage(const std::string& message, bool disconnect, bool closeButton);

    // ---- login and consent (SceneIntroLogin.cpp)
    void SendLogin();
    void CloseAutoLogin(bool disconnect); // or the login goes on

    // ---- region, server and channel (SceneIntroServers.cpp)
    void LoadFarmData();          // sets _regions and _isEndDataLoading, which the scene waits for
    void OpenPopupSelectServer(); // not while _isProcess
    void RefreshSelectedServerText();
    // The channels of the server that the login screen has restored; it can be joined if serverSelected.
    void OnChannelCommandFinished2(const std::vector<std::shared_ptr<GameServerChannel>>& channels, bool serverSelected);

    // ---- characters, and into the game with one (SceneIntroCharacters.cpp)
    void OnCharacterSelect();
    void OnMoveFailure(); // the game can't be reached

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
    static constexpr auto LastLoginUsername = "LastLoginUsername", LastLoginPassword = "LastLoginPassword"; // a preference, a credential
    static constexpr auto LoginMusic = "bgm/login_window.mp3";
    static constexpr float ShotTime = 2; // seconds from one view to the next

    void Subscribe();
    void WireButtons();
    std::array<std::pair<Ref<Button>, std::string API::RemoteSwitches::*>, 3> WebLinks() const;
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
    void ShowLoginForm(bool shown); // else the way in with one tap
    void OnUserClick();
    void OnDisconnect(bool isRemote, bool isForced);
    void OnConnectFailureGame();
    void OnBackClick();
    Routine BackToLogin();
    Routine StartTapped();
    Routine LeaveCharacters(void (SceneIntro::*where)());
    void ReturnToLogin();

    void CheckLogin();
    void StopAskingChannels(); // his login goes on, or he chooses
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

    bool _isEndDataLoading = false;               // the regions are known
    bool _isProcess = false;                      // a step of the login or a change of the screen is running
    bool _asksChannels = false, _isEager = false; // who logs in before the channels are known gets in with them
    bool _isFading = false, _isLoginScreen = false, _isAutoLogin = false;
    RoutineHandle _iEnumerator;      // the change of the screen; a new one stops it
    RoutineHandle _iEnumeratorPhase; // waits for the servers' next word, or until a full one is asked again
    std::vector<std::shared_ptr<GameRegion>> _regions;
    Asset<Sound> _loginOkAudio, _loginFailAudio;

    Ref<ShotBlender> _shots;
    Ref<Object> _vcLogin, _vcAfterLogin, _vcCharacterCreate;

    Ref<Object> _trLogin, _loginForm, _noteLocalServer, _languages, _panelTapToStart, _panelLoginStatus, _panelAutoLogin;
    Ref<Object> _trCharacterSelect, _trCharacterCreate, _trCharacterName, _trEmpireSelect, _popups, _resourcesLoad;
    Ref<InputField> _inputLoginUsername, _inputLoginPassword;
    Ref<Label> _textUSername, _textLoginStatus, _textServerName;
    Ref<Button> _buttonLoginSubmit, _buttonTapToStart, _buttonUser, _buttonAutoLoginCancel, _buttonCurrentServer, _buttonSettings;
    Ref<Button> _buttonRegister, _buttonTerms, _buttonPrivacy, _buttonWebSite, _buttonDiscord, _buttonTelegram;
    Ref<Group> _trFade;
    Ref<PanelModal> _panelModal;
    Ref<PopupWebView> _popupWebView;
    Ref<ServerSelectPanel> _serverSelect;
    Ref<SoundSource> _backgroundSource;

    Routine LoadFarmDataAgain(bool hasAnswered);
    void RestoreServer();
    bool FindSavedServer();  // true: it can be joined
    void ShowChosenServer(); // in the line on the login screen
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
    void AwaitAnswer(); // to a choice: without one he is back at the login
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

    // ---- the empire, and new characters (SceneIntroCreate.cpp)
    void ShowEmpireSelectPanel();
    void HideEmpireSelectPanel();
    void SelectEmpire();
    void CloseEmpireSelectPanel();
    void OnCharacterCreateClick();
    void CreateCharacter(); // in the first empty slot
    Routine ShowCharacterCreatePanel();
    Routine OnBackToCharacterSelect(std::optional<size_t> made = {}); // the slot of a new one, who is chosen then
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
