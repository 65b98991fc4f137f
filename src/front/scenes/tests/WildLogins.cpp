#include "WildPlayersTest.h"
#include "model/GamePlayer.h"
#include "ui/Label.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Players who press the buttons of the login at random, often twice, while the servers answer late, wrongly, without
// being asked, or not at all.
struct WildLogins : WildPlayers
{
    static std::string SelectedCharacter() // name; empty while the selection isn't shown
    {
        const Ref<Object> intro = Scene::Find("Intro");
        const Ref<Object> selection = intro ? intro->Find("CharacterSelect") : Ref<Object>();
        if (!selection || !selection->ActiveInTree()) return "";
        const size_t slot = selection->Get<CharacterSelectPanel>()->Selected();
        return selection->Find(fmt::format("Slots/Slot{}/Name", slot))->Get<Label>()->Text();
    }
    bool GoOn() // presses the button that leads into the world; false = there is none
    {
        const std::string selected = SelectedCharacter();
        if (!TapNextStep()) return false;
        if (!selected.empty() && actions.back().ends_with("ButtonPlay")) expected = selected;
        return true;
    }
    void PressRandomButton();
    void SendUnexpectedAnswer();
    void DoLoginAction();
    void WaitInSilence();
    void CheckPlayer();

    std::string expected; // name of the character with which the player has pressed "play"
};

void WildLogins::PressRandomButton()
{
    const auto buttons = ReachableButtons();
    if (buttons.empty()) return;
    const Ref<Object> button = buttons[size_t(RandomBelow(int(buttons.size())))];
    const std::string selected = SelectedCharacter();
    if (!selected.empty() && button->Name == "ButtonPlay") expected = selected;
    actions.push_back("press " + PathOf(button));
    Tap(button);
    if (RandomBelow(3) == 0 && button) Tap(button);
}

void WildLogins::SendUnexpectedAnswer()
{
    static constexpr const char* Refusals[] = {"NOID", "ALREADY", "FULL", "SHUTDOWN", "??"};
    static constexpr uint8_t LastSlot = 4;
    auto* connection = server.Last<DevServer::GameConnection>();
    if (!connection) return;
    const int kind = RandomBelow(6);
    actions.push_back(fmt::format("unexpected answer {}", kind));
    switch (kind)
    {
    case 0: return connection->Send(PacketGCLoginFailure{.Status = Refusals[RandomBelow(std::size(Refusals))]});
    case 1: return connection->Send(PacketGCCreateFailure{});
    case 2: return connection->Send(PacketGCDestroyCharacterSuccess{LastSlot});
    case 3: return connection->Send(PacketGCEmpire{EMPIRE_A});
    case 4: return connection->SendBytes({0xFE, 0xFF, 0x03, 0x00, 0x12}); // no packet
    default: return connection->Disconnect();
    }
}

void WildLogins::DoLoginAction()
{
    ConnectThroughProxies();
    RunFrames(RandomBelow(30));
    switch (RandomBelow(100)) // the ranges are percentages
    {
    case 0 ... 34: return void(GoOn());
    case 35 ... 59: return PressRandomButton();
    case 60 ... 66: return PressKey(Key::Back);
    case 67 ... 71: return PressKey(Key::Enter);
    case 72 ... 79: return RunFrames(RandomBelow(100));
    case 80 ... 84: return SendUnexpectedAnswer();
    case 85 ... 89: server.Web->Fault = DevServer::WebFault(RandomBelow(4)); return;
    case 90 ... 92: return IsPlaying() ? GameRequests::SendCommand("/logout") : void();
    default: return DisturbConnection();
    }
}

// Every wait has to end within two minutes, with something that the player can do.
void WildLogins::WaitInSilence()
{
    constexpr int Frames = 2600; // of 50 ms
    RunFrames(Frames);
    EXPECT_FALSE(ReachableButtons().empty()) << DescribeActions();
    const Ref<Object> intro = Scene::Find("Intro");
    EXPECT_FALSE(intro && intro->Find("Login/LoginPanel/Working/PanelLoginStatus")->ActiveInTree())
        << DescribeActions();
}

void WildLogins::CheckPlayer()
{
    const bool isSilent = std::ranges::find(actions, "lag 1000000000") != actions.end();
    if (isSilent && !IsPlaying()) WaitInSilence();
    toGame.SetLag(0);
    toAccount.SetLag(0);
    server.Web->Fault = DevServer::WebFault::Normal;
    server.Web->Delay = 0;
    if (isSilent) // what the servers have sent never arrives
    {
        toGame.Disconnect();
        toAccount.Disconnect();
        RunFrames(10); // until the client notices
    }
    for (int attempt = 1; attempt < MaxAttempts && !IsPlaying(); ++attempt)
    {
        if (!GoOn() && attempt % 10 == 0) PressKey(Key::Back); // something may cover the buttons
        RunFrames(10);
    }
    ASSERT_TRUE(IsPlaying() && !server.GameWorld.players.empty()) << DescribeActions();
    const std::string name = GamePlayer::Instance().GetName();
    EXPECT_EQ(name, server.GameWorld.players.back()->CurrentCharacter()->info.Name) << DescribeActions();
    if (!expected.empty()) EXPECT_EQ(name, expected) << DescribeActions();
    EXPECT_THAT(TakeExceptions(), testing::IsEmpty()) << DescribeActions();
}
}

TEST_F(WildLogins, DISABLED_SelectedCharacterEnters)
{
    constexpr int ActionCount = 60;
    for (const int seed : Seeds())
    {
        random.seed(unsigned(seed));
        actions = {fmt::format("player {}", seed)};
        expected.clear();
        for (int i = 0; i < ActionCount; ++i)
            DoLoginAction();
        CheckPlayer();
        if (HasFailure()) return;
        GameRequests::SendCommand("/logout");
        RunFrames(300);
    }
}
