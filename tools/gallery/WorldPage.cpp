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
// A player on a local server: "corvane", or the account after the page's name. Shows the game's own scene; keys replace
// windows that don't exist yet.
class WorldPage final : public Component
{
public:
    std::string First; // command for the server as soon as the player is outside of the village
    Routine (*Then)(DevServer::Server&) = nullptr;

    void Widgets(auto&& bind)
    {
        bind("Story", _story);
        bind("Story/Line", _line);
    }

    void Created() override
    {
        World::SmoothEdges = true;
        static API::RemoteConfig operators;
        API::RemoteConfig::Create(operators).Global.AutoHuntPick = true;
        // The game brings its own.
        DestroyNow(UpdateManager::Instance().Host());
        Leave<WindowManager, MouseController, FlyManager, EffectManager, DamageEffectManager, TextTailManager>();
        _application = Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"), nullptr);
        // The first character comes when a map is ready.
        Object::Create("Map", _application)->Add<MapConfig>()->Name = "Intro";
        Start(*this, LoadEffects());
        const auto console = Host()->Find("Console")->Get<InputField>();
        console->Submitted.Add(*this, [this, console](const std::string& line) {
            Tell(DevServer::RunCommand(_server, line));
            console->Set("");
            console->Leave();
        });
        Start(*this, Enter());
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
        const auto hero = CharacterManager::Instance().GetMainEntity();
        if (!hero) return;
        if (Input::Pressed(Key::E)) Dress();
        if (Input::Pressed(Key::R)) GameNetworkStream::Instance().SendChatPacket("/restart_here", CHAT_TYPE_TALKING);
        Watch(*hero);
    }

private:
    template<class... Manager> static void Leave()
    {
        const auto leave = [](const Ref<Object>& host) { DestroyNow(host); };
        ((Manager::Instantiated() ? leave(Manager::Instance().Host()) : void()), ...);
    }
    Routine LoadEffects()
    {
        co_await CommonEffects::Register();
        _hasEffects = true;
    }
    Routine Enter()
    {
        co_await NextFrame{}; // until the page knows what it shows
        GameNetworkStream& game = GameNetworkStream::Instance();
        const std::string named = Then ? "" : Trim(PageArguments), account = named.empty() ? "corvane" : named;
        game.SetLoginInfo(account, account);
        AccountConnector::Instance().SetLoginInfo(account, account);
        AccountConnector::Instance().Connect("127.0.0.1", _server.GamePort(), "127.0.0.1", _server.AccountPort());
        co_await Until{[&game] { return game.GetPhase() == Phase_Select; }};
        const auto hasCharacter = [&game] {
            return game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_ID) != 0;
        };
        if (!hasCharacter())
        {
            if (!game.IsSelectedEmpire()) game.SendSelectEmpirePacket(EMPIRE_A);
            game.SendCreateCharacterPacket(0, "Wanderer", MAIN_RACE_WARRIOR_M, 0, 0, 0, 0, 0);
            co_await Until{hasCharacter};
        }
        co_await Until{[this] { return _hasEffects; }}; // otherwise the player's equipment wouldn't glow
        GameEventUIToUI::Instance().ActionMainSceneLoaded = [] {
            GameNetworkStream::Instance().SendSelectCharacterPacket(0);
        };
        _scene = co_await Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive);
        co_await Until{[] { return bool(CharacterManager::Instance().GetMainEntity()); }};
        if (!First.empty())
        {
            DevServer::RunCommand(_server, "warp map_a1/guild-2"); // nobody fights in the village
            co_await Until{[this] { return !_map.empty() && !_isSafe; }};
            Tell(DevServer::RunCommand(_server, First));
        }
        co_await Seconds{1}; // the others come
        if (Then) co_await Then(_server);
        _pending.reset();
    }

    // Puts on everything in the bag that can be worn.
    static void Dress()
    {
        const auto items = GamePlayer::Instance().GetItems();
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            if (const auto* kind = ItemManager::Get(items[size_t(cell)].Vnum); kind && kind->IsEquipment())
                GameRequests::Instance().SendItemUsePacket(cell);
    }

    // Shows what has changed, so that a script can wait for it: "Story/level 2".
    void Watch(const IGameEntity& hero)
    {
        const GamePlayer& player = GamePlayer::Instance();
        const auto watch = [this](auto& last, auto now, const std::string& story) {
            if (std::exchange(last, now) != now && !story.empty()) Tell(story);
        };
        watch(_map, MapManager::Instance().GetMapName(), MapManager::Instance().GetMapName());
        watch(_isDead, hero.IsDead(), hero.IsDead() ? "dead" : "alive");
        watch(_isSafe, hero.IsInSafe(), hero.IsInSafe() ? "in peace" : "in danger");
        const int64_t gold = player.GetGoldAmount();
        const int32_t experience = player.GetStatus(POINT_EXP);
        watch(_gold, gold, _level && gold > _gold ? "gold" : ""); // not the gold at the start
        watch(_experiencePoints, experience, _level && experience > _experiencePoints ? "victory" : "");
        watch(_level, player.GetStatus(POINT_LEVEL), fmt::format("level {}", player.GetStatus(POINT_LEVEL)));
    }
    void Tell(const std::string& what)
    {
        constexpr size_t Most = 9; // and the pattern
        if (what.empty()) return;
        if (_story->ChildCount() > Most) Destroy(_story->Child(1));
        const Ref<Object> line = Instantiate(*_line->Host(), _story);
        line->Name = what.substr(0, what.find('\n'));
        line->Get<Label>()->SetText(Escape(line->Name));
        line->SetActive(true);
    }

    bool _hasEffects = false;
    DevServer::Server _server{DevServer::World::Load("devserver/world.json")};
    Ref<Object> _application, _story;
    Ref<Scene> _scene;
    Ref<Label> _line;
    int32_t _level = 0, _experiencePoints = 0;
    int64_t _gold = 0;
    bool _isDead = false, _isSafe = false;
    std::string _map;
    std::optional<PendingPage> _pending{std::in_place}; // until everybody is there
};
}

void RegisterWorldPage() { RegisterComponent<WorldPage>("WorldPage"); }
void BuildCrowd(Ref<Object> page) { page->Get<WorldPage>()->First = "crowd 300"; }
static void ShowOnly(const Ref<Object>& page, Routine (*then)(DevServer::Server&))
{
    page->Get<WorldPage>()->Then = then;
    for (const char* own : {"Story", "Console", "Keys"})
        page->Find(own)->SetActive(false);
}
void BuildHud(Ref<Object> page) { ShowOnly(page, &FillHud); }
void BuildGuildBuilding(Ref<Object> page) { ShowOnly(page, &PlaceBuilding); }
void BuildDead(Ref<Object> page) { ShowOnly(page, &FillDeath); }
void BuildSoul(Ref<Object> page) { ShowOnly(page, &FillSoul); }
void BuildSoulHelp(Ref<Object> page) { ShowOnly(page, &FillSoulWithHelp); }
