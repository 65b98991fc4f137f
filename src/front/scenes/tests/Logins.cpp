#include "IntroTest.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/FaultyProxy.h"
#include <set>

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::FaultyProxy;
using DevServer::Testing::ScriptedServer;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
constexpr auto Form = "Login/LoginPanel/Content", Submit = "Login/LoginPanel/Content/ButtonSubmit";
constexpr auto TapToStart = "Login/LoginPanel/PanelTapToStart"; // instead of the form if the login is saved
constexpr auto Status = "Login/LoginPanel/Working/PanelLoginStatus";
constexpr auto FullServerPanel = "Login/LoginPanel/Working/PanelAutoLogin";
constexpr double Forever = 1e9; // seconds

struct Logins : IntroTest
{
    void SetServer(uint16_t accountPort, uint16_t gamePort)
    {
        GameData::Instance().GetGameServer()->AuthPort = accountPort;
        GameData::Instance().GetGameServerChannel()->Port = gamePort;
    }
    // Refuses the login as a server does. blockEnd: when a blocked account can be used again, in Unix seconds.
    static void Refuse(const std::string& key, bool isBlocked = false, const std::string& reason = "",
                       uint32_t blockEnd = 0)
    {
        LoginEvents::Instance().OnLoginFailure(key, isBlocked, reason, blockEnd);
    }
    void Login() const { Press(Shows(Form) ? Submit : "Login/LoginPanel/PanelTapToStart/Button"); }
    std::string PageTitle() const { return Shows("WebView") ? Text("WebView/Header/Text") : ""; }
    std::string ApproveText() const { return Text("WebView/Buttons/ButtonApprove/Text"); }
};
}

TEST_F(Logins, SecondLoginNeedsOnlyATap)
{
    OpenLogin();
    EXPECT_TRUE(Shows(Form) && !Shows(TapToStart));
    EXPECT_EQ(Find("Login/LoginPanel/Content/Username")->Get<InputField>()->Value(), "corvane");

    Find("Login/LoginPanel/Content/Username")->Get<InputField>()->Set("corvane "); // phone keyboards add a blank

    std::vector<std::string> steps;
    const auto recordStepUntilCharacters = [&] {
        const std::string step = Text("Login/LoginPanel/Working/PanelLoginStatus/Text");
        if (Shows(Status) && (steps.empty() || steps.back() != step)) steps.push_back(step);
        return GameNetworkStream::Instance().GetPhase() == Phase_Select;
    };
    Press(Submit);
    const auto connection = AccountConnector::Instance().Channel();
    Press(Submit);
    EXPECT_EQ(AccountConnector::Instance().Channel(), connection) << "two fast presses should start only one login";
    EXPECT_TRUE(RunUntil(recordStepUntilCharacters));
    EXPECT_THAT(steps, ElementsAre("Connecting...", "Connected", "Logging in..."));
    EXPECT_EQ(Preferences::Get("LastLoginUsername", ""), "corvane");
    for (const std::string& text : log.Take())
        EXPECT_THAT(text, testing::Not(HasSubstr("password")));

    scene->GoBackToLogin();
    ASSERT_TRUE(
        RunUntil([this] { return Shows(TapToStart) && Alpha() < 0.9f; })); // taps count before the fade has ended
    EXPECT_EQ(Text("Login/LoginPanel/PanelTapToStart/Username"), "corvane");
    EXPECT_FALSE(Shows(Form));
    Press("Login/LoginPanel/ButtonUser");
    EXPECT_TRUE(Shows(Form) && !Shows(TapToStart));
    // The player types another name, then closes the form.
    Find("Login/LoginPanel/Content/Username")->Get<InputField>()->Set("ilveth");
    Press("Login/LoginPanel/ButtonUser");
    Login();
    EXPECT_TRUE(RunUntil([this] { return Shows("CharacterSelect"); }));

    Preferences::Set("LastLoginUsername", "ilveth"); // as after a restart on a system that can't store passwords
    Credentials::Remove("LastLoginPassword");
    scene->GoBackToLogin();
    EXPECT_TRUE(
        RunUntil([this] { return Shows(Form) && !Shows(TapToStart) && !Shows("CharacterSelect") && Alpha() == 0; }));
    EXPECT_FALSE(Shows("Login/LoginPanel/ButtonUser")) << "without a password, a tap shouldn't be offered";
}

