#include "scenes/SceneIntro.h"
#include "app/MainApplication.h"
#include "assets/Scenes.h"
#include "locale/TR.h"
#include "log/Analytics.h"
#include "machine/Credentials.h"
#include "machine/Preferences.h"
#include "model/MainMenu.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/ProgramEvents.h"
#include "screens/settings/SettingsMenu.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"
#include "web/Browser.h"
#include "webapi/ListCommands.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void SceneIntro::Created()
{
    ClearSessionLogin();
    Analytics::User("");
    Subscribe();
    InitializeLoginButtons();
    InitializeCharacterScreens();
    RequestAnnouncement();
    Start(*this, LoadSounds());

    for (const Ref<Object>& screen : {_trCharacterCreate, _trCharacterSelect, _trEmpireSelect})
        screen->SetActive(false);
    FillLastLogin();
    RefreshSelectedServerText();

    _resourcesLoad->SetActive(true);
    Start(*this, StartDataLoadingSlider()); // loads regions and scenery, then shows the login screen
}

void SceneIntro::Subscribe()
{
    const auto on = [this](auto& event, auto handler) {
        event.Add(*this, [this, handler](const auto&... payload) { (this->*handler)(payload...); });
    };
    on(LoginEvents::Instance().EventOnConnectFailure, &SceneIntro::OnConnectFailure);
    on(LoginEvents::Instance().EventOnLoginFailure, &SceneIntro::OnLoginFailure);
    on(LoginEvents::Instance().EventOnLoginSuccess, &SceneIntro::OnLoginSuccess);
    on(LoginEvents::Instance().EventOnCharacterSelect, &SceneIntro::OnCharacterSelect);
    on(LoginEvents::Instance().EventOnEmpireSelect, &SceneIntro::OnCharacterSelect); // an account without characters
    on(LoginEvents::Instance().EventOnLoading, &SceneIntro::OnLoading);
    on(LoginEvents::Instance().EventOnCreateSuccess, &SceneIntro::OnCharacterCreateSuccess);
    on(LoginEvents::Instance().EventOnCreateFailure, &SceneIntro::OnCharacterCreateFailure);
    on(LoginEvents::Instance().EventOnDeleteSuccess, &SceneIntro::OnCharacterDeleteSuccess);
    on(LoginEvents::Instance().EventOnDeleteFailure, &SceneIntro::OnCharacterDeleteFailure);
    on(LoginEvents::Instance().EventOnLoginStart, &SceneIntro::OnLoginStart);
    on(LoginEvents::Instance().EventOnHandShake, &SceneIntro::OnHandShake);
    on(ProgramEvents::Instance().EventLanguageChange, &SceneIntro::OnLanguageChange);
    on(ProgramEvents::Instance().EventOnExit, &SceneIntro::OnAccountExit);
    auto& connection = ConnectionEvents::Instance();
    on(connection.EventConnectFailure, &SceneIntro::OnConnectFailureGame);
    on(connection.EventEmpireChanged, &SceneIntro::OnEmpireChanged);
    on(connection.EventPhaseChanged, &SceneIntro::OnPhaseChanged);
    on(connection.EventDisconnect, &SceneIntro::OnDisconnect);
    on(connection.EventAccountPhaseChanged, &SceneIntro::OnAccountPhaseChanged);
}

void SceneIntro::InitializeLoginButtons()
{
    const auto onClick = [this](const Ref<Button>& button, ClickAction action) {
        SetClickActions(*button, *this, {std::move(action)});
    };
    onClick(_buttonRegister, [this] { OpenPage("register"); });
    onClick(_buttonTerms, [this] { OpenPage("terms"); });
    onClick(_buttonPrivacy, [this] { OpenPage("privacy"); });
    onClick(_buttonSettings, [this] {
        Ref<Object> settings = Host()->Find("PopupSettings");
        if (!settings) settings = OpenScreen<PopupSettings>(Host())->Host();
        settings->SetActive(true);
    });
    onClick(_buttonLoginSubmit, [this] { SendLogin(); });
    onClick(_buttonTapToStart, [this] { Start(*this, OnTapToStart()); });
    onClick(_buttonUser, [this] { OnUserClick(); });
    onClick(_buttonCurrentServer, [this] { OpenPopupSelectServer(); });
    _serverSelect->Closed.Add(*this, [this] {
        ShowSelectedServer();
        ShowLogin();
    });
    _inputLoginUsername->Submitted.Add(*this, [this](const std::string&) { _inputLoginPassword->Focus(); });
    _inputLoginPassword->Submitted.Add(*this, [this](const std::string&) { SendLogin(); });
    for (const auto& [button, link] : WebLinks())
        onClick(button, [link] { OpenBrowser(API::RemoteConfig::Instance().GetCurrentServer().*link); });
}

