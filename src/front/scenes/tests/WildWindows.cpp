#include "WildPlayersTest.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "server/Console.h"
#include "server/world/Fights.h"
#include "ui/Label.h"
#include "ui/slots/UISlot.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr const char* MenuButton = "MainUI/Canvas/Layout/RightTop/PanelMenuTop/ButtonMenu";
constexpr const char* Joystick = "MainUI/CanvasTouch/Controls/Joystick";
constexpr int Npcs[] = {9001, 9002, 9003, 9005, 9006, 9007, 9010, 9011, 20016};

// Players who open windows and press buttons in them, while their character dies, travels and logs out, and the
// connection is disturbed.
struct WildWindows : WildPlayers
{
    void SetUp() override
    {
        WildPlayers::SetUp();
        ASSERT_TRUE(ReturnsToWorld());
        RunFrames(100);
        hud = ShownObjects();
    }
    void RunOnServer(const std::string& command)
    {
        actions.push_back("server " + command + " " + DevServer::RunCommand(server, command));
    }
    DevServer::GameConnection* PlayerOnServer() const // null while nobody is in the game
    {
        const auto& players = server.GameWorld.players;
        return players.empty() ? nullptr : players.back();
    }

    // ---- windows
    static std::set<std::string> ShownObjects(); // paths of all that stands on the canvases
    std::string OpenWindows() const;             // the same, without what is always shown
    std::vector<Ref<Object>> ButtonsInWindows() const;
    void OpenWindow(std::string_view button); // of the row at the top or of the menu
    bool CloseWindows();                      // with the Back key

    // ---- random actions
    const auto& OneOf(const auto& all) { return all[size_t(RandomBelow(int(std::size(all))))]; }
    void OpenRandomWindow();
    void PressInWindow();
    void MeetSomebody();
    void ChangeSomething(); // on the server
    void DoWindowAction();
    void Settle(); // ends all disturbances

    // ---- checks
    std::string CompareBag() const; // returns what differs from the server's; empty = nothing
    bool Walks();
    bool Fights();
    void CheckPlayer();

    std::set<std::string> hud; // paths of what is always shown
};

std::set<std::string> WildWindows::ShownObjects()
{
    std::set<std::string> paths;
    const Ref<Object> main = Scene::Find("MainUI");
    for (const char* name :
         {"CanvasHud", "Canvas", "Canvas1", "Canvas2/PopupList", "Canvas2/PanelPopup", "CanvasLayoutCustomizer",
          "CanvasObserver", "CanvasBuildGuilding", "CanvasDeath", "Canvas3"})
        if (const Ref<Object> canvas = main ? main->Find(name) : Ref<Object>(); canvas && canvas->ActiveInTree())
            for (const auto& child : canvas->Children())
                // The prompts of guilds are children of an object that is always active.
                if (child->Active() && (child->Name != "GuildPrompts" || child->FindInChildren<Label>()))
                    paths.insert(fmt::format("MainUI/{}/{}", name, child->Name));
    return paths;
}

std::string WildWindows::OpenWindows() const
{
    std::string text;
    for (const std::string& path : ShownObjects())
        if (!hud.contains(path)) text += path + " ";
    return text;
}

std::vector<Ref<Object>> WildWindows::ButtonsInWindows() const
{
    std::vector<Ref<Object>> buttons = ReachableButtons();
    std::erase_if(buttons, [this](const Ref<Object>& button) {
        const std::string path = PathOf(button);
        return path.starts_with("MainUI/CanvasTouch/") ||
               std::ranges::any_of(hud, [&](const std::string& shown) { return path.starts_with(shown); });
    });
    return buttons;
}

void WildWindows::OpenWindow(std::string_view button)
{
    for (const bool usesMenu : {false, true})
    {
        const Ref<Object> menu = usesMenu ? FindReachable(MenuButton) : Ref<Object>();
        if (menu) Tap(menu);
        RunFrames(menu ? 10 : 0);
        const auto buttons = ReachableButtons();
        const auto found = std::ranges::find(buttons, button, [](const Ref<Object>& one) { return one->Name; });
        if (found == buttons.end()) continue;
        actions.push_back("open " + std::string(button));
        return Tap(*found);
    }
}

bool WildWindows::CloseWindows()
{
    constexpr int MaxWindows = 30;
    // The quests and the atlas open inside panels that are always shown, but they cover the joystick.
    const auto isStickCovered = [] { return !FindReachable(Joystick); };
    for (int i = 0; i < MaxWindows && (!OpenWindows().empty() || isStickCovered()); ++i)
    {
        PressKey(Key::Back);
        RunFrames(12);
    }
    return OpenWindows().empty();
}