TEST_F(Logins, KeyboardAloneIsEnough)
{
    OpenLogin();
    const std::string name = "a name of exactly 30 letters..", password = "a password with exactly 32 chars";
    Tap(Find("Login/LoginPanel/Content/Username"));
    for (const auto& [field, text] : {std::pair("Username", name), {"Password", password}})
    {
        const auto input = Find(fmt::format("{}/{}", Form, field))->Get<InputField>();
        EXPECT_TRUE(input->HasFocus()) << field;
        input->SetQuiet("");
        Type(text + "!");
        EXPECT_EQ(input->Value(), text);
        PressKey(Key::Enter);
    }
    EXPECT_TRUE(Shows(Status));
    EXPECT_EQ(Preferences::Get("LastLoginUsername", ""), name);
    EXPECT_EQ(Credentials::Get("LastLoginPassword"), password);
}

TEST_F(Logins, FreshDeviceNeedsThreeAgreements)
{
    FakeDevice device;
    for (const char* page : {"TermsAccepted", "PrivacyAccepted", "RulesAccepted"})
        Preferences::Remove(page);
    OpenLogin();
    Press(Submit);
    for (const char* title : {"Terms and conditions", "Privacy policy", "Game rules"})
    {
        EXPECT_EQ(PageTitle(), title);
        std::string countdown;
        for (int second = 0; second < 5; ++second)
        {
            countdown += ApproveText();
            Press("WebView/Buttons/ButtonApprove");
            Frames(10, 0.1001); // a little more than a second, in spite of rounding
        }
        EXPECT_EQ(countdown + ApproveText(), "54321I agree");
        const bool isLastPage = title == std::string_view("Game rules");
        Press(isLastPage ? "WebView/Buttons/ButtonNotApprove" : "WebView/Buttons/ButtonApprove");
    }
    EXPECT_EQ(TakeEvents(), "quit") << "declining the last page should quit the game";
    Press(Submit);
    EXPECT_EQ(PageTitle(), "Game rules") << "accepted pages shouldn't be shown again";
    Frames(60);
    Press("WebView/Buttons/ButtonApprove");
    EXPECT_TRUE(Shows(Status) && !Shows("WebView"));
}

TEST_F(Logins, SilentServerTimesOutAfterAMinute)
{
    const ScriptedServer silent;
    OpenLogin();
    SetServer(silent.Port(), server.GamePort());
    for (int attempt = 0; attempt < 2; ++attempt)
    {
        Login();
        Frames(599, 0.1);
        EXPECT_EQ(Message(), "");
        Frames(2, 0.1);
        EXPECT_EQ(Message(), "The server can't be reached.");
        EXPECT_TRUE(Shows(TapToStart) && !Shows(Status));
        Press("Modal/CommonModal/Buttons/Button1");
        Frames(700, 0.1);
        EXPECT_EQ(Message(), "") << "the message should appear only once";
    }
}

TEST_F(Logins, EachStepHasAMinute)
{
    const ScriptedServer silent;
    OpenLogin();
    SetServer(silent.Port(), server.GamePort());
    Login();
    const ClickAction steps[] = {[] { ConnectionEvents::Instance().OnAccountPhaseChanged(PHASE_AUTH); },
                                 [] { LoginEvents::Instance().OnLoginSuccess(); },
                                 [] { LoginEvents::Instance().OnHandShake(); },
                                 [] { LoginEvents::Instance().OnLoginStart(); }};
    for (const ClickAction& step : steps)
    {
        Frames(590, 0.1);
        step();
    }
    Frames(599, 0.1);
    EXPECT_EQ(Message(), "");
    Frames(2, 0.1);
    EXPECT_EQ(Message(), "The server can't be reached.");
    EXPECT_TRUE(Shows(TapToStart) && !Shows(Status));
}