void SceneIntro::InitializeCharacterScreens()
{
    const auto onClick = [this](const Ref<Button>& button, void (SceneIntro::*action)()) {
        SetClickActions(*button, *this, {[this, action] { (this->*action)(); }});
    };
    onClick(_characterSelect->ButtonCreate, &SceneIntro::OnCharacterCreateClick);
    onClick(_characterSelect->ButtonDelete, &SceneIntro::OnCharacterDeleteClick);
    onClick(_characterCreate->ButtonCreate, &SceneIntro::OnCreateCharacter);
    onClick(_empireSelect->ButtonSelect, &SceneIntro::SelectEmpire);
    onClick(_empireSelect->ButtonClose, &SceneIntro::CloseEmpireSelectPanel);
    onClick(_buttonNameOk, &SceneIntro::OnNameConfirmed);
    SetClickActions(*_characterSelect->ButtonPlay, *this,
                    {[this] { Start(*this, LeaveCharacterSelection(&SceneIntro::OnPlayClick)); }});
    SetClickActions(*_characterSelect->ButtonBack, *this,
                    {[this] { Start(*this, LeaveCharacterSelection(&SceneIntro::OnBackClick)); }});
    SetClickActions(*_characterCreate->ButtonClose, *this,
                    {[this] { Restart(_iEnumerator, *this, OnBackToCharacterSelect()); }});
    // The input of the name stays open while a request is running.
    SetClickActions(*_buttonNameCancel, *this, {[this] { _trCharacterName->SetActive(_isProcess); }});
    _inputName->Submitted.Add(*this, [this](const std::string&) { OnNameConfirmed(); });
    _characterStage->Tapped.Add(*this, [this](size_t slot) {
        if (_trCharacterSelect->Active()) _characterSelect->SelectSlot(slot);
    });
    _characterSelect->Stage = _characterCreate->Stage = _characterStage;
    _characterCreate->InitializeCharacterCreateUI();
    _empireSelect->InitializeEmpireSelectUI();
}

std::array<std::pair<Ref<Button>, std::string API::RemoteSettings::*>, 3> SceneIntro::WebLinks() const
{
    return {{{_buttonWebSite, &API::RemoteSettings::LinkWeb},
             {_buttonDiscord, &API::RemoteSettings::LinkDiscord},
             {_buttonTelegram, &API::RemoteSettings::LinkTelegram}}};
}

void SceneIntro::OpenPage(std::string_view name)
{
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    if (name == "register")
        // The player registers on the page itself; the button only closes it.
        _popupWebView->OpenWebPopup("REGISTER", config.LinkRegister, "CANCEL");
    else if (name == "terms")
        _popupWebView->OpenWebPopup("TERMS_AND_CONDITIONS", config.LinkTerms, "OK");
    else if (name == "privacy")
        _popupWebView->OpenWebPopup("PRIVACY_POLICY", config.LinkPrivacy, "OK");
}

void SceneIntro::RequestAnnouncement()
{
    const auto command = std::make_shared<API::AnnouncementCommand>();
    command->Finished.Add(*this, [this](const auto& sender) {
        const auto& announcements = sender.Response.Announcements;
        if (sender.isAllOK() && !announcements.empty()) Start(*this, ShowAnnouncement(announcements.back().Message));
    });
    command->Run();
}

// Shows the operators' announcement. It can't be closed while all servers are in maintenance; the scene reloads when
// that ends.
Routine SceneIntro::ShowAnnouncement(std::string message)
{
    constexpr float CheckInterval = 15; // seconds
    co_await Until{[this] { return _isLoginScreen; }};
    if (_isProcess || IsLoggingIn() || _panelModal->Host()->Active()) co_return; // the player is busy already
    const bool canPlay = !IsAllInMaintenance();
    ShowPopupMessage(message, false, canPlay);
    if (canPlay) co_return;
    do
    {
        LoadFarmData();
        co_await Seconds{CheckInterval};
    } while (IsAllInMaintenance());
    co_await Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single);
}