// ---- random actions

void WildWindows::OpenRandomWindow()
{
    if (RandomBelow(2)) return RunOnServer(fmt::format("click {}", OneOf(Npcs)));
    if (const Ref<Object> menu = FindReachable(MenuButton); menu && RandomBelow(2)) Tap(menu);
    RunFrames(5);
    std::vector<Ref<Object>> buttons = ReachableButtons();
    std::erase_if(buttons, [](const auto& button) { return PathOf(button).find("/PanelMenu") == std::string::npos; });
    if (buttons.empty()) return;
    const Ref<Object>& button = OneOf(buttons);
    actions.push_back("open " + PathOf(button));
    Tap(button);
}

void WildWindows::PressInWindow()
{
    const auto buttons = ButtonsInWindows();
    if (buttons.empty()) return;
    const Ref<Object>& button = OneOf(buttons);
    actions.push_back("press " + PathOf(button));
    Tap(button);
}

void WildWindows::MeetSomebody()
{
    GameRequests& requests = GameRequests::Instance();
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
        if (const uint32_t vid = entity->GetVID(); entity->IsPC() && !entity->IsMain())
        {
            const int kind = RandomBelow(4);
            actions.push_back(fmt::format("meet {} {}", vid, kind));
            if (kind == 0) requests.SendExchangeStartPacket(vid);
            if (kind == 1) requests.SendPartyInvitePacket(vid);
            if (kind == 2) requests.SendGuildAddMemberPacket(vid);
            if (kind == 3) GameRequests::SendCommand(fmt::format("/view_equip {}", vid));
            return;
        }
}

void WildWindows::ChangeSomething()
{
    static constexpr const char* Commands[] = {"quest 2",
                                               "whisper Ilveth hello",
                                               "say hello there",
                                               "notice A notice",
                                               "mail A letter",
                                               "give 27001 5",
                                               "give 55001",
                                               "point GOLD 5",
                                               "point GOLD 5000000",
                                               "affect POISON 100",
                                               "affect STUN 5",
                                               "confirm Do you follow me?",
                                               "script Hello.[NEXT]",
                                               "command halloween_event 1",
                                               "command halloween_event 0",
                                               "command event okey 1",
                                               "command cards open",
                                               "command ObserverMode 1",
                                               "command ObserverMode 0",
                                               "command timer_start 50",
                                               "command messenger_auth Brakka",
                                               "command ShowMeMallPassword",
                                               "command RefineFailed",
                                               "send PacketGCLoverInfo Name=Ilveth LovePoint=60",
                                               "send PacketGCPartyInvite LeaderPID=501",
                                               "send PacketGCRequestMakeGuild"};
    RunOnServer(OneOf(Commands));
}

void WildWindows::DoWindowAction()
{
    static constexpr const char* Places[] = {"map_a1/square", "map_b1/square", "map_a1/field-1", "map_a1/guild-1"};
    ConnectThroughProxies();
    RunFrames(RandomBelow(20));
    const DevServer::GameConnection* player = PlayerOnServer();
    if (!Scene::Find("MainUI") || !player) return void(TapNextStep());
    switch (RandomBelow(100)) // the ranges are percentages
    {
    case 0 ... 24: return OpenRandomWindow();
    case 25 ... 64: return PressInWindow();
    case 65 ... 69: return PressKey(Key::Back);
    case 70 ... 73: return DragRandomly();
    case 74 ... 77: Type(RandomBelow(2) ? "000000" : "Ilveth"); return PressKey(Key::Enter);
    case 78 ... 80: return MeetSomebody();
    case 81 ... 85: return ChangeSomething();
    case 86 ... 87: return RunOnServer(fmt::format("kill {}", player->CurrentCharacter()->Vid()));
    case 88 ... 90: return RunOnServer(fmt::format("warp {}", OneOf(Places)));
    case 91 ... 96: return void(TapNextStep());
    case 97: return GameRequests::SendCommand("/logout");
    default: return DisturbConnection();
    }
}

void WildWindows::Settle()
{
    toGame.SetLag(0);
    toAccount.SetLag(0);
    // With so much lag, packets on their way would never arrive. A new connection starts without them.
    const bool wasSilent = std::ranges::find(actions, "lag 1000000000") != actions.end();
    if (wasSilent) toGame.Disconnect();
    RunFrames(150);
    ASSERT_TRUE(ReturnsToWorld()) << DescribeActions();
    RunFrames(100);
}