// Both servers fall silent after some bytes, but the connections stay open.
TEST_F(Logins, SilenceAtAnyStepTimesOut)
{
    OpenLogin();
    // Each server sends only this number of bytes.
    const auto expectTimeout = [&](size_t accountBytes, size_t gameBytes) {
        const FaultyProxy toAccount(server.AccountPort(), SIZE_MAX, accountBytes, Forever),
            toGame(server.GamePort(), SIZE_MAX, gameBytes, Forever);
        const std::string where = fmt::format("after {} and {} bytes", accountBytes, gameBytes);
        SetServer(toAccount.Port(), toGame.Port());
        Login();
        EXPECT_FALSE(RunUntil([&] { return !Message().empty() || !Shows("Login"); }, 300)) << where;
        Frames(600, 0.1);
        EXPECT_EQ(Message(), "The server can't be reached.") << where;
        EXPECT_TRUE(Shows(TapToStart) && !Shows(Status)) << where;
        Press("Modal/CommonModal/Buttons/Button1");
    };
    // The numbers are arbitrary, but lower than what a login needs.
    expectTimeout(105, SIZE_MAX);
    for (const size_t bytes : {0, 10, 60, 120, 300, 500})
        expectTimeout(SIZE_MAX, bytes);
    SetServer(server.AccountPort(), server.GamePort());
    Login();
    EXPECT_TRUE(RunUntil([this] { return Shows("CharacterSelect"); }));
    Frames(650, 0.1);
    EXPECT_TRUE(Shows("CharacterSelect") && Message().empty()) << "no timeout should run after the login";
}

TEST_F(Logins, RefusedKeysEndLogin)
{
    ScriptedServer game;
    OpenLogin();
    SetServer(server.AccountPort(), game.Port());
    Login();
    game.Client().Send(PacketGCPhase{PHASE_HANDSHAKE});
    game.Client().Send(PacketKeyAgreement{32, 32, {}}); // the key is all zeros: all players would have the same secret
    EXPECT_TRUE(RunUntil([this] { return !Message().empty(); }, 200));
    EXPECT_TRUE(Shows(TapToStart) && !Shows(Status));
}

TEST_F(Logins, RefusalShowsItsReason)
{
    OpenLogin();
    const auto now = uint32_t(Clock::UnixSeconds());
    const std::string blocked = "This account is blocked.";
    struct Row
    {
        std::string key, message;
        bool isBlocked = false; // the server also sends the reason "<b>" and the end of the block
        uint32_t blockEnd = 0;
    };
    const Row rows[] = {
        {"ALREADY", "This account is already logged in."},
        {"WRONGPWD", "The password is wrong."},
        {"wrongpwd", "The login failed. Please try again."},
        {"DEFAULT", "The login failed. Please try again."},
        {"BLOCK", blocked},
        {"BLOCK", blocked + "\n\nReason: <color=red>'&lt;b&gt;'</color>", true},
        {"BLOCK", blocked + "\n\nReason: <color=red>'&lt;b&gt;'</color>", true, now - 60},
        {"BLOCK", blocked + "\n\nReason: <color=red>'&lt;b&gt;'</color>\nTime left: <color=red>1d ", true, now + 86460},
    };
    for (const Row& row : rows)
    {
        Refuse(row.key, row.isBlocked, "<b>", row.blockEnd);
        if (row.blockEnd > now) // the rest of the text depends on the time
            EXPECT_THAT(Message(), testing::StartsWith(row.message));
        else
            EXPECT_EQ(Message(), row.message) << row.key;
    }
}