bool SceneIntro::IsAllInMaintenance() const
{
    bool hasServer = false;
    for (const auto& region : _regions)
        for (const auto& group : region->ServerGroups)
            for (const auto& server : group->Servers)
            {
                if (!server->InMaintenance) return false;
                hasServer = true;
            }
    return hasServer;
}

Routine SceneIntro::LoadSounds()
{
    _loginFailAudio = co_await Assets::Load<Sound>("sound/ui/loginfail.wav");
    _loginOkAudio = co_await Assets::Load<Sound>("sound/ui/loginok.wav");
}

Routine SceneIntro::StartDataLoadingSlider()
{
    LoadFarmData();
    for (const char* name : {"IntroCharacter", "IntroLobby"})
        co_await Scenes::Load(fmt::format("GamePlay/Scenes/{}{}", name, SceneExtension), SceneMode::Additive);
    co_await Until{[this] { return _isEndDataLoading; }};
    if (const Ref<Camera> camera = Camera::Main()) _cameraBlender = camera->Host()->Get<ShotBlender>();
    SetCameraBlendTime(CameraBlendTime);
    const Ref<Object> cameras = Scene::Find("Cameras");
    if (cameras)
    {
        _vcLogin = cameras->Find("CameraLogin");
        _vcAfterLogin = cameras->Find("CameraAfterLogin");
    }
    _vcCharacterCreate = Scene::Find("CameraCharacterCreate");
    Restart(_iEnumerator, *this, FadeOut([this] { CheckLogin(); })); // shows the login screen
}

// ---- fades, music, messages

Routine SceneIntro::FadeOut(ClickAction atEnd)
{
    _isFading = true;
    _trFade->Host()->SetActive(true);
    _trFade->BlocksPointer = true;
    for (_trFade->Alpha = 0; _trFade->Alpha < 1; _trFade->Alpha = std::min(_trFade->Alpha + Clock::Delta(), 1.0f))
        co_await NextFrame{};
    if (atEnd) atEnd();
}

Routine SceneIntro::FadeIn()
{
    _trFade->Host()->SetActive(true);
    _trFade->BlocksPointer = false;
    for (_trFade->Alpha = 1; _trFade->Alpha > 0; _trFade->Alpha = std::max(_trFade->Alpha - Clock::Delta(), 0.0f))
        co_await NextFrame{};
    // By now the overlay is clear and lets touches through, so it makes no visible difference that the other screens
    // leave it active.
    if (_trCharacterSelect->Active()) _trFade->Host()->SetActive(false);
    _isFading = false;
}

void SceneIntro::SetCameraBlendTime(float seconds)
{
    if (_cameraBlender) _cameraBlender->Seconds = seconds;
}

Routine SceneIntro::PlayBGM(std::string address)
{
    MainApplication::PlayMusic({});
    const Asset<Sound> music = co_await Assets::Load<Sound>(address);
    MainApplication::PlayMusic(music);
}

void SceneIntro::ShowPopupMessage(const std::string& message, bool disconnect, bool closeButton)
{
    _isProcess = false;
    const auto focusEmptyPassword = [this] {
        if (_inputLoginPassword->Host()->ActiveInTree() && _inputLoginPassword->Value().empty())
            _inputLoginPassword->Focus();
    };
    // While a full server is asked again, no message interrupts that.
    if (!_isAutoLogin) _panelModal->Choice(message, focusEmptyPassword, TR::LocalizeInterface("OK"));
    if (disconnect) CloseConnections();
    if (!closeButton) _panelModal->HideAllButtons();
    _panelLoginStatus->SetActive(false);
    ShowLastUser();
}

// ---- last login