// ---- checks

std::string WildWindows::CompareBag() const
{
    const DevServer::Character& character = *PlayerOnServer()->CurrentCharacter();
    const GamePlayer& player = GamePlayer::Instance();
    std::string differences;
    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
    {
        const auto found = character.items.Items.find(cell);
        const GameItemData expected = found == character.items.Items.end() ? GameItemData() : found->second,
                           &shown = *player.GetItemData({INVENTORY, cell});
        if (shown.Vnum != expected.Vnum || shown.Count != expected.Count || shown.Sockets != expected.Sockets)
            differences += fmt::format("{} {} instead of {} {} in cell {}, ", shown.Count, shown.Vnum, expected.Count,
                                       expected.Vnum, cell);
    }
    const int32_t gold = player.GetStatus(POINT_GOLD), expectedGold = character.points[POINT_GOLD];
    return gold == expectedGold ? differences : fmt::format("{}{} gold instead of {}", differences, gold, expectedGold);
}

bool WildWindows::Walks()
{
    constexpr float StickRadius = 70, MinDistance = 1;
    const Ref<Object> stick = FindReachable(Joystick);
    const auto position = [this] { return PlayerOnServer()->Body().PositionAt(DevServer::Now()); };
    const glm::vec2 start = position();
    // Something may stand in the way.
    for (const glm::vec2 direction : {glm::vec2(0, 1), glm::vec2(1, 0), glm::vec2(0, -1), glm::vec2(-1, 0)})
    {
        if (!stick) return false;
        Finger finger;
        finger.Down(stick);
        finger.Move(CentreOf(stick) + direction * StickRadius);
        RunFrames(30);
        finger.Up();
        RunFrames(10);
        if (glm::distance(position(), start) > MinDistance) return true;
    }
    return false;
}

bool WildWindows::Fights()
{
    constexpr uint32_t Dog = 101;
    RunOnServer("warp map_a1/field-1"); // there are no fights in villages
    RunFrames(40);
    if (!ReturnsToWorld()) return false;
    RunFrames(40);
    RunOnServer(fmt::format("spawn {} 3", Dog));
    RunFrames(20);
    const auto isHurt = [this](const Ref<IGameEntity>& entity) {
        const DevServer::WorldEntity* dog = server.GameWorld.FindEntity(entity->GetVID());
        return entity->GetRace() == Dog && (!dog || dog->health < dog->maxHealth);
    };
    Finger finger;
    finger.Down(FindReachable("MainUI/CanvasHud/ButtonAttack"));
    bool hasHit = false;
    for (int i = 0; i < 30 && !hasHit; ++i)
    {
        RunFrames(10);
        hasHit = std::ranges::any_of(CharacterManager::Instance().GetEntities(), isHurt);
    }
    finger.Up();
    return hasHit;
}

void WildWindows::CheckPlayer()
{
    ASSERT_NO_FATAL_FAILURE(Settle());
    EXPECT_TRUE(CloseWindows()) << "still open: " << OpenWindows() << "\n" << DescribeActions();
    ASSERT_TRUE(IsPlaying() && PlayerOnServer()) << DescribeActions();
    EXPECT_EQ(CompareBag(), "") << DescribeActions();
    EXPECT_TRUE(Walks()) << DescribeActions();
    EXPECT_TRUE(Fights()) << DescribeActions();
    EXPECT_THAT(TakeExceptions(), testing::IsEmpty()) << DescribeActions();
}

// ---- what the next player sees

using Texts = std::map<std::string, std::string>; // by path, with the items in slots

void ReadTexts(const Object& parent, const std::string& path, Texts& texts)
{
    for (const auto& child : parent.Children())
    {
        const bool isWorld = child->Name == "PanelHUD"; // names over characters
        if (!child->Active() || isWorld) continue;
        std::string childPath = path + "/" + child->Name;
        while (texts.contains(childPath))
            childPath += "+"; // siblings may share a name
        std::string& text = texts[childPath];
        if (const Ref<Label> label = child->Get<Label>()) text = label->ShownText();
        if (const Ref<UISlot> slot = child->Get<UISlot>()) text += fmt::format("item {}", slot->GetItemIndex());
        const bool isTimeLeft = child->Name.starts_with("Expir");
        if (isTimeLeft) text = "";
        ReadTexts(*child, childPath, texts);
    }
}

