#include "IntroTest.h"
#include "ui/Toggle.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr auto Line = "Login/LoginPanel/CurrentServer/TextServerName",
               Popup = "Popup/ServerSelectPanel/ImageBackground";
constexpr auto Form = "Login/LoginPanel/Content", Status = "Login/LoginPanel/Working/PanelLoginStatus";
constexpr auto Nothing = "Choose a server and a channel";

struct Servers : IntroTest
{
    Ref<Object> List(const char* path) const { return Find(Popup)->Find(path); }
    // Chooses the region or server with this name.
    void Choose(const char* name) const
    {
        for (const auto& [list, text] : {std::pair(regions, "TextRegionName"), {servers, "TextServerName"}})
            for (const auto& row : list->Children())
                if (row->Active() && row->Find(text)->Get<Label>()->Text() == name) row->Get<Toggle>()->Set(true);
        Frames(1);
    }
    // Lists the texts of all entries. A star marks those that can't be chosen.
    static std::string Entries(const Ref<Object>& list, const char* text)
    {
        std::string all;
        for (const auto& entry : list->Children())
            if (entry->Active())
                all += (all.empty() ? "" : ", ") + entry->Find(text)->Get<Label>()->Text() +
                       (entry->Get<Widget>()->Interactable ? "" : "*") +
                       (entry->Find("ImageLabel") && entry->Find("ImageLabel")->Active()
                            ? " " + entry->Find("ImageLabel/Text")->Get<Label>()->Text()
                            : "");
        return all;
    }
    bool HasChannels(const char* expected) const
    {
        return RunUntil([=, this] { return Entries(channels, "TextServerName") == expected; });
    }
    void OpenServers()
    {
        OpenLogin();
        Press("Login/LoginPanel/CurrentServer/Button");
        regions = List("ImageFrameServerRegion/Viewport/Content");
        servers = List("ListView/Scroll View/Viewport/Content");
        channels = List("ListView/Display1/Scroll View/Viewport/Content");
        Frames(1);
    }
    // Presses "login" while the channels are still loading; manner: how the web server answers.
    void LogInAtOnce(DevServer::WebFault manner)
    {
        server.Web->Delay = 0.1;
        WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Additive));
        scene = Scene::Find("Intro")->Get<SceneIntro>();
        ASSERT_TRUE(RunUntil([this] { return Shows(Form); }, 20000));
        ASSERT_FALSE(Chosen().GetGameServerChannel());
        server.Web->Fault = manner;
        Press(std::string(Form) + "/ButtonSubmit");
        EXPECT_TRUE(Shows(Status) && !Shows(Form) && !Shows(Popup));
        EXPECT_EQ(Text(std::string(Status) + "/Text"), "Connecting...");
    }
    GameData& Chosen() const { return GameData::Instance(); }
    Ref<Object> regions, servers, channels;
};
}

TEST_F(Servers, PlayerChoosesServerAndChannel)
{
    OpenServers();
    EXPECT_EQ(Entries(regions, "TextRegionName"), "Europe, Asia");
    EXPECT_EQ(Entries(servers, "TextServerName"), "Aurel, Brenn NEW");
    ASSERT_TRUE(HasChannels("Channel 1, Channel 2, Channel 3, Channel 4 VIP"));
    channels->Child(2)->Get<Button>()->Click(); // the first child is the template
    EXPECT_FALSE(Shows(Popup));
    EXPECT_EQ(Text(Line), "Europe / Aurel - Channel 2");
    const auto channel = Chosen().GetGameServerChannel();
    EXPECT_EQ(Preferences::Get("SelectedChannelId", ""), fmt::format("{}:{}", channel->IpAddress, channel->Port));
}

TEST_F(Servers, ChoosingServerDropsChannelOfAnother)
{
    OpenServers();
    const auto aurel = Chosen().GetGameServer();
    ASSERT_TRUE(aurel && Chosen().GetGameServerChannel());
    Chosen().Notices.resize(1); // a notice that concerns only Aurel
    Choose("Brenn");
    EXPECT_FALSE(Chosen().GetGameServerChannel());
    EXPECT_TRUE(Chosen().Notices.empty());
    EXPECT_EQ(Entries(channels, "TextServerName"), "") << "Aurel's channels shouldn't be offered for Brenn";
    ASSERT_TRUE(HasChannels("Channel 1, Channel 2*"));
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_EQ(Text(Line), Nothing);
    EXPECT_EQ(Chosen().GetGameServer()->Name, "Brenn");
    Press("Login/LoginPanel/Content/ButtonSubmit"); // asks for a channel first
    EXPECT_TRUE(Shows(Popup));

    Choose("Asia"); // its only server is in maintenance
    ASSERT_TRUE(HasChannels("Channel 1*"));
    Chosen().GetGameRegion()->ServerGroups.clear();
    Choose("Europe");
    EXPECT_EQ(Chosen().GetGameServer(), aurel);
    EXPECT_EQ(Entries(channels, "TextServerName"), "Channel 1, Channel 2, Channel 3, Channel 4 VIP")
        << "the last known channels should be shown";

    Choose("Asia");
    EXPECT_FALSE(List("ListView")->Active());
    EXPECT_TRUE(List("TextPreparing")->Active());
    EXPECT_FALSE(Chosen().GetGameServer());
}

