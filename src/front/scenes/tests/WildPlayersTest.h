#pragma once
#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "session/GameNetworkStream.h"
#include "testing/FaultyProxy.h"
#include "ui/Toggle.h"
#include "web/Browser.h"
#include "webapi/ApiDecryption.h"
#include "world/MapConfig.h"
#include <random>

namespace GameMain::Testing
{
using DevServer::Testing::FaultyProxy;

struct IgnoringBrowser final : BrowserSource
{
    IgnoringBrowser() { Browser::Use(*this); }
    ~IgnoringBrowser() override { Browser::UseSystem(); }
    bool Open(const std::string&) override { return true; }
};

// A player who taps at random, from the login into the world and back, while answers come late and connections are cut.
struct WildPlayers : IntroTest
{
    WildPlayers()
    {
        server.ProxyPort = toGame.Port();
        Platform::Log::Written().Add(*this, [this](const LogEntry& entry) {
            const std::lock_guard hold(log.lock); // any thread may log
            if (entry.level == LogLevel::Exception) exceptions.emplace(entry.text);
        });
    }

    void SetUp() override
    {
        OpenLogin();
        // In the game, the scene PreIntro does this. The test begins after it.
        API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
    }
    // Must be called again after the player may have selected another server.
    void ConnectThroughProxies() const
    {
        if (const auto chosen = GameData::Instance().GetGameServer()) chosen->AuthPort = toAccount.Port();
        if (const auto chosen = GameData::Instance().GetGameServerChannel()) chosen->Port = toGame.Port();
    }

    // CORVANE_WILD=40,100 selects the seeds 40 to 100.
    static std::vector<int> Seeds()
    {
        int first = 1, last = 1;
        if (const char* given = std::getenv("CORVANE_WILD")) std::sscanf(given, "%d,%d", &first, &last);
        std::vector<int> seeds;
        for (int seed = first; seed <= last; ++seed)
            seeds.push_back(seed);
        return seeds;
    }
    std::set<std::string> TakeExceptions() // since the last call
    {
        const std::lock_guard hold(log.lock);
        return std::exchange(exceptions, {});
    }

    // ---- random actions