struct NextPlayers : WildWindows
{
    void LogOut()
    {
        GameRequests::SendCommand("/logout");
        const auto returnsToLogin = [] { // the game tells the player first, as no button was pressed
            if (const Ref<Object> ok = FindReachable("MainUI/Canvas3/Lost/Dialog/Buttons/ButtonOk")) Tap(ok);
            return bool(Scene::Find("Intro"));
        };
        ASSERT_TRUE(RunUntil(returnsToLogin, 20000));
        RunFrames(100);
    }
    void LogIn(const std::string& account)
    {
        scene = Scene::Find("Intro")->Get<SceneIntro>();
        ASSERT_TRUE(RunUntil([this] { return Shows("Login") && Alpha() == 0; }, 20000));
        for (const char* field : {"Username", "Password"})
            Find(fmt::format("Login/LoginPanel/Content/{}", field))->Get<InputField>()->Set(account);
        ConnectThroughProxies();
        Press("Login/LoginPanel/Content/ButtonSubmit");
        ASSERT_TRUE(RunUntil([this] { return Shows("CharacterSelect") && Alpha() == 0; }));
        Press("CharacterSelect/ButtonPlay");
        ASSERT_TRUE(RunUntil([] { return IsPlaying(); }, 20000));
        RunFrames(200);
    }
    template<class T> static void DeleteSingleton() // for those that outlive the application
    {
        if (T::Instantiated()) delete &T::Instance();
    }
    void RestartProgram()
    {
        Application::DestroyObjects();
        DeleteSingleton<GameData>();
        DeleteSingleton<GameGuild>();
        DeleteSingleton<GameMessenger>();
        Frames(1);
        Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"));
        OpenLogin();
    }
    Texts ReadAllWindows();
};

Texts NextPlayers::ReadAllWindows()
{
    Texts texts;
    const auto read = [&texts](const std::string& window) {
        for (const char* canvas : {"CanvasHud", "Canvas", "Canvas1", "Canvas2", "Canvas3"})
            ReadTexts(*Scene::Find("MainUI")->Find(canvas), window + ": " + canvas, texts);
        RunFrames(1);
    };
    read("HUD");
    const auto readAndClose = [&](const std::string& window) {
        RunFrames(60);
        read(window);
        EXPECT_TRUE(CloseWindows()) << OpenWindows();
    };
    for (const char* button : {"ButtonCharacter", "ButtonGear", "ButtonCostume", "ButtonGuild", "ButtonMailBox",
                               "ButtonDailyEvent", "ButtonOfflineShop", "ButtonAutoPotion", "ButtonInventory",
                               "ButtonQuest", "ButtonMessenger", "ButtonNotification", "ButtonChat"})
    {
        OpenWindow(button);
        readAndClose(button);
    }
    for (const int npc : Npcs)
    {
        RunOnServer(fmt::format("click {}", npc));
        readAndClose(std::to_string(npc));
    }
    return texts;
}
}

TEST_F(WildWindows, DISABLED_PlayerCanGoOn)
{
    constexpr int ActionCount = 100;
    for (const int seed : Seeds())
    {
        random.seed(unsigned(seed));
        actions = {fmt::format("player {}", seed)};
        for (int i = 0; i < ActionCount; ++i)
            DoWindowAction();
        CheckPlayer();
        if (HasFailure()) return;
    }
}

// Another account must see the same as in a program that has just been started.
TEST_F(NextPlayers, DISABLED_SeeNothingOfPreviousOne)
{
    constexpr int ActionCount = 50;
    DevServer::World& world = server.GameWorld;
    DevServer::Account &first = *world.FindAccount("corvane"), &second = *world.FindAccount("newcomer");
    second.characters[0] = std::exchange(first.characters[1], {});
    second.empire = first.empire;
    world.monsters.spawns.clear();
    LogOut();
    LogIn("newcomer");
    ReadAllWindows(); // some differ the first time
    LogOut();
    RestartProgram();
    LogIn("newcomer");
    const Texts expected = ReadAllWindows();
    for (const int seed : Seeds())
    {
        random.seed(unsigned(seed));
        actions = {fmt::format("player {}", seed)};
        LogOut();
        LogIn("corvane");
        for (int i = 0; i < ActionCount; ++i)
            RandomBelow(2) ? ChangeSomething() : DoWindowAction();
        Settle();
        LogOut();
        LogIn("newcomer");
        const Texts shown = ReadAllWindows();
        std::string differences;
        for (const auto& [path, text] : shown)
            if (const auto found = expected.find(path); found == expected.end() || found->second != text)
                differences += fmt::format("{} = {}\n", path, text);
        ASSERT_EQ(differences, "") << DescribeActions();
    }
}
