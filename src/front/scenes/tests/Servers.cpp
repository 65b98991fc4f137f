#include "IntroTest.h"
#include "ui/Toggle.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr auto SelectedServer = "Login/LoginPanel/CurrentServer/TextServerName"; // on the login screen
constexpr auto Popup = "Popup/ServerSelectPanel/ImageBackground";
constexpr auto Form = "Login/LoginPanel/Content", Status = "Login/LoginPanel/Working/PanelLoginStatus";
constexpr auto NothingSelected = "Choose a server and a channel";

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
    // Lists the texts of all entries, with their badges, such as "Brenn NEW". A star marks those that can't be
    // selected.
    static std::string Entries(const Ref<Object>& list, const char* text)
    {
        std::string entries;
        for (const auto& entry : list->Children())
        {
            if (!entry->Active()) continue;
            if (!entries.empty()) entries += ", ";
            entries += entry->Find(text)->Get<Label>()->Text();
            if (!entry->Get<Widget>()->Interactable) entries += "*";
            const Ref<Object> badge = entry->Find("ImageLabel");
            if (badge && badge->Active()) entries += " " + badge->Find("Text")->Get<Label>()->Text();
        }
        return entries;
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
    // Presses "login" while the channels are still loading. fault: how the web server replies to their request.
    void LogInBeforeChannelsArrive(DevServer::WebFault fault)
    {
        server.Web->Delay = 0.1;
        WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Additive));
        scene = Scene::Find("Intro")->Get<SceneIntro>();
        ASSERT_TRUE(RunUntil([this] { return Shows(Form); }, 20000));
        ASSERT_FALSE(Selection().GetGameServerChannel());
        server.Web->Fault = fault;
        Press(std::string(Form) + "/ButtonSubmit");
        EXPECT_TRUE(Shows(Status) && !Shows(Form) && !Shows(Popup));
        EXPECT_EQ(Text(std::string(Status) + "/Text"), "Connecting...");
    }
    static GameData& Selection() { return GameData::Instance(); }
    Ref<Object> regions, servers, channels; // the lists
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
    EXPECT_EQ(Text(SelectedServer), "Europe / Aurel - Channel 2");
    const auto channel = Selection().GetGameServerChannel();
    EXPECT_EQ(Preferences::Get("SelectedChannelId", ""), fmt::format("{}:{}", channel->IpAddress, channel->Port));
}

TEST_F(Servers, ChoosingServerDropsChannelOfAnother)
{
    OpenServers();
    const auto aurel = Selection().GetGameServer();
    ASSERT_TRUE(aurel && Selection().GetGameServerChannel());
    Selection().Notices.resize(1); // a notice that concerns only Aurel
    Choose("Brenn");
    EXPECT_FALSE(Selection().GetGameServerChannel());
    EXPECT_TRUE(Selection().Notices.empty());
    EXPECT_EQ(Entries(channels, "TextServerName"), "") << "Aurel's channels shouldn't be offered for Brenn";
    ASSERT_TRUE(HasChannels("Channel 1, Channel 2*"));
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_EQ(Text(SelectedServer), NothingSelected);
    EXPECT_EQ(Selection().GetGameServer()->Name, "Brenn");
    Press("Login/LoginPanel/Content/ButtonSubmit"); // asks for a channel first
    EXPECT_TRUE(Shows(Popup));

    Choose("Asia"); // its only server is in maintenance
    ASSERT_TRUE(HasChannels("Channel 1*"));
    Selection().GetGameRegion()->ServerGroups.clear();
    Choose("Europe");
    EXPECT_EQ(Selection().GetGameServer(), aurel);
    EXPECT_EQ(Entries(channels, "TextServerName"), "Channel 1, Channel 2, Channel 3, Channel 4 VIP")
        << "the last known channels should be shown";

    Choose("Asia");
    EXPECT_FALSE(List("ListView")->Active());
    EXPECT_TRUE(List("TextPreparing")->Active());
    EXPECT_FALSE(Selection().GetGameServer());
}

