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
    ForgetLogin();
    Analytics::User("");
    Subscribe();
    WireButtons();
    WireCharacters();
    RequestAnnouncement();
    Start(*this, LoadSounds());

    for (const Ref<Object>& screen : {_trCharacterCreate, _trCharacterSelect, _trEmpireSelect, _resourcesLoad})
        screen->SetActive(false);
    FillLastLogin();
    RefreshSelectedServerText();

    _resourcesLoad->SetActive(true);
    Start(*this, StartDataLoadingSlider());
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
    // a new account, without characters.
    on(LoginEvents::Instance().EventOnEmpireSelect, &SceneIntro::OnCharacterSelect);
    on(LoginEvents::Instance().EventOnLoading, &SceneIntro::OnLoading);
    on(LoginEvents::Instance().EventOnCreateSuccess, &SceneIntro::OnCharacterCreateSuccess);
    on(LoginEvents::Instance().EventOnCreateFailure, &SceneIntro::OnCharacterCreateFailure);
    on(LoginEvents::Instance().EventOnDeleteSuccess, &SceneIntro::OnCharacterDeleteSuccess);
    on(LoginEvents::Instance().EventOnDeleteFailure, &SceneIntro::OnCharacterDeleteFailure);
    on(LoginEvents::Instance().EventOnLoginStart, &SceneIntro::OnLoginStart);
    on(LoginEvents::Instance().EventOnHandShake, &SceneIntro::OnHandShake);
    on(ProgramEvents::Instance().EventLanguageChange, &SceneIntro::OnLanguageChange);
    on(ProgramEvents::Instance().EventOnExit, &SceneIntro::OnAccountExit);
    auto& lines = ConnectionEvents::Instance();
    on(lines.EventConnectFailure, &SceneIntro::OnConnectFailureGame);
    on(lines.EventEmpireChanged, &SceneIntro::OnEmpireChanged);
    on(lines.EventPhaseChanged, &SceneIntro::OnPhaseChanged);
    on(lines.EventDisconnect, &SceneIntro::OnDisconnect);
    on(lines.EventAccountPhaseChanged, &SceneIntro::OnAccountPhaseChanged);
}

void SceneIntro::WireButtons()
{
    const auto onClick = [this](const Ref<Button>& button, ClickAction action) {
        SetClicks(*button, *this, {std::move(action)});
    };
    onClick(_buttonRegister, [this] { OpenPage("register"); });
    onClick(_buttonTerms, [this] { OpenPage("terms"); });
    onClick(_buttonPrivacy, [this] { OpenPage("privacy"); });
    onClick(_buttonSettings, [this] {
        const Ref<Object> settings = Host()->Find("PopupSettings");
        (settings ? settings : OpenScreen<PopupSettings>(Host())->Host())->SetActive(true);
    });
    onClick(_buttonLoginSubmit, [this] { SendLogin(); });
    onClick(_buttonTapToStart, [this] { Start(*this, StartTapped()); });
    onClick(_buttonUser, [this] { OnUserClick(); });
    onClick(_buttonCurrentServer, [this] { OpenPopupSelectServer(); });
    _serverSelect->Closed.Add(*this, [this] {
        ShowChosenServer();
        ShowLogin();
    });
    _inputLoginUsername->Submitted.Add(*this, [this](const std::string&) { _inputLoginPassword->Focus(); });
    _inputLoginPassword->Submitted.Add(*this, [this](const std::string&) { SendLogin(); });
    for (const auto& [button, link] : WebLinks())
        onClick(button, [link] { OpenBrowser(API::RemoteConfig::Instance().GetCurrentServer().*link); });
}

void SceneIntro::WireCharacters()
{
    const auto onClick = [this](const Ref<Button>& button, void (SceneIntro::*action)()) {
        SetClicks(*button, *this, {[this, action] { (this->*action)(); }});
    };
    onClick(_characterSelect->ButtonCreate, &SceneIntro::OnCharacterCreateClick);
    onClick(_characterSelect->ButtonDelete, &SceneIntro::OnCharacterDeleteClick);
    onClick(_characterCreate->ButtonCreate, &SceneIntro::OnCreateCharacter);
    onClick(_empireSelect->ButtonSelect, &SceneIntro::SelectEmpire);
    onClick(_empireSelect->ButtonClose, &SceneIntro::CloseEmpireSelectPanel);
    onClick(_buttonNameOk, &SceneIntro::OnNameGiven);
    SetClicks(*_characterSelect->ButtonPlay, *this,
              {[this] { Start(*this, LeaveCharacters(&SceneIntro::OnPlayClick)); }});
    SetClicks(*_characterSelect->ButtonBack, *this,
              {[this] { Start(*this, LeaveCharacters(&SceneIntro::OnBackClick)); }});
    SetClicks(*_characterCreate->ButtonClose, *this,
              {[this] { Restart(_iEnumerator, *this, OnBackToCharacterSelect()); }});
    SetClicks(*_buttonNameCancel, *this, {[this] { _trCharacterName->SetActive(_isProcess); }});
    _inputName->Submitted.Add(*this, [this](const std::string&) { OnNameGiven(); });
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
        const auto& all = sender.Response.Announcements;
        if (sender.isAllOK() && !all.empty()) Start(*this, ShowAnnouncement(all.back().Message));
    });
    command->Run();
}