TEST_F(Servers, ServerOpensWhenMaintenanceEnds)
{
    OpenServers();
    Choose("Asia");
    ASSERT_TRUE(HasChannels("Channel 1*"));
    Json& cassia = server.Data.web["regions"]
                       .As<Json::Array>()
                       ->at(1)["groups"]
                       .As<Json::Array>()
                       ->at(0)["servers"]
                       .As<Json::Array>()
                       ->at(0);
    cassia["in_maintanance"] = false;
    cassia["channels"].As<Json::Array>()->at(0)["status"] = "EMPTY";
    EXPECT_TRUE(HasChannels("Channel 1"));
}

TEST_F(Servers, OpeningListKeepsChosenServer)
{
    OpenServers();
    Choose("Asia");
    ASSERT_TRUE(HasChannels("Channel 1*"));
    ChooseChannel(Chosen().GetGameServer()->Channels.front());
    Press(std::string(Popup) + "/ButtonClose");
    const std::string chosen = Text(Line);
    EXPECT_THAT(chosen, testing::StartsWith("Asia / "));
    Press("Login/LoginPanel/CurrentServer/Button");
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_EQ(Text(Line), chosen);

    Chosen().SetGameRegion(nullptr); // as after a restart
    Press("Login/LoginPanel/CurrentServer/Button");
    EXPECT_EQ(Chosen().GetGameRegion()->Name, "Asia");
}

TEST_F(Servers, MissingChannelCanBeReplaced)
{
    OpenServers();
    Press(std::string(Popup) + "/ButtonClose");
    Preferences::Set("SelectedChannelId", "10.0.0.1:1");
    Chosen().SetGameServerChannel(nullptr);
    scene->OnChannelCommandFinished2({}, true);
    EXPECT_EQ(Text(Line), Nothing);
    Press("Login/LoginPanel/CurrentServer/Button"); // with lists that already show the first region and server
    ASSERT_TRUE(HasChannels("Channel 1, Channel 2, Channel 3, Channel 4 VIP"));
    channels->Child(1)->Get<Button>()->Click(); // the first child is the template
    EXPECT_EQ(Text(Line), "Europe / Aurel - Channel 1");
}

TEST_F(Servers, SavedChannelIsRestored)
{
    OpenLogin();
    const auto all = Chosen().GetGameServer()->Channels;
    const std::string second = fmt::format("{}:{}", all[1]->IpAddress, all[1]->Port);
    struct
    {
        std::string saved;
        bool canJoin, isEmpty;
        const char* line; // null = the player has to choose
    } const rows[] = {
        {second, true, false, "Europe / Aurel - Channel"},
        {"10.0.0.1:1", true, false, Nothing}, // no longer exists
        {"10.0.0.1:1", false, false, nullptr},
        {"10.0.0.1:x", true, false, nullptr},
        {"", true, false, "Europe / Aurel - Channel"}, // a random one
        {"", true, true, nullptr},
    };
    const auto region = Chosen().GetGameRegion();
    const auto server = Chosen().GetGameServer();
    for (const auto& row : rows)
    {
        Chosen().SetGameRegion(region);
        Chosen().SetGameServer(server);
        Chosen().SetGameServerChannel(nullptr);
        Preferences::Set("SelectedChannelId", row.saved);
        scene->OnChannelCommandFinished2(row.isEmpty ? decltype(all)() : all, row.canJoin);
        EXPECT_EQ(Shows(Popup), !row.line) << row.saved;
        if (row.line)
            EXPECT_THAT(Text(Line), testing::StartsWith(row.line)) << row.saved;
        else
            Press(std::string(Popup) + "/ButtonClose");
    }
}

TEST_F(Servers, EarlyLoginWaitsForChannels)
{
    LogInAtOnce(DevServer::WebFault::Normal);
    EXPECT_TRUE(RunUntil([this] { return Shows("CharacterSelect"); }));
}

TEST_F(Servers, EarlyLoginWithoutChannelsAsksForServer)
{
    LogInAtOnce(DevServer::WebFault::Wrong);
    EXPECT_TRUE(RunUntil([this] { return Shows(Popup); }));
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_TRUE(Shows(Form) && !Shows(Status));
}
