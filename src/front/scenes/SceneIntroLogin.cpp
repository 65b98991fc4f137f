#include "locale/TR.h"
#include "log/Analytics.h"
#include "machine/Credentials.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "model/GameData.h"
#include "runtime/Scene.h"
#include "scenes/SceneIntro.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "text/TextLayout.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
// In seconds.
constexpr int MinReadingTime = 5;  // for each page that the player must accept
constexpr float ReplyTimeout = 60; // for each step of the login
constexpr float FullServerRetryInterval = 3;

// A page that the player must accept before the first login.
struct Consent
{
    const char* preference; // 1 = accepted
    const char* title;
    std::string API::RemoteSettings::* link;
};
constexpr Consent Consents[] = {{"TermsAccepted", "TERMS_AND_CONDITIONS", &API::RemoteSettings::LinkTerms},
                                {"PrivacyAccepted", "PRIVACY_POLICY", &API::RemoteSettings::LinkPrivacy},
                                {"RulesAccepted", "GAME_RULES", &API::RemoteSettings::LinkRules}};

// The servers' reasons for refusing a login, and the keys of our messages.
constexpr std::pair<std::string_view, std::string_view> Failures[] = {
    {"WRONGMAT", "LOGIN_FAILURE_WRONG_MATRIX_CARD_NUMBER"},
    {"SECURITY", "LOGIN_FAILURE_SECURITY"},
    {"NOTAVAIL", "LOGIN_FAILURE_NOT_AVAILABLE"},
    {"BESAMEKEY", "LOGIN_FAILURE_BE_SAME_KEY"},
    {"NOID", "LOGIN_FAILURE_NOT_EXIST_ID"},
    {"BADSCLID", "LOGIN_FAILURE_WRONG_SOCIALID"},
    {"QUIT", "LOGIN_FAILURE_WRONG_MATRIX_CARD_NUMBER_TRIPLE"},
    {"WRONGPWD", "LOGIN_FAILURE_WRONG_PASSWORD"},
    {"SHUTDOWN", "LOGIN_FAILURE_SHUTDOWN"},
    {"ALREADY", "LOGIN_FAILURE_ALREAY"},
    {"WEBBLK", "LOGIN_FAILURE_WEB_BLOCK"},
    {"NOVERIFY", "LOGIN_FAILURE_NOVERIFY"},
    {"REPAIR", "LOGIN_FAILURE_REPAIR_ID"},
    {"NOBILL", "LOGIN_FAILURE_NOBILL"},
    {"PREMIUM", "LOGIN_FAILURE_PREMIUM_SERVER"},
    {"NODEVICE", "LOGIN_FAILURE_NODEVICE"},
    {"AGELIMIT", "LOGIN_FAILURE_SHUTDOWN_TIME"},
    {"BLKLOGIN", "LOGIN_FAILURE_BLOCK_LOGIN"},
    {"BLOCK", "LOGIN_FAILURE_BLOCK_ID"},
    {"FULL", "LOGIN_FAILURE_TOO_MANY_USER"}};

std::string FailureText(std::string_view key)
{
    const auto found = std::ranges::find(Failures, key, &std::pair<std::string_view, std::string_view>::first);
    return TR::LocalizeGame(found == std::end(Failures) ? "LOGIN_FAILURE_UNKNOWN" : found->second);
}

std::string BlockText(const std::string& reason, uint32_t endTime)
{
    std::string text =
        "\n\n" + TR::LocalizeGame("LOGIN_FAILURE_BLOCK_REASON", "<color=red>'" + Escape(reason) + "'</color>");
    const int64_t remainingSeconds = int64_t(endTime) - Clock::UnixSeconds();
    if (remainingSeconds <= 0) return text;
    const std::string duration = TimeHelper::SecondToDHM(int32_t(std::min<int64_t>(remainingSeconds, INT32_MAX)));
    return text + "\n" + TR::LocalizeGame("LOGIN_FAILURE_BLOCK_TIME", "<color=red>" + duration + "</color>");
}
}

// ---- the login screen

void SceneIntro::CheckLogin()
{
    // New objects go into the active scene. Any scene of the login would do, as all of them end together.
    for (Scene* scene : Scene::All())
        if (scene->Name() == "IntroLobby") Scene::SetActive(*scene);
    RestoreServer();
    ShowLogin();
    _resourcesLoad->SetActive(false);
    Start(*this, PlayBGM(LoginMusic));
    Restart(_iEnumerator, *this, FadeIn());
}

// ---- login attempt

void SceneIntro::SendLogin()
{
    const bool isServerSelected = GameData::Instance().GetGameServerChannel() && GameData::Instance().GetGameServer();
    if (isServerSelected)
        RequestConsent(0);
    else if (_isWaitingForChannels)
    {
        _wantsLogin = true; // continues when the channels have arrived
        ShowStatus("LOGIN_CONNETING");
    }
    else
        OpenPopupSelectServer();
}

// Called before the login continues, or before the player has to select a server.
void SceneIntro::EndWaitingForChannels()
{
    _panelLoginStatus->SetActive(false);
    ShowLastUser();
    ShowLoginForm(true); // the typed name and password aren't saved yet
}

// Shows the first page from `page` on that the player hasn't accepted yet. Without such a page, connects.
void SceneIntro::RequestConsent(size_t page)
{
    while (page < std::size(Consents) && Preferences::Get(Consents[page].preference, 0) == 1)
        ++page;
    if (page == std::size(Consents)) return Connect();
    const auto approve = [this, page] {
        Preferences::Set(Consents[page].preference, 1);
        RequestConsent(page + 1);
    };
    const std::string& link = API::RemoteConfig::Instance().GetCurrentServer().*Consents[page].link;
    _popupWebView->OpenWebPopupApproveWaitTime(MinReadingTime, Consents[page].title, link, "APPROVE", approve,
                                               "NOT_APPROVE", &Device::Quit, /*declineEndsGame=*/true);
}