    int RandomBelow(int end) { return std::uniform_int_distribution(0, end - 1)(random); }
    glm::vec2 RandomPosition() { return {RandomBelow(1280), RandomBelow(720)}; }
    static std::vector<Ref<Object>> ReachableButtons() // those that a finger can reach
    {
        std::vector<Ref<Object>> all;
        for (const Ref<Widget>& widget : Scene::FindAll<Widget>())
            if (dynamic_cast<ClickHandler*>(&*widget) && EventSystem::IsReachable(*widget->Host()))
                all.push_back(widget->Host());
        return all;
    }
    static void RunFrames(int frames)
    {
        for (; frames > 0; --frames)
        {
            Clock::Skip(0.05); // also lets time pass for the server
            Frames(1, 0.05);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    void TapRandomButton()
    {
        const auto all = ReachableButtons();
        if (all.empty()) return;
        const Ref<Object> chosen = all[size_t(RandomBelow(int(all.size())))];
        actions.push_back("tap " + PathOf(chosen));
        Tap(chosen);
    }
    void DragRandomly()
    {
        Finger finger{.id = RandomBelow(2)};
        const glm::vec2 from = RandomPosition(), to = RandomPosition();
        actions.push_back(fmt::format("drag {:.0f} {:.0f} {:.0f} {:.0f}", from.x, from.y, to.x, to.y));
        finger.Down(from);
        finger.Move((from + to) * 0.5f);
        RunFrames(RandomBelow(10));
        finger.Move(to);
        finger.Up();
    }
    void PressRandomKey()
    {
        const Key key = Key(RandomBelow(int(Key::Count)));
        actions.push_back("key " + std::string(EnumName(key)));
        Input::Post({.kind = InputEvent::KeyDown, .key = key});
        RunFrames(1 + RandomBelow(10));
        Input::Post({.kind = InputEvent::KeyUp, .key = key});
    }
    void DisturbConnection()
    {
        constexpr double Lags[] = {0, 0, 0.2, 1, 5, 1e9}; // seconds; 1e9 = the servers are silent
        if (RandomBelow(2) == 0)
        {
            actions.push_back("cut");
            FaultyProxy& proxy = RandomBelow(4) == 0 ? toAccount : toGame;
            return proxy.Disconnect();
        }
        const double lag = Lags[RandomBelow(std::size(Lags))];
        actions.push_back(fmt::format("lag {}", lag));
        toGame.SetLag(lag);
        toAccount.SetLag(lag);
        server.Web->Delay = std::min(lag, 100.0); // 100 s are silence, too: requests time out earlier
    }
    void DoRandomAction()
    {
        ConnectThroughProxies();
        switch (RandomBelow(100)) // the ranges are percentages
        {
        case 0 ... 14: return void(TapNextStep());
        case 15 ... 49: return TapRandomButton();
        case 50 ... 64: return Tap(RandomPosition());
        case 65 ... 72: return DragRandomly();
        case 73 ... 82: return PressRandomKey();
        case 83 ... 86: return Type(RandomBelow(2) ? "Wren" : "ß\x01 <b>");
        case 87 ... 94: return RunFrames(RandomBelow(80));
        default: return DisturbConnection();
        }
    }
    void Tap(glm::vec2 position)
    {
        actions.push_back(fmt::format("tap {:.0f} {:.0f}", position.x, position.y));
        Finger finger;
        finger.Down(position);
        finger.Up();
    }
    static void Tap(const Ref<Object>& object) { Platform::Testing::Tap(object); }

    // ---- back into the world

    static std::string PathOf(const Ref<Object>& object)
    {
        const Ref<Object> parent = object->Parent();
        return parent && !parent->Name.empty() ? PathOf(parent) + "/" + object->Name : object->Name;
    }
    static Ref<Object> FindReachable(std::string_view path) // null unless a finger can reach it
    {
        const auto slash = path.find('/');
        const Ref<Object> root = Scene::Find(path.substr(0, slash)),
                          found = root ? root->Find(path.substr(slash + 1)) : Ref<Object>();
        return found && found->ActiveInTree() && EventSystem::IsReachable(*found) ? found : Ref<Object>();
    }
    static void Fill(std::string_view path, std::string_view text)
    {
        if (const Ref<Object> field = FindReachable(path)) field->Get<InputField>()->Set(std::string(text));
    }
    static bool IsPlaying()
    {
        const Ref<Object> main = Scene::Find("MainUI");
        const Ref<IGameEntity> character = CharacterManager::Instance().GetMainEntity();
        return main && !main->Find("CanvasLoading/PanelLoading")->Active() &&
               GameNetworkStream::Instance().GetPhase() == Phase_Game && character && !character->IsDead() &&
               !character->IsSoul() && FindReachable("MainUI/CanvasHud/ButtonAttack");
    }
    bool TapFirstChannel()
    {
        const std::string panel = "Intro/Popup/ServerSelectPanel/ImageBackground/";
        for (const char* part :
             {"ImageFrameServerRegion/Viewport/Content/1", "ListView/Scroll View/Viewport/Content/1"})
            if (const Ref<Object> entry = FindReachable(panel + part)) Tap(entry);
        const Ref<Object> intro = Scene::Find("Intro");
        if (!intro) return false;
        const Ref<Object> channels =
            intro->Find("Popup/ServerSelectPanel/ImageBackground/ListView/Display1/Scroll View/Viewport/Content");
        const Ref<Button> first = channels ? channels->FindInChildren<Button>() : Ref<Button>();
        if (!first || !EventSystem::IsReachable(*first->Host())) return false;
        actions.push_back("next channel");
        Tap(first->Host());
        return true;
    }
    // Taps the button that leads on into the world, as a player would see it. Starts the game again if it was quit.
    bool TapNextStep()
    {
        ConnectThroughProxies();
        if (TakeEvents().find("quit") != std::string::npos)
        {
            actions.push_back("start");
            WaitFor(Scenes::Load("GamePlay/Scenes/IntroUI.scene", SceneMode::Single));
            return true;
        }
        if (TapFirstChannel()) return true;
        Fill("Intro/Login/LoginPanel/Content/Username", "corvane");
        Fill("Intro/Login/LoginPanel/Content/Password", "corvane");
        Fill("Intro/CharacterName/CharNameModal/Background/InputName", fmt::format("Wild{}", ++characterCount));
        for (const char* path :
             {"MainUI/Canvas3/Lost/Dialog/Buttons/ButtonOk", "Intro/Modal/CommonModal/Buttons/Button2",
              "Intro/Modal/CommonModal/Buttons/Button1", "Intro/CharacterName/CharNameModal/Buttons/Button2",
              "Intro/Login/LoginPanel/Content/ButtonSubmit", "Intro/Login/LoginPanel/PanelTapToStart/Button",
              "Intro/EmpireSelect/EmpireInfoPanel/ButtonSelect", "Intro/CharacterCreate/Right/ButtonCreate",
              "Intro/CharacterSelect/ButtonPlay", "MainUI/CanvasDeath/Layout/PopupRevive/ButtonTown",
              "MainUI/Canvas2/PanelPopup/PopupRevive/Dialog/Content/Buttons/ButtonRestartTown"})
            if (const Ref<Object> button = FindReachable(path))
            {
                actions.push_back("next " + PathOf(button));
                Tap(button);
                return true;
            }
        for (const Ref<Object>& button : ReachableButtons())
            if (button->Name.starts_with("Answer")) // to an NPC's question
            {
                actions.push_back("next " + PathOf(button));
                Tap(button);
                return true;
            }
        return false;
    }
    static constexpr int MaxAttempts = 400; // one each half second; a silent server takes a minute
    bool ReturnsToWorld()                   // without further disturbances
    {
        toGame.SetLag(0);
        toAccount.SetLag(0);
        server.Web->Delay = 0;
        actions.push_back("come back");
        int attemptsWithoutStep = 0;
        for (int attempt = 0; attempt < MaxAttempts; ++attempt)
        {
            if (IsPlaying()) return true;
            attemptsWithoutStep = TapNextStep() ? 0 : attemptsWithoutStep + 1;
            if (attemptsWithoutStep % 10 == 9) // something may cover the buttons
            {
                actions.push_back("back");
                PressKey(Key::Back);
            }
            RunFrames(10);
        }
        return false;
    }
    std::string DescribeActions() // the last ones, and the buttons that are visible now
    {
        constexpr size_t MaxActions = 60;
        std::string text;
        for (size_t i = actions.size() > MaxActions ? actions.size() - MaxActions : 0; i < actions.size(); ++i)
            text += actions[i] + "\n";
        for (const Ref<Object>& button : ReachableButtons())
            text += "shown: " + PathOf(button) + "\n";
        return text;
    }

    FaultyProxy toAccount{server.AccountPort(), SIZE_MAX, SIZE_MAX}, toGame{server.GamePort(), SIZE_MAX, SIZE_MAX};
    FakeDevice device;
    IgnoringBrowser browser;
    std::mt19937 random;
    std::vector<std::string> actions; // for the failure message
    int characterCount = 0;
    std::set<std::string> exceptions; // messages of logged ones

public:
    Lifetime Life;
};
}