void SceneIntro::ShowLastUser()
{
    const std::string name = Preferences::Get(LastLoginUsername, "");
    const bool isLocalAccount = name == API::WebSettings::Current().LocalAccount; // its password is its name
    const bool isSaved = !Trim(name).empty() && (Credentials::Get(LastLoginPassword) || isLocalAccount);
    _textUSername->SetText(name);
    ShowLoginForm(!isSaved || _inputLoginPassword->Value().empty());
    _buttonUser->Host()->SetActive(isSaved);
}

void SceneIntro::ShowLogin()
{
    _trLogin->SetActive(!_serverSelect->Host()->Active()); // the server selection takes the whole screen
    _isLoginScreen = true;
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    for (const auto& [button, link] : WebLinks())
        button->Host()->SetActive(WebAddress::Parse(config.*link).has_value());
}

void SceneIntro::ShowLoginForm(bool shown)
{
    _loginForm->SetActive(shown);
    _panelTapToStart->SetActive(!shown);
}

// Switches between the login form and the "tap to start" panel. While a step of the login runs, only hides the form.
void SceneIntro::OnUserClick()
{
    if (_isProcess)
        _loginForm->SetActive(false);
    else
        ShowLoginForm(!_loginForm->Active());
}

void SceneIntro::FillLastLogin()
{
    const std::string& localAccount = API::WebSettings::Current().LocalAccount; // empty without a local server
    const std::string name = Preferences::Get(LastLoginUsername, localAccount);
    const std::string defaultPassword = name == localAccount ? localAccount : "";
    _inputLoginUsername->SetQuiet(name);
    _inputLoginPassword->SetQuiet(Credentials::Get(LastLoginPassword).value_or(defaultPassword)); // may not be saved
    _noteLocalServer->SetActive(!localAccount.empty());
    ShowLastUser();
}

void SceneIntro::ClearSessionLogin()
{
    GameNetworkStream::Instance().InitializeDirectEnterMode();
    GameNetworkStream::Instance().SetLoginInfo("", "");
}

// ---- back to the login

void SceneIntro::OnDisconnect(bool isRemote, bool)
{
    if (!isRemote) return;
    if (IsLoggingIn())
        OnConnectFailure();
    else if (GameNetworkStream::Instance().DirectEnterMode_IsSet())
        OnConnectionLostDuringMove();
    else if (!_isLoginScreen)
        OnBackClick(); // also closes questions about characters
}

void SceneIntro::OnConnectFailureGame()
{
    if (IsLoggingIn())
        OnConnectFailure();
    else
        GoBackToLogin();
}

void SceneIntro::GoBackToLogin()
{
    _isProcess = true;
    Stop(_iEnumeratorPhase);
    Restart(_iEnumerator, *this, BackToLogin());
}

void SceneIntro::OnBackClick()
{
    _panelModal->CloseCommonModal();
    GoBackToLogin();
}

Routine SceneIntro::OnTapToStart()
{
    co_await While{[this] { return _isFading; }}; // the panel is visible before the fade has ended
    if (_isProcess || _loginForm->Active()) co_return;
    FillLastLogin(); // uses the account shown on the panel, not what was typed into the form
    SendLogin();
}

// Waits for the end of the fade, as the buttons are visible before. After that only the first tap counts, because its
// action leaves the character selection.
Routine SceneIntro::LeaveCharacterSelection(void (SceneIntro::*action)())
{
    co_await While{[this] { return _isFading; }};
    if (_trCharacterSelect->Active()) (this->*action)();
}

Routine SceneIntro::BackToLogin()
{
    _isProcess = true;
    SetCameraBlendTime(0);
    co_await FadeOut([this] { ReturnToLogin(); });
    co_await FadeIn();
    SetCameraBlendTime(CameraBlendTime);
    Start(*this, PlayBGM(LoginMusic));
}

void SceneIntro::ReturnToLogin()
{
    ClearSessionLogin();
    CloseAutoLogin(true);
    CloseCharacterCreation();
    _characterSelect->DestroyCharacters();
    _characterStage->Host()->SetActive(false);
    for (const Ref<Object>& camera : {_vcAfterLogin, _vcLogin}) // the one activated last is used
        if (camera) camera->SetActive(true);
    for (const Ref<Object>& screen : {_trCharacterCreate, _trCharacterName, _trCharacterSelect, _trEmpireSelect})
        screen->SetActive(false);
    ShowLogin();
    FillLastLogin();
    _isProcess = false;
}
}
