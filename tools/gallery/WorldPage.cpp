#include "Pages.h"
#include "WorldPlates.h"
#include "actors/IActor.h"
#include "assets/Assets.h"
#include "assets/Template.h"
#include "core/UpdateManager.h"
#include "drawing/FreeLook.h"
#include "drawing/World.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "model/GameEventToInGame.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/LoginEvents.h"
#include "model/events/TargetEvents.h"
#include "server/Console.h"
#include "server/GameVisitor.h"
#include "server/Server.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Input.h"
#include "ui/InputField.h"
#include "ui/PointerEvents.h"
#include "ui/ProgressBar.h"
#include "ui/Rectangle.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include <set>

using namespace Platform;
using namespace GameMain;

namespace
{
// Behind all names and widgets: taps that mean the world.
struct TouchPanel final : Component, ClickHandler
{
    void Created() override
    {
        Host()->Add<Canvas>()->SortingOrder = -20;
        Rectangle::On(*Object::Create("Glass", Host())).Read("fill");
        Host()->Find("Glass")->Add<Blank>();
    }
    void PointerClick(const PointerEvent& event) override
    {
        CharacterManager::Instance().Pick({event.position, 0}, {});
        const bool isDouble = Clock::RealTime() - std::exchange(_lastClick, Clock::RealTime()) < 0.4;
        GamePlayer::Instance().SetTouchState(isDouble ? TS_DOUBLE_CLICK : TS_CLICK, isDouble);
    }
    double _lastClick = 0;
};

// Somebody plays on a server of his own, with keys and the mouse: "corvane", or the account behind the page's name. It calls
// only what the main screen will call.
class WorldPage final : public Component
{
public:
    std::string First; // what the server is told as soon as he stands outside of the village

    void Widgets(auto&& bind)
    {
        bind("Self/Name", _name), bind("Self/Hp", _hp), bind("Self/Sp", _sp), bind("Self/Experience", _experience);
        bind("Target", _target), bind("Target/Name", _targetName), bind("Target/Hp", _targetHp);
        bind("Story", _story), bind("Story/Line", _line);
    }

    void Created() override
    {
        World::SmoothEdges = true;
        static API::RemoteConfig operators;
        API::RemoteConfig::Create(operators);
        // The game brings its own.
        for (const Ref<Object>& ours : {UpdateManager::Instance().Host(), WindowManager::Instance().Host(), MouseController::Instance().Host()})
            DestroyNow(ours);
        _application = Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"), nullptr);
        Object::Create("Map", _application)->Add<MapConfig>()->Name = "Intro"; // the first character comes when a map is ready
        Start(*this, CommonEffects::Register());
        Object::Create("Touch", _application)->Add<TouchPanel>();
        Host()->Find("Names")->Add<WorldPlates>();
        GameEventToInGame::Instance().EventMyCharacterLogin.Add(*this, [](int32_t, int32_t) { GamePlayer::Instance().ClearSkillData(true); });
        LoginEvents::Instance().EventOnLoading.Add(*this, [] {
            GameNetworkStream& game = GameNetworkStream::Instance();
            game.SendSelectCharacterPacket(game.GetCharacterSlot());
        });
        TargetEvents::Instance().EventSetHPTargetBoard.Add(*this, [this](uint32_t, uint8_t percent) { _targetHp->Set(float(percent) / 100); });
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
        DestroyNow(_application);
        OpenWindowSystems();
    }