void SceneIntro::Connect()
{
    if (std::exchange(_isProcess, true)) return;
    ShowStatus("LOGIN_CONNETING");
    _panelModal->CloseCommonModal();

    const std::string name = Trim(_inputLoginUsername->Value()), password = _inputLoginPassword->Value();
    AccountConnector::Instance().SetLoginInfo(name, password);
    GameNetworkStream::Instance().SetLoginInfo(name, password);
    Preferences::Set(LastLoginUsername, name);
    Credentials::Set(LastLoginPassword, password);
    _textUSername->SetText(name);

    Restart(_iEnumeratorPhase, *this, LoginPhaseChecker()); // must come first: the attempt may end inside Connect()
    const auto server = GameData::Instance().GetGameServer();
    const auto channel = GameData::Instance().GetGameServerChannel();
    Analytics::User(name, {{"server", server->Name}, {"channel", channel->Name}});
    Analytics::Event("login",
                     {{"host", server->AuthIp}, {"server", server->Name}, {"channel", channel->Name}, {"user", name}});
    AccountConnector::Instance().Connect(channel->IpAddress, channel->Port, server->AuthIp, server->AuthPort);
}

// Called after each message of a server.
void SceneIntro::RestartLoginTimeout()
{
    if (_iEnumeratorPhase) Restart(_iEnumeratorPhase, *this, LoginPhaseChecker());
}

Routine SceneIntro::LoginPhaseChecker()
{
    co_await Seconds{ReplyTimeout};
    OnConnectFailure();
}

void SceneIntro::ShowStatus(std::string_view key)
{
    _loginForm->SetActive(false);
    _panelTapToStart->SetActive(false);
    _buttonUser->Host()->SetActive(false);
    _panelLoginStatus->SetActive(true);
    _textLoginStatus->SetText(TR::LocalizeGame(key));
}

bool SceneIntro::IsLoggingIn() const { return _isLoginScreen && _panelLoginStatus->Active(); }

void SceneIntro::CloseConnections()
{
    Stop(_iEnumeratorPhase);
    AccountConnector::Instance().Disconnect();
    GameNetworkStream::Instance().Disconnect();
}

// ---- messages of the servers

void SceneIntro::OnAccountPhaseChanged(uint8_t) { RestartLoginTimeout(); }

void SceneIntro::OnLoginSuccess()
{
    RestartLoginTimeout();
    if (!_isAutoLogin) _backgroundSource->PlayOnce(_loginOkAudio);
    _isProcess = false; // until OnHandShake(); the hidden login form prevents a second login meanwhile
}

void SceneIntro::OnHandShake() { ContinueLogin("LOGIN_CONNECT_SUCCESS"); }
void SceneIntro::OnLoginStart() { ContinueLogin("LOGIN_PROCESSING"); }

void SceneIntro::ContinueLogin(std::string_view statusKey)
{
    RestartLoginTimeout();
    if (!_isAutoLogin) _backgroundSource->PlayOnce(_loginOkAudio);
    ShowStatus(statusKey);
    _isProcess = true;
}

void SceneIntro::OnAccountExit()
{
    if (IsLoggingIn()) OnConnectFailure();
}

void SceneIntro::OnConnectFailure()
{
    if (_isAutoLogin) CloseAutoLogin(true);
    _backgroundSource->PlayOnce(_loginFailAudio);
    ShowPopupMessage(TR::LocalizeGame("LOGIN_CONNECT_FAILURE"), true, true);
}

void SceneIntro::OnLoginFailure(const std::string& key, bool isBlocked, const std::string& reason, uint32_t endTime)
{
    _isProcess = false;
    Analytics::Event("login", {{"user", _inputLoginUsername->Value()}, {"result", key}});
    if (_isLoginScreen && key == "FULL") return RetryWhileServerIsFull();
    _backgroundSource->PlayOnce(_loginFailAudio);
    if (_isLoginScreen && _isAutoLogin) CloseAutoLogin(true);
    if (key == "WRONGPWD" || key == "NOID") ClearSavedPassword(); // so that the form asks for another one
    ShowPopupMessage(FailureText(key) + (isBlocked ? BlockText(reason, endTime) : ""), true, true);
    if (!_isLoginScreen) GoBackToLogin();
}

void SceneIntro::ClearSavedPassword()
{
    Credentials::Remove(LastLoginPassword);
    _inputLoginPassword->SetQuiet("");
}

// ---- while the server is full

void SceneIntro::RetryWhileServerIsFull()
{
    if (!_isAutoLogin) StartAutoLogin();
    CloseConnections();
    _panelModal->CloseCommonModal();
    Restart(_iEnumeratorPhase, *this, RetryAfterPause());
}

Routine SceneIntro::RetryAfterPause()
{
    co_await Seconds{FullServerRetryInterval};
    SendLogin();
}

void SceneIntro::StartAutoLogin()
{
    _isAutoLogin = true;
    _panelAutoLogin->SetActive(true);
    _backgroundSource->PlayOnce(_loginOkAudio);
    SetClickActions(*_buttonAutoLoginCancel, *this, {[this] { CloseAutoLogin(true); }});
}

void SceneIntro::CloseAutoLogin(bool disconnect)
{
    _isAutoLogin = false;
    _panelAutoLogin->SetActive(false);
    _panelLoginStatus->SetActive(false);
    ShowLastUser();
    if (!disconnect) return;
    _isProcess = false;
    CloseConnections();
}
}
