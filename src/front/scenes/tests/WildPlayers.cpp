#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "session/GameNetworkStream.h"
#include "testing/FaultyProxy.h"
#include "ui/Toggle.h"
#include "web/Browser.h"
#include "webapi/ApiDecryption.h"
#include "world/MapConfig.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::FaultyProxy;

namespace
{
struct NoBrowser final : BrowserSource
{
    NoBrowser() { Browser::Use(*this); }
    ~NoBrowser() override { Browser::UseSystem(); }
    bool Open(const std::string&) override { return true; }
};

// A player who taps at random, from the login into the world and back, while answers come late and connections are cut.
struct WildPlayers : IntroTest
{
    WildPlayers() { server.ProxyPort = toGame.Port(); }

    void SetUp() override
    {
        Open();
        API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
    }
    void UseRelays() const // again after another server was chosen
    {
        if (const auto chosen = GameData::Instance().GetGameServer()) chosen->AuthPort = toAccount.Port();
        if (const auto chosen = GameData::Instance().GetGameServerChannel()) chosen->Port = toGame.Port();
    }

    // ---- random actions

    int Any(int count) { return std::uniform_int_distribution(0, count - 1)(chance); }
    glm::vec2 AnyPlace() { return {Any(1280), Any(720)}; }
    static std::vector<Ref<Object>> Buttons() // those that a finger can reach
    {
        std::vector<Ref<Object>> all;
        for (const Ref<Widget>& widget : Scene::FindAll<Widget>())
            if (dynamic_cast<ClickHandler*>(&*widget) && EventSystem::IsReachable(*widget->Host()))
                all.push_back(widget->Host());
        return all;
    }
    static void Pass(int frames)
    {
        for (; frames > 0; --frames)
        {
            Clock::Skip(0.05); // for the server, too
            Frames(1, 0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    void TapAnyButton()
    {
        const auto all = Buttons();
        if (all.empty()) return;
        const Ref<Object> chosen = all[size_t(Any(int(all.size())))];
        done.push_back("tap " + PathOf(chosen));
        Tap(chosen);
    }
    void Drag()
    {
        Finger finger{.id = Any(2)};
        const glm::vec2 from = AnyPlace(), to = AnyPlace();
        done.push_back(fmt::format("drag {:.0f} {:.0f} {:.0f} {:.0f}", from.x, from.y, to.x, to.y));
        finger.Down(from);
        finger.Move((from + to) * 0.5f);
        Pass(Any(10));
        finger.Move(to);
        finger.Up();
    }
    void Press()
    {
        const Key key = Key(Any(int(Key::Count)));
        done.push_back("key " + std::string(EnumName(key)));
        Input::Post({.kind = InputEvent::KeyDown, .key = key});
        Pass(1 + Any(10));
        Input::Post({.kind = InputEvent::KeyUp, .key = key});
    }
    void Trouble()
    {
        constexpr double Lags[] = {0, 0, 0.2, 1, 5, 1e9}; // seconds; 1e9 = silent
        if (!Any(2))
        {
            done.push_back("cut");
            return (Any(4) ? toGame : toAccount).Cut();
        }
        const double lag = Lags[Any(std::size(Lags))];
        done.push_back(fmt::format("lag {}", lag));
        toGame.SetLag(lag);
        toAccount.SetLag(lag);
        server.Web->Delay = std::min(lag, 100.0);
    }
    void DoAnything()
    {
        UseRelays();
        switch (const int what = Any(100); what)
        {
        case 0 ... 14: return void(TapNext());
        case 15 ... 49: return TapAnyButton();
        case 50 ... 64: return Tap(AnyPlace());
        case 65 ... 72: return Drag();
        case 73 ... 82: return Press();
        case 83 ... 86: return Type(Any(2) ? "Wren" : "ß\x01 <b>");
        case 87 ... 94: return Pass(Any(80));
        default: return Trouble();
        }
    }
    void Tap(glm::vec2 place)
    {
        done.push_back(fmt::format("tap {:.0f} {:.0f}", place.x, place.y));
        Finger finger;
        finger.Down(place);
        finger.Up();
    }
    static void Tap(const Ref<Object>& object) { Platform::Testing::Tap(object); }

    // ---- back into the world

    static std::string PathOf(const Ref<Object>& object)
    {
        const Ref<Object> above = object->Parent();
        return above && !above->Name.empty() ? PathOf(above) + "/" + object->Name : object->Name;
    }
    static Ref<Object> Shown(std::string_view path) // null unless a finger can reach it
    {
        const auto slash = path.find('/');
        const Ref<Object> root = Scene::Find(path.substr(0, slash)),
                          found = root ? root->Find(path.substr(slash + 1)) : Ref<Object>();
        return found && found->ActiveInTree() && EventSystem::IsReachable(*found) ? found : Ref<Object>();
    }
    static void Fill(std::string_view path, std::string_view text)
    {
        if (const Ref<Object> field = Shown(path)) field->Get<InputField>()->Set(std::string(text));
    }
    static bool Plays()
    {
        const Ref<Object> main = Scene::Find("MainUI");
        const Ref<IGameEntity> hero = CharacterManager::Instance().GetMainEntity();
        return main && !main->Find("CanvasLoading/PanelLoading")->Active() &&
               GameNetworkStream::Instance().GetPhase() == Phase_Game && hero && !hero->IsDead() && !hero->IsSoul() &&
               Shown("MainUI/CanvasHud/ButtonAttack");
    }
    bool TapFirstChannel()
    {
        const std::string list = "Intro/Popup/ServerSelectPanel/ImageBackground/";
        for (const char* part :
             {"ImageFrameServerRegion/Viewport/Content/1", "ListView/Scroll View/Viewport/Content/1"})
            if (const Ref<Object> entry = Shown(list + part)) Tap(entry);
        const Ref<Object> root = Scene::Find("Intro"),
                          channels = root
                                         ? root->Find(list.substr(6) + "ListView/Display1/Scroll View/Viewport/Content")
                                         : root;
        const Ref<Button> first = channels ? channels->InChildren<Button>() : Ref<Button>();
        if (!first || !EventSystem::IsReachable(*first->Host())) return false;
        done.push_back("next channel");
        Tap(first->Host());
        return true;
    }
    // Taps the button that leads on into the world, as a player would see it. Starts the game again if it was quit.
    bool TapNext()
    {
        UseRelays();
        if (TakeEvents().find("quit") != std::string::npos)
        {
            done.push_back("start");
            WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single));
            return true;
        }
        if (TapFirstChannel()) return true;
        Fill("Intro/Login/LoginPanel/Content/Username", "corvane");
        Fill("Intro/Login/LoginPanel/Content/Password", "corvane");
        Fill("Intro/CharacterName/CharNameModal/Background/InputName", fmt::format("Wild{}", ++names));
        for (const char* path :
             {"MainUI/Canvas3/Lost/Dialog/Buttons/ButtonOk", "Intro/Modal/CommonModal/Buttons/Button2",
              "Intro/Modal/CommonModal/Buttons/Button1", "Intro/CharacterName/CharNameModal/Buttons/Button2",
              "Intro/Login/LoginPanel/Content/ButtonSubmit", "Intro/Login/LoginPanel/PanelTapToStart/Button",
              "Intro/EmpireSelect/EmpireInfoPanel/ButtonSelect", "Intro/CharacterCreate/Right/ButtonCreate",
              "Intro/CharacterSelect/ButtonPlay", "MainUI/CanvasDeath/Layout/PopupRevive/ButtonTown",
              "MainUI/Canvas2/PanelPopup/PopupRevive/Dialog/Content/Buttons/ButtonRestartTown"})
            if (const Ref<Object> button = Shown(path))
            {
                done.push_back("next " + PathOf(button));
                Tap(button);
                return true;
            }
        for (const Ref<Object>& button : Buttons())
            // An NPC's question.
            if (button->Name.starts_with("Answer"))
            {
                done.push_back("next " + PathOf(button));
                Tap(button);
                return true;
            }
        return false;
    }
    static constexpr int Patience = 400; // attempts, one each half second; a silent server takes a minute
    bool ComesBack()
    {
        toGame.SetLag(0);
        toAccount.SetLag(0);
        server.Web->Delay = 0;
        done.push_back("come back");
        for (int looks = 0, idle = 0; looks < Patience; ++looks)
        {
            if (Plays()) return true;
            idle = TapNext() ? 0 : idle + 1;
            // Something may cover the buttons.
            if (idle % 10 == 9)
            {
                done.push_back("back");
                PressKey(Key::Back);
            }
            Pass(10);
        }
        return false;
    }
    std::string Story()
    {
        std::string all;
        for (size_t i = done.size() > 60 ? done.size() - 60 : 0; i < done.size(); ++i)
            all += done[i] + "\n";
        for (const Ref<Object>& button : Buttons())
            all += "shown: " + PathOf(button) + "\n";
        return all;
    }

    FaultyProxy toAccount{server.AccountPort(), SIZE_MAX, SIZE_MAX}, toGame{server.GamePort(), SIZE_MAX, SIZE_MAX};
    FakeDevice device;
    NoBrowser browser;
    std::mt19937 chance;
    std::vector<std::string> done;
    int names = 0;
};
}

// After the tap on Play, only some bytes of the server arrive. Then it is silent forever, or the connection is cut.
TEST_F(WildPlayers, PlayerReturnsAfterCutOnTheWay)
{
    constexpr double Forever = 1e9;
    for (const auto& [bytes, delay] : {std::pair<size_t, double>{60, Forever}, {500, 0}, {2000, 0}})
    {
        const std::string where = fmt::format("after {} bytes, {}", bytes, delay ? "silent" : "gone");
        const FaultyProxy onTheWay(server.GamePort(), SIZE_MAX, bytes, delay);
        server.ProxyPort = onTheWay.Port();
        for (int looks = 0; looks < Patience && !Shown("Intro/CharacterSelect/ButtonPlay"); ++looks)
        {
            TapNext();
            Pass(10);
        }
        Pass(40); // the list has faded in
        ASSERT_TRUE(TapNext()) << where;
        server.ProxyPort = toGame.Port();
        Pass(delay ? 1300 : 200); // the player is told after a minute
        EXPECT_FALSE(Plays() || Shown("Intro/CharacterSelect/ButtonPlay")) << where;
        ASSERT_TRUE(ComesBack()) << where << Story();
        toGame.Cut();
    }
}

// CORVANE_WILD=40,100 runs the seeds 40 to 100, with more actions each.
TEST_F(WildPlayers, RandomPlayerAlwaysReturnsToWorld)
{
    int first = 1, last = 1, actions = 60;
    if (const char* given = std::getenv("CORVANE_WILD"))
    {
        std::sscanf(given, "%d,%d", &first, &last);
        actions = 100;
    }
    for (int seed = first; seed <= last; ++seed)
    {
        chance.seed(unsigned(seed));
        done = {fmt::format("player {}", seed)};
        for (int i = 0; i < actions; ++i)
            DoAnything();
        ASSERT_TRUE(ComesBack()) << Story();
        for (const std::string& line : log.Take())
            if (actions > 60 && line.find("rror") != line.npos) std::printf("player %d: %s\n", seed, line.c_str());
    }
}