    void Update(float) override
    {
        const auto hero = CharacterManager::Instance().GetMainEntity();
        if (!hero) return;
        Follow(*hero);
        ReadKeys(*hero);
        LookAround();
        GamePlayer::Instance().Update();
        ShowPoints(*hero);
        Watch(*hero);
    }

private:
    Routine Enter()
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        const std::string named = Trim(PageWords), account = named.empty() ? "corvane" : named;
        game.SetLoginInfo(account, account);
        AccountConnector::Instance().SetLoginInfo(account, account);
        AccountConnector::Instance().Connect("127.0.0.1", _server.GamePort(), "127.0.0.1", _server.AccountPort());
        co_await Until{[&game] { return game.GetPhase() == Phase_Select; }};
        const auto hasCharacter = [&game] { return game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_ID) != 0; };
        if (!hasCharacter())
        {
            if (!game.IsSelectedEmpire()) game.SendSelectEmpirePacket(EMPIRE_A);
            game.SendCreateCharacterPacket(0, "Wanderer", MAIN_RACE_WARRIOR_M, 0, 0, 0, 0, 0);
            co_await Until{hasCharacter};
        }
        game.SendSelectCharacterPacket(0);
        co_await Until{[] { return bool(CharacterManager::Instance().GetMainEntity()); }};
        if (!First.empty())
        {
            DevServer::RunCommand(_server, "warp map_a1/guild-2"); // nobody fights in the village
            co_await Until{[this] { return !_map.empty() && !_isSafe; }};
            Tell(DevServer::RunCommand(_server, First));
        }
        co_await Seconds{1}; // the others come
        _work.reset();
    }

    void Follow(const IGameEntity& hero) // another one after each journey
    {
        if (!_rig) _rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"), _application);
        const Ref<FreeLook> look = _rig->Find("FreeLook")->Get<FreeLook>();
        look->Follow = look->LookAt = static_cast<Object&>(hero.GetActor()->GetTransform());
    }

    // All of the bag that can be worn.
    static void Dress()
    {
        const auto items = GamePlayer::Instance().GetItems();
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            if (const auto* kind = ItemManager::Get(items[size_t(cell)].Vnum); kind && kind->IsEquipment()) GameRequests::Instance().SendItemUsePacket(cell);
    }

    // What a tap on its name does, money first.
    static void Fetch(IGameEntity& hero)
    {
        constexpr float Near = 20;
        auto item = GameItem::Instance().GetCloseMoney(hero.GetPixelPosition(), Near);
        if (!item) item = GameItem::Instance().GetCloseItem(hero.GetPixelPosition(), Near);
        if (item) GamePlayer::Instance().OnDoubleClickItem(hero, *item);
    }

    void ReadKeys(IGameEntity& hero)
    {
        GamePlayer& player = GamePlayer::Instance();
        constexpr Key Ways[] = {Key::W, Key::A, Key::S, Key::D, Key::Up, Key::Left, Key::Down, Key::Right};
        for (const Key key : Ways)
        {
            const bool isHeld = Input::Held(key);
            if (isHeld) player.SetSingleDIKKeyState(key, true); // goes on while it is held
            else if (_held.contains(key)) player.SetSingleDIKKeyState(key, false);
            if (isHeld) _held.insert(key);
            else _held.erase(key);
        }
        player.SetAttackKeyState(Input::Held(Key::Space));
        for (int32_t slot = 0; slot < QuickPageSize; ++slot)
            if (Input::Pressed(Key(int32_t(Key::D1) + slot))) player.RequestUseLocalQuickSlot(slot);
        if (Input::Pressed(Key::H)) player.SetAutoPlay(!player.IsAutoPlay());
        if (Input::Pressed(Key::G)) Fetch(hero);
        if (Input::Pressed(Key::E)) Dress();
        if (Input::Pressed(Key::F)) player.Fishing();
        if (Input::Pressed(Key::R)) GameNetworkStream::Instance().SendChatPacket("/restart_here", CHAT_TYPE_TALKING);
    }

    void LookAround()
    {
        const glm::vec2 place = Input::PointerPosition(), way = place - std::exchange(_pointer, place);
        if (!Input::MouseHeld(1)) return;
        const Ref<FreeLook> look = _rig->Find("FreeLook")->Get<FreeLook>();
        look->X.Value += way.x * 0.3f;
        look->Y.Value = std::clamp(look->Y.Value - way.y * 0.003f, 0.0f, 1.0f);
    }

    void ShowPoints(const IGameEntity& hero)
    {
        const GamePlayer& player = GamePlayer::Instance();
        const auto share = [&player](EnumPointTypes now, EnumPointTypes most) {
            return float(player.GetStatus(now)) / float(std::max(player.GetStatus(most), 1));
        };
        _name->SetText(fmt::format("{}, level {}   {} gold", hero.GetName(), player.GetStatus(POINT_LEVEL), player.GetGoldAmount()));
        _hp->Set(share(POINT_HP, POINT_MAX_HP));
        _sp->Set(share(POINT_SP, POINT_MAX_SP));
        _experience->Set(share(POINT_EXP, POINT_NEXT_EXP));
        const auto target = player.GetTargetEntity();
        _target->SetActive(bool(target));
        if (target) _targetName->SetText(target->GetVisibleName());
    }

    // Tells what has changed, so that a script can wait for it: "Story/level 2".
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
        watch(_gold, gold, _level && gold > _gold ? "gold" : ""); // not what he brings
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

    DevServer::Server _server{DevServer::World::Load("devserver/world.json")};
    Ref<Object> _application, _rig, _story, _target;
    Ref<Label> _name, _targetName, _line;
    Ref<ProgressBar> _hp, _sp, _experience, _targetHp;
    std::set<Key> _held;
    glm::vec2 _pointer{0};
    int32_t _level = 0, _experiencePoints = 0;
    int64_t _gold = 0;
    bool _isDead = false, _isSafe = false;
    std::string _map;
    std::optional<AtWork> _work{std::in_place}; // until everybody is there
};
}

void RegisterWorldPage() { RegisterComponent<WorldPage>("WorldPage"); }
void BuildCrowd(Ref<Object> page) { page->Get<WorldPage>()->First = "crowd 300"; }
