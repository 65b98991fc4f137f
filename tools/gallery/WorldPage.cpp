#include "Pages.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "assets/Template.h"
#include "core/UpdateManager.h"
#include "drawing/World.h"
#include "effects/DamageEffectManager.h"
#include "effects/EffectManager.h"
#include "effects/FlyManager.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "entities/TextTailManager.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "server/Console.h"
#include "server/Server.h"
#include "server/connections/GameConnection.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "ui/Components.h"
#include "ui/Input.h"
#include "ui/InputField.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"

using namespace Platform;
using namespace GameMain;

namespace
{
// The game's own scene with a player on a local server: the account "corvane", or the one that the page's arguments
// name. Beside it are a field for commands to the server, and a list of what has happened, which scripts can wait for.
class WorldPage final : public Component
{
public:
    std::string CommandOutsideVillage; // for the server; if it is set, the player travels there first
    // Runs when the player and the others are in the world; null = nothing more to do. The arguments are for this
    // routine, then, and don't name an account.
    Routine (*Then)(DevServer::Server&) = nullptr;

    void Widgets(auto&& bind)
    {
        bind("Story", _events);
        bind("Story/Line", _lineTemplate);
    }

    void Created() override
    {
        World::SmoothEdges = true;
        static API::RemoteConfig remoteConfig;
        API::RemoteConfig::Create(remoteConfig).Global.AutoHuntPick = true; // auto-hunt also picks items up
        // The application has its own managers.
        DestroyNow(UpdateManager::Instance().Host());
        DestroyManagers<WindowManager, MouseController, FlyManager, EffectManager, DamageEffectManager,
                        TextTailManager>();
        _application = Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"), nullptr);
        Object::Create("Map", _application)->Add<MapConfig>()->Name = "Intro"; // characters only appear on a map
        Start(*this, LoadEffects());
        const auto console = Host()->Find("Console")->Get<InputField>();
        console->Submitted.Add(*this, [this, console](const std::string& line) {
            AddEvent(DevServer::RunCommand(_server, line));
            console->Set("");
            console->Leave();
        });
        Start(*this, EnterGame());
    }
    void Destroyed() override
    {
        Clock::TimeScale = 1; // some pages speed it up
        if (_scene) _scene->DestroyRoots();
        DestroyNow(_application);
        OpenWindowSystems();
    }