TEST_F(Servers, ServerOpensWhenMaintenanceEnds)
{
    OpenServers();
    Choose("Asia");
    ASSERT_TRUE(HasChannels("Channel 1*"));
    Json& cassia = server.GameWorld.web["regions"]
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
    ChooseChannel(Selection().GetGameServer()->Channels.front());
    Press(std::string(Popup) + "/ButtonClose");
    const std::string chosen = Text(SelectedServer);
    EXPECT_THAT(chosen, testing::StartsWith("Asia / "));
    Press("Login/LoginPanel/CurrentServer/Button");
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_EQ(Text(SelectedServer), chosen);

    Selection().SetGameRegion(nullptr); // as after a restart
    Press("Login/LoginPanel/CurrentServer/Button");
    EXPECT_EQ(Selection().GetGameRegion()->Name, "Asia");
}

TEST_F(Servers, MissingChannelCanBeReplaced)
{
    OpenServers();
    Press(std::string(Popup) + "/ButtonClose");
    Preferences::Set("SelectedChannelId", "10.0.0.1:1");
    Selection().SetGameServerChannel(nullptr);
    scene->OnChannelCommandFinished2(/*channels=*/{}, /*serverSelected=*/true);
    EXPECT_EQ(Text(SelectedServer), NothingSelected);
    Press("Login/LoginPanel/CurrentServer/Button"); // with lists that already show the first region and server
    ASSERT_TRUE(HasChannels("Channel 1, Channel 2, Channel 3, Channel 4 VIP"));
    channels->Child(1)->Get<Button>()->Click(); // the first child is the template
    EXPECT_EQ(Text(SelectedServer), "Europe / Aurel - Channel 1");
}

TEST_F(Servers, SavedChannelIsRestored)
{
    OpenLogin();
    const auto channelsOfServer = Selection().GetGameServer()->Channels;
    const std::string second = fmt::format("{}:{}", channelsOfServer[1]->IpAddress, channelsOfServer[1]->Port);
    struct
    {
        std::string saved;        // address of the channel
        bool canJoin, isEmpty;    // whether the server can be joined, and whether it has no channels
        const char* selectedText; // on the login screen; null = the list of servers opens instead
    } const rows[] = {
        {second, true, false, "Europe / Aurel - Channel"},
        {"10.0.0.1:1", true, false, NothingSelected}, // no longer exists
        {"10.0.0.1:1", false, false, nullptr},
        {"10.0.0.1:x", true, false, nullptr},          // can't be read
        {"", true, false, "Europe / Aurel - Channel"}, // a random one
        {"", true, true, nullptr},
    };
    const auto region = Selection().GetGameRegion();
    const auto server = Selection().GetGameServer();
    for (const auto& row : rows)
    {
        Selection().SetGameRegion(region);
        Selection().SetGameServer(server);
        Selection().SetGameServerChannel(nullptr);
        Preferences::Set("SelectedChannelId", row.saved);
        scene->OnChannelCommandFinished2(row.isEmpty ? decltype(channelsOfServer)() : channelsOfServer, row.canJoin);
        EXPECT_EQ(Shows(Popup), !row.selectedText) << row.saved;
        if (row.selectedText)
            EXPECT_THAT(Text(SelectedServer), testing::StartsWith(row.selectedText)) << row.saved;
        else
            Press(std::string(Popup) + "/ButtonClose");
    }
}

TEST_F(Servers, EarlyLoginWaitsForChannels)
{
    LogInBeforeChannelsArrive(DevServer::WebFault::Normal);
    EXPECT_TRUE(RunUntil([this] { return Shows("CharacterSelect"); }));
}

TEST_F(Servers, EarlyLoginWithoutChannelsAsksForServer)
{
    LogInBeforeChannelsArrive(DevServer::WebFault::Wrong);
    EXPECT_TRUE(RunUntil([this] { return Shows(Popup); }));
    Press(std::string(Popup) + "/ButtonClose");
    EXPECT_TRUE(Shows(Form) && !Shows(Status));
}