TEST_F(Logins, FullServerIsAskedAgain)
{
    ScriptedServer silent;
    OpenLogin();
    SetServer(silent.Port(), server.GamePort());
    Login();
    LoginEvents::Instance().OnLoginSuccess();
    Press("Login/LoginPanel/CurrentServer/Button");
    EXPECT_FALSE(Shows("Popup")) << "the server can't be changed during a login";
    std::set<std::shared_ptr<ProtocolTcpChannel>> attempts;
    for (int frame = 0; frame < 100; ++frame) // 10 seconds
    {
        if (attempts.insert(AccountConnector::Instance().Channel()).second) Refuse("FULL");
        EXPECT_TRUE(Shows(FullServerPanel) && Shows(Status) && Message().empty());
        Frames(1, 0.1);
    }
    EXPECT_EQ(attempts.size(), 4) << "there should be an attempt every 3 seconds";
    Refuse("WRONGPWD");
    EXPECT_FALSE(Shows(FullServerPanel));
    EXPECT_EQ(Message(), "The password is wrong.");
    Press("Modal/CommonModal/Buttons/Button1");
    const auto password = Find("Login/LoginPanel/Content/Password")->Get<InputField>();
    EXPECT_TRUE(Shows(Form) && password->HasFocus() && password->Value().empty());
    EXPECT_FALSE(Credentials::Get("LastLoginPassword"));
    password->Set("corvane");

    Login();
    Refuse("FULL");
    const auto lastAttempt = AccountConnector::Instance().Channel();
    Press("Login/LoginPanel/Working/PanelAutoLogin/ButtonCancel");
    EXPECT_TRUE(Shows(TapToStart) && Shows("Login/LoginPanel/ButtonUser") && !Shows(FullServerPanel) && !Shows(Status));
    Frames(700, 0.1);
    EXPECT_EQ(AccountConnector::Instance().Channel(), lastAttempt) << "there should be no attempt after cancelling";
    EXPECT_EQ(Message(), "");

    Login();
    Refuse("FULL");
    EXPECT_TRUE(RunUntil([&] {
        for (const auto& client : silent.clients)
            client->Disconnect();
        return Message() == "The server can't be reached.";
    }));
    EXPECT_FALSE(Shows(FullServerPanel));

    Press("Modal/CommonModal/Buttons/Button1");
    SetServer(server.AccountPort(), server.GamePort());
    Login();
    Refuse("FULL");
    ASSERT_TRUE(
        RunUntil([this] { return GameNetworkStream::Instance().GetPhase() == Phase_Select && !Shows("Login"); }));
    server.Last<DevServer::GameConnection>()->Disconnect(); // while the characters fade in
    EXPECT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }));
    EXPECT_TRUE(Shows(TapToStart) && !Shows(FullServerPanel));
}

// Cuts the connection after every 97th byte of the login, or with CORVANE_CUTS=1 after each one, at once or with a
// delay.
TEST_F(Logins, CutAtAnyByteReturnsToUsableScreen)
{
    const char* setting = std::getenv("CORVANE_CUTS");
    const size_t step = setting ? std::stoul(setting) : 97;
    OpenLogin();
    const auto isLoggedIn = [] { return GameNetworkStream::Instance().GetPhase() == Phase_Select; };
    // Cuts the connection after `cut` bytes in one direction. Returns false if the login needs fewer bytes and
    // succeeds.
    const auto failsAfter = [&](const std::string& direction, size_t cut, double delay) {
        const auto limit = [&](const char* proxyDirection) { return direction == proxyDirection ? cut : SIZE_MAX; };
        const FaultyProxy toAccount(server.AccountPort(), limit("to the account server"),
                                    limit("from the account server"), delay);
        const FaultyProxy toGame(server.GamePort(), limit("to the game server"), limit("from the game server"), delay);
        const std::string where = fmt::format("{} bytes {}, cut after {} s", cut, direction, delay);
        SetServer(toAccount.Port(), toGame.Port());
        GameNetworkStream::Instance().SetPhaseOffline(); // else the last successful login would count
        Login();
        EXPECT_TRUE(RunUntil([&] { return isLoggedIn() || !Message().empty(); })) << where;
        if (isLoggedIn()) return false;
        EXPECT_EQ(Message(), "The server can't be reached.") << where;
        EXPECT_TRUE(Shows(TapToStart) && !Shows(Status)) << where;
        EXPECT_FALSE(AccountConnector::Instance().Channel()->IsConnect()) << where;
        Press("Modal/CommonModal/Buttons/Button1");
        return true;
    };
    for (const char* direction :
         {"to the account server", "from the account server", "to the game server", "from the game server"})
        for (const double delay : {0.0, 0.1, 5.0})
        {
            size_t cut = 0;
            while (!HasFailure() && failsAfter(direction, cut, delay))
                cut += step;
            scene->GoBackToLogin();
            ASSERT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }));
        }
    for (const std::string& text : log.Take())
        EXPECT_THAT(text, testing::Not(HasSubstr("corvane")));
}