    void Update(float) override
    {
        const auto character = CharacterManager::Instance().GetMainEntity();
        if (!character) return;
        if (Input::Pressed(Key::E)) EquipAll();
        if (Input::Pressed(Key::R)) GameNetworkStream::Instance().SendChatPacket("/restart_here", CHAT_TYPE_TALKING);
        AddNewEvents(*character);
    }

private:
    template<class... Managers> static void DestroyManagers()
    {
        const auto destroy = []<class T>(T*) {
            if (T::Instantiated()) DestroyNow(T::Instance().Host());
        };
        (destroy(static_cast<Managers*>(nullptr)), ...);
    }
    Routine LoadEffects()
    {
        co_await CommonEffects::Register();
        _hasEffects = true;
    }
    Routine EnterGame()
    {
        co_await NextFrame{}; // meanwhile the page sets the public members
        co_await LogIn();
        co_await Until{[this] { return _hasEffects; }}; // otherwise the player's equipment wouldn't glow
        GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
            GameNetworkStream::Instance().SendSelectCharacterPacket(0);
        };
        _scene = co_await Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive);
        co_await Until{[] { return bool(CharacterManager::Instance().GetMainEntity()); }};
        if (!CommandOutsideVillage.empty())
        {
            DevServer::RunCommand(_server, "warp map_a1/guild-2"); // nobody fights in the village
            co_await Until{[this] { return !_map.empty() && !_isSafe; }};
            AddEvent(DevServer::RunCommand(_server, CommandOutsideVillage));
        }
        co_await Seconds{1}; // until the other characters have appeared
        if (Then) co_await Then(_server);
        _pending.reset();
    }
    // Logs in as far as the character selection. Creates a character for an account without any.
    Routine LogIn()
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        const std::string requestedAccount = Then ? "" : Trim(PageArguments);
        const std::string account = requestedAccount.empty() ? "corvane" : requestedAccount;
        game.SetLoginInfo(account, account); // name and password are the same
        AccountConnector::Instance().SetLoginInfo(account, account);
        AccountConnector::Instance().Connect("127.0.0.1", _server.GamePort(), "127.0.0.1", _server.AccountPort());
        co_await Until{[&game] { return game.GetPhase() == Phase_Select; }};
        const auto hasCharacter = [&game] {
            return game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_ID) != 0;
        };
        if (!hasCharacter())
        {
            if (!game.IsSelectedEmpire()) game.SendSelectEmpirePacket(EMPIRE_A);
            // In the first slot, with the first clothes. The server sets the values that are 0 here.
            game.SendCreateCharacterPacket(0, "Wanderer", MAIN_RACE_WARRIOR_M, 0, 0, 0, 0, 0);
            co_await Until{hasCharacter};
        }
    }

    // Puts on everything in the bag that can be worn.
    static void EquipAll()
    {
        const auto items = GamePlayer::Instance().GetItems();
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            if (const auto* kind = ItemManager::Get(items[size_t(cell)].Vnum); kind && kind->IsEquipment())
                GameRequests::Instance().SendItemUsePacket(cell);
    }

    // Adds a line for each value that has changed since the last frame. Scripts wait for such a line by its path:
    // "Story/level 2".
    void AddNewEvents(const IGameEntity& character)
    {
        const GamePlayer& player = GamePlayer::Instance();
        const auto compare = [this](auto& lastValue, auto value, const std::string& event) {
            if (std::exchange(lastValue, value) != value) AddEvent(event);
        };
        compare(_map, MapManager::Instance().GetMapName(), MapManager::Instance().GetMapName());
        compare(_isDead, character.IsDead(), character.IsDead() ? "dead" : "alive");
        compare(_isSafe, character.IsInSafe(), character.IsInSafe() ? "in peace" : "in danger");
        const int64_t gold = player.GetGoldAmount();
        const int32_t experience = player.GetStatus(POINT_EXP);
        const bool isFirstTime = !_level; // then the values are those from the start
        compare(_gold, gold, !isFirstTime && gold > _gold ? "gold" : "");
        compare(_experiencePoints, experience, !isFirstTime && experience > _experiencePoints ? "victory" : "");
        compare(_level, player.GetStatus(POINT_LEVEL), fmt::format("level {}", player.GetStatus(POINT_LEVEL)));
    }
    void AddEvent(const std::string& text) // does nothing for an empty text
    {
        constexpr size_t MaxLines = 9;
        if (text.empty()) return;
        if (_events->ChildCount() > MaxLines) Destroy(_events->Child(1)); // child 0 is the template
        const Ref<Object> line = Instantiate(*_lineTemplate->Host(), _events);
        line->Name = text.substr(0, text.find('\n'));
        line->Get<Label>()->SetText(Escape(line->Name));
        line->SetActive(true);
    }

    bool _hasEffects = false; // the common effects are loaded
    DevServer::Server _server{DevServer::World::Load("devserver/world.json")};
    Ref<Object> _application, _events;
    Ref<Scene> _scene;
    Ref<Label> _lineTemplate;
    // Values of the last frame.
    int32_t _level = 0, _experiencePoints = 0;
    int64_t _gold = 0;
    bool _isDead = false, _isSafe = false;
    std::string _map;
    std::optional<PendingPage> _pending{std::in_place};
};
}

void RegisterWorldPage() { RegisterComponent<WorldPage>("WorldPage"); }
void BuildCrowd(Ref<Object> page) { page->Get<WorldPage>()->CommandOutsideVillage = "crowd 300"; }

// Hides the page's own widgets, so that only the game is visible.
static void ShowGameOnly(const Ref<Object>& page, Routine (*then)(DevServer::Server&))
{
    page->Get<WorldPage>()->Then = then;
    for (const char* widget : {"Story", "Console", "Keys"})
        page->Find(widget)->SetActive(false);
}
void BuildHud(Ref<Object> page) { ShowGameOnly(page, &FillHud); }
void BuildGuildBuilding(Ref<Object> page) { ShowGameOnly(page, &OpenGuildBuildings); }
void BuildDead(Ref<Object> page) { ShowGameOnly(page, &ShowDeath); }
void BuildSoul(Ref<Object> page) { ShowGameOnly(page, &ShowSoul); }
void BuildSoulHelp(Ref<Object> page) { ShowGameOnly(page, &ShowSoulWithHelp); }
