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
constexpr int ReadingTime = 5;      // seconds that each page is shown at least
constexpr float AnswerTimeout = 60; // seconds for each step
constexpr float FullTime = 3;       // seconds until a full server is asked again

struct Consent
{
    const char *preference, *title;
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
    const int64_t left = int64_t(endTime) - Clock::UnixSeconds();
    if (left > 0)
        text += "\n" +
                TR::LocalizeGame("LOGIN_FAILURE_BLOCK_TIME",
                                 "<color=red>" + TimeHelper::SecondToDHM(int32_t(std::min<int64_t>(left, INT32_MAX))) +
                                     "</color>");
    return text;
}
}

// ---- the login screen

void SceneIntro::CheckLogin()
{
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
    const bool isChosen = GameData::Instance().GetGameServerChannel() && GameData::Instance().GetGameServer();
    if (isChosen)
        AskConsent(0);
    else if (_asksChannels)
    {
        _isEager = true;
        ShowStatus("LOGIN_CONNETING");
    }
    else
        OpenPopupSelectServer();
}

void SceneIntro::StopAskingChannels()
{
    _panelLoginStatus->SetActive(false);
    ShowLastUser();
    ShowLoginForm(true); // the typed name and password aren't saved yet
}

void SceneIntro::AskConsent(size_t page)
{
    while (page < std::size(Consents) && Preferences::Get(Consents[page].preference, 0) == 1)
        ++page;
    if (page == std::size(Consents)) return Connect();
    const auto approve = [this, page] {
        Preferences::Set(Consents[page].preference, 1);
        AskConsent(page + 1);
    };
    const std::string& link = API::RemoteConfig::Instance().GetCurrentServer().*Consents[page].link;
    _popupWebView->OpenWebPopupApproveWaitTime(ReadingTime, Consents[page].title, link, "APPROVE", approve,
                                               "NOT_APPROVE", &Device::Quit);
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

    Restart(_iEnumeratorPhase, *this, LoginPhaseChecker()); // before the call, as the attempt may end inside the call
    const auto server = GameData::Instance().GetGameServer();
    const auto channel = GameData::Instance().GetGameServerChannel();
    Analytics::User(name, {{"server", server->Name}, {"channel", channel->Name}});
    Analytics::Event("login",
                     {{"host", server->AuthIp}, {"server", server->Name}, {"channel", channel->Name}, {"user", name}});
    AccountConnector::Instance().Connect(channel->IpAddress, channel->Port, server->AuthIp, server->AuthPort);
}

// Restarts the timeout after each message of a server.
void SceneIntro::AwaitNextStep()
{
    if (_iEnumeratorPhase) Restart(_iEnumeratorPhase, *this, LoginPhaseChecker());
}

Routine SceneIntro::LoginPhaseChecker()
{
    co_await Seconds{AnswerTimeout};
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

void SceneIntro::OnAccountPhaseChanged(uint8_t) { AwaitNextStep(); }

void SceneIntro::OnLoginSuccess()
{
    AwaitNextStep();
    if (!_isAutoLogin) _backgroundSource->PlayOnce(_loginOkAudio);
    _isProcess = false;
}

void SceneIntro::OnHandShake() { GoOn("LOGIN_CONNECT_SUCCESS"); }
void SceneIntro::OnLoginStart() { GoOn("LOGIN_PROCESSING"); }

void SceneIntro::GoOn(std::string_view key)
{
    AwaitNextStep();
    if (!_isAutoLogin) _backgroundSource->PlayOnce(_loginOkAudio);
    ShowStatus(key);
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
    if (_isLoginScreen && key == "FULL") return KeepTrying();
    _backgroundSource->PlayOnce(_loginFailAudio);
    if (_isLoginScreen && _isAutoLogin) CloseAutoLogin(true);
    if (key == "WRONGPWD" || key == "NOID") ForgetPassword();
    ShowPopupMessage(FailureText(key) + (isBlocked ? BlockText(reason, endTime) : ""), true, true);
    if (!_isLoginScreen) GoBackToLogin();
}

void SceneIntro::ForgetPassword() // a wrong one, so that the form asks for another
{
    Credentials::Remove(LastLoginPassword);
    _inputLoginPassword->SetQuiet("");
}

// ---- while the server is full

void SceneIntro::KeepTrying()
{
    if (!_isAutoLogin) StartAutoLogin();
    CloseConnections();
    _panelModal->CloseCommonModal();
    Restart(_iEnumeratorPhase, *this, TryAgain());
}

Routine SceneIntro::TryAgain()
{
    co_await Seconds{FullTime};
    SendLogin();
}

void SceneIntro::StartAutoLogin()
{
    _isAutoLogin = true;
    _panelAutoLogin->SetActive(true);
    _backgroundSource->PlayOnce(_loginOkAudio);
    SetClicks(*_buttonAutoLoginCancel, *this, {[this] { CloseAutoLogin(true); }});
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