// Shows the operators' announcement. It can't be closed while all servers are in maintenance; the scene reloads when
// that ends.
Routine SceneIntro::ShowAnnouncement(std::string message)
{
    constexpr float LookAgain = 15; // seconds
    co_await Until{[this] { return _isLoginScreen; }};
    if (_isProcess || IsLoggingIn() || _panelModal->Host()->Active()) co_return; // the player has gone on already
    const bool canPlay = !IsAllInMaintenance();
    ShowPopupMessage(message, false, canPlay);
    if (canPlay) co_return;
    do
    {
        LoadFarmData();
        co_await Seconds{LookAgain};
    } while (IsAllInMaintenance());
    co_await Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single);
}

bool SceneIntro::IsAllInMaintenance() const
{
    size_t count = 0;
    for (const auto& region : _regions)
        for (const auto& group : region->ServerGroups)
            for (const auto& server : group->Servers)
            {
                if (!server->InMaintenance) return false;
                ++count;
            }
    return count > 0;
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
    if (const Ref<Camera> camera = Camera::Main()) _shots = camera->Host()->Get<ShotBlender>();
    BlendShots(ShotTime);
    const Ref<Object> cameras = Scene::Find("Cameras");
    const auto find = [&](const char* name) { return cameras ? cameras->Find(name) : cameras; };
    _vcLogin = find("CameraLogin");
    _vcAfterLogin = find("CameraAfterLogin");
    _vcCharacterCreate = Scene::Find("CameraCharacterCreate");
    Restart(_iEnumerator, *this, FadeOut([this] { CheckLogin(); }));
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
    if (_trCharacterSelect->Active()) _trFade->Host()->SetActive(false);
    _isFading = false;
}

void SceneIntro::BlendShots(float seconds)
{
    if (_shots) _shots->Seconds = seconds;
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
    const auto goOn = [this] {
        if (_inputLoginPassword->Host()->ActiveInTree() && _inputLoginPassword->Value().empty())
            _inputLoginPassword->Focus();
    };
    if (!_isAutoLogin) _panelModal->Choice(message, goOn, TR::LocalizeInterface("OK"));
    if (disconnect) CloseConnections();
    if (!closeButton) _panelModal->HideAllButtons();
    _panelLoginStatus->SetActive(false);
    ShowLastUser();
}

// ---- last login

void SceneIntro::ShowLastUser()
{
    const std::string name = Preferences::Get(LastLoginUsername, "");
    const bool isKept = Credentials::Get(LastLoginPassword) || name == API::WebSettings::Current().LocalAccount;
    const bool isTapEnough = isKept && !Trim(name).empty();
    _textUSername->SetText(name);
    ShowLoginForm(!isTapEnough || _inputLoginPassword->Value().empty());
    _buttonUser->Host()->SetActive(isTapEnough);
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

void SceneIntro::OnUserClick()
{
    if (_isProcess)
        _loginForm->SetActive(false);
    else
        ShowLoginForm(!_loginForm->Active());
}

void SceneIntro::FillLastLogin()
{
    const std::string& local = API::WebSettings::Current().LocalAccount;
    const std::string name = Preferences::Get(LastLoginUsername, local);
    _inputLoginUsername->SetQuiet(name);
    // Some systems can't store passwords.
    _inputLoginPassword->SetQuiet(Credentials::Get(LastLoginPassword).value_or(name == local ? local : ""));
    _noteLocalServer->SetActive(!local.empty());
    ShowLastUser();
}

void SceneIntro::ForgetLogin()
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
        OnCutWhileMoving();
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

Routine SceneIntro::StartTapped()
{
    co_await While{[this] { return _isFading; }}; // the panel is visible before the fade has ended
    if (_isProcess || _loginForm->Active()) co_return;
    FillLastLogin(); // uses the account shown on the panel, not what was typed into the form
    SendLogin();
}

// The character selection, too, is visible before the fade has ended. Only the first tap counts.
Routine SceneIntro::LeaveCharacters(void (SceneIntro::*where)())
{
    co_await While{[this] { return _isFading; }};
    if (_trCharacterSelect->Active()) (this->*where)();
}

Routine SceneIntro::BackToLogin()
{
    _isProcess = true;
    BlendShots(0);
    co_await FadeOut([this] { ReturnToLogin(); });
    co_await FadeIn();
    BlendShots(ShotTime);
    Start(*this, PlayBGM(LoginMusic));
}

void SceneIntro::ReturnToLogin()
{
    ForgetLogin();
    CloseAutoLogin(true);
    LeaveCreation();
    _characterSelect->DestroyCharacters();
    _characterStage->Host()->SetActive(false);
    for (const Ref<Object>& shot : {_vcAfterLogin, _vcLogin}) // the camera activated last is used
        if (shot) shot->SetActive(true);
    for (const Ref<Object>& screen : {_trCharacterCreate, _trCharacterName, _trCharacterSelect, _trEmpireSelect})
        screen->SetActive(false);
    ShowLogin();
    FillLastLogin();
    _isProcess = false;
}
}
