#include "Pages.h"
#include "actors/IActor.h"
#include "app/SkinnedMeshOptimizer.h"
#include "assets/Template.h"
#include "core/Log.h"
#include "core/UpdateManager.h"
#include "data/SkillData.h"
#include "drawing/FreeLook.h"
#include "drawing/World.h"
#include "effects/DamageEffectManager.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "machine/Random.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "scenes/GameInterface.h"
#include "session/GameNetworkStream.h"
#include "ui/Components.h"
#include "ui/Input.h"
#include "ui/WorldImage.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"
#include "world/MapConfig.h"

using namespace Platform;
using namespace GameMain;

namespace
{
// The game's managers without a server, as long as the page is shown.
class OfflineGame : public Component
{
public:
    void Created() override
    {
        World::SmoothEdges = true;
        CreateShared<API::RemoteConfig>();
        for (const Ref<Object>& ours :
             {UpdateManager::Instance().Host(), WindowManager::Instance().Host(), MouseController::Instance().Host()})
            DestroyNow(ours); // the game brings its own
        _application = Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"), nullptr);
        _application->FindInChildren<SkinnedMeshOptimizer>(true)->SetEnabled(false); // it hides distant characters
        Object::Create("Map", _application)->Add<MapConfig>()->Name = "Intro";
        Start(*this, CommonEffects::Register());
    }
    void Destroyed() override
    {
        DestroyNow(_application);
        OpenWindowSystems();
    }

protected:
    std::optional<PendingPage> _pending{std::in_place};

private:
    Ref<Object> _application;
};

// Characters, motions, skills, effects and numbers, tried with keys.
class SceneDev final : public OfflineGame
{
public:
    void Created() override
    {
        OfflineGame::Created();
        Host()->Add<GameInterface>();
        GameSkill::Instance().RegisterSkill(MAIN_RACE_WARRIOR_M, "1", EMPIRE_A);
        VuriZaz::Log::Info("Loading map");
        GameEventToInGame::Instance().EventMyCharacterDataReceived.Add(*this, [this](const Ref<Object>& model) {
            const Ref<FreeLook> look = Host()->FindDeep("FreeLook")->Get<FreeLook>();
            look->Follow = look->LookAt = model;
        });
        Start(*this, Open());
    }

    void Update(float) override
    {
        if (!GamePlayer::Instantiated()) return;
        for (const auto& [key, act] : Keys)
            if (Input::Pressed(key))
            {
                act();
                break;
            }
        GamePlayer::Instance().Update();
    }

private:
    struct KeyAction
    {
        Key key;
        void (*act)();
    };
    static const std::vector<KeyAction> Keys;

    Routine Open()
    {
        co_await GameNetworkStream::Instance().Warp(3072, 12032);
        GameEventToUI::Instance().OnPhaseChanged(Phase_Game);
        CharacterManager& characters = CharacterManager::Instance();
        characters.CreateEntity(Somebody(100, 0, 299, "Corvane", {-351.55f, 214.9765f, 400.63f}, true));
        const Ref<IGameEntity> hero = characters.GetEntity(100);
        hero->OnUpdate();
        GamePlayer::Instance().SetMainCharacterIndex(100);
        hero->SetEventHandler(nullptr); // there is no server
        GameItem::Instance().CreateItem(1, 19, {-637, 197, 637});
        characters.CreateEntity(Somebody(105, 5, 40130, "A", {-628, 197, 637}));
        characters.CreateEntity(Somebody(106, 1, 40130, "B", {-626, 197, 637}));
        characters.CreateEntity(Somebody(107, 5, 1000, "A", {-628, 197, 639}));
        characters.CreateEntity(Somebody(108, 1, 1000, "B", {-626, 197, 639}));
        const Ref<WorldImage> others = Host()->FindDeep("View")->Get<WorldImage>(); // they stand far away
        others->Stage = characters.GetEntity(106)->GetPixelPosition() + glm::vec3(-1, 0, 1);
        others->Host()->SetActive(true);
        co_await Seconds{1};
        _pending.reset();
    }

    static EntityCreateData Somebody(uint32_t vid, uint32_t race, uint32_t weapon, const char* name, glm::vec3 place,
                                     bool isMain = false)
    {
        EntityCreateData data{.Type = TYPE_PC,
                              .StateFlags = ADD_CHARACTER_STATE_SPAWN,
                              .EmpireID = uint8_t(isMain),
                              .Level = 55,
                              .VID = vid,
                              .Race = race,
                              .MovSpd = 100,
                              .AtkSpd = 100,
                              .PosX = place.x,
                              .PosY = place.y,
                              .PosZ = place.z,
                              .Armor = isMain ? 11299u : 0u,
                              .Weapon = weapon,
                              .AffectFlags = {},
                              .Name = name,
                              .IsMain = isMain};
        // Otherwise they would be removed at once, as they are out of sight.
        if (!isMain) data.AffectFlags.Set(AFFECT_SHOW_ALWAYS, true);
        return data;
    }

    static Ref<IGameEntity> Hero() { return GamePlayer::Instance().GetMainActor(); }
    static void Refill()
    {
        GamePlayer& player = GamePlayer::Instance();
        const auto fill = [&player](EnumPointTypes now, EnumPointTypes recovery, EnumPointTypes most) {
            const int32_t value = Random::Int(1, 500);
            player.SetStatus(now, value);
            player.SetStatus(recovery, Random::Int(value, 1000));
            player.SetStatus(most, 1000);
        };
        fill(POINT_HP, POINT_HP_RECOVERY, POINT_MAX_HP);
        fill(POINT_SP, POINT_SP_RECOVERY, POINT_MAX_SP);
        player.SetStatus(POINT_STAMINA, Random::Int(1, 500));
        player.SetStatus(POINT_MAX_STAMINA, 1000);
        const GameEventToUI& screens = GameEventToUI::Instance();
        screens.RefreshHp();
        screens.RefreshSp();
        screens.RefreshStamina();
        screens.SetHPTargetBoard(0, uint8_t(Random::Int(0, 100)));
    }
    static void CreatePet()
    {
        const Ref<IGameEntity> hero = Hero();
        if (!hero) return;
        EntityCreateData data = Somebody(10000, 34022, 0, "A", hero->GetPixelPosition());
        data.Type = TYPE_NPC;
        data.Level = 1;
        CharacterManager::Instance().CreateEntity(data);
    }
    template<EnumAnimationName Motion> static void Move()
    {
        if (const Ref<IGameEntity> pet = CharacterManager::Instance().GetEntity(10000))
            pet->GetActor()->InterceptOnceMotion(Motion, 0.1f, 0, 1);
    }
    static void Attach(const char* effect)
    {
        if (const Ref<IGameEntity> hero = Hero()) hero->GetActor()->AttachEffect(effect);
    }
    static void UseSkill(int32_t skill, const Ref<IGameEntity>& entity, int32_t grade)
    {
        if (!entity) return;
        entity->GetActor()->UpdateHeightPosition();
        const MetaData::SkillData* data = GameSkill::GetSkillData(skill);
        if (data)
            entity->UseSkill(uint32_t(skill), data->GetSkillMotionIndex(grade), data->GetMotionLoopCount(0.5f),
                             data->IsMovingSkill());
        else
            VuriZaz::Log::Info("GamePlayer.UseSkill(slotIndex={0}) There is no skill data", skill);
    }
    template<int32_t Skill> static void Use() { UseSkill(Skill, Hero(), 0); }
    template<int32_t Grade> static void UseOthers()
    {
        CharacterManager& all = CharacterManager::Instance();
        all.Update();
        UseSkill(4, all.GetEntity(102), Grade);
        UseSkill(2, all.GetEntity(101), Grade);
        UseSkill(16, all.GetEntity(103), Grade);
    }
    static void Hurt(int32_t damage, bool miss, bool critical, bool self)
    {
        const Ref<IGameEntity> hero = Hero();
        if (!hero) return;
        if (auto* body = dynamic_cast<Component*>(hero->GetActor().Get()))
            DamageEffectManager::Instance().Create(body->Host(), damage, miss, critical, self);
    }
    static int32_t Damage() { return Random::Int(100, 500000); }
};

const std::vector<SceneDev::KeyAction> SceneDev::Keys = {
    {Key::Space, Refill},
    {Key::B,
     [] {
         if (const auto hero = Hero()) hero->ChangeArmor(0);
     }},
    {Key::X,
     [] {
         if (const auto hero = Hero()) hero->ChangeWeapon(2149);
     }},
    {Key::D1, CreatePet},
    {Key::D2, Move<NAME_WAIT>},
    {Key::D3, Move<NAME_RUN>},
    {Key::D4, Move<NAME_NORMAL_ATTACK>},
    {Key::D5, Move<NAME_SPECIAL_1>},
    {Key::D6, Move<NAME_SPECIAL_2>},
    {Key::D7, Move<NAME_DAMAGE>},
    {Key::D8, Move<NAME_DEAD>},
    {Key::D9, [] { Attach("270"); }},
    {Key::D0, [] { Attach("16"); }},
    {Key::Q, Use<16>},
    {Key::W, Use<17>},
    {Key::E, Use<18>},
    {Key::R, Use<19>},
    {Key::T, Use<20>},
    {Key::A, Use<1>},
    {Key::S, Use<2>},
    {Key::D, Use<3>},
    {Key::F, Use<4>},
    {Key::G, Use<5>},
    {Key::H, Use<6>},
    {Key::Y, [] { Hurt(Damage(), false, true, false); }},
    {Key::U, [] { Hurt(Damage(), false, false, true); }},
    {Key::I, [] { Hurt(Damage(), false, true, true); }},
    {Key::O, [] { Hurt(343434, true, false, false); }},
    {Key::V, UseOthers<0>},
    {Key::N, UseOthers<2>},
    {Key::M, UseOthers<3>},
    {Key::L, [] { GameItem::Instance().CreateItem(6, 299, {-630.3394f, 192.6492f, 633.9221f}); }}};

// One figure, created again with L.
class CharacterPreviewTest final : public OfflineGame
{
public:
    void Started() override { _pending.reset(); }
    void Update(float) override
    {
        constexpr uint32_t Vid = 2147483647;
        if (Input::Pressed(Key::L))
        {
            _gameEntity.reset();
            _gameEntity = CharacterManager::Instance().CreateEntityTarget({.Type = TYPE_PC,
                                                                           .VID = Vid,
                                                                           .PosX = 10000,
                                                                           .PosZ = 10000,
                                                                           .Armor = 11299,
                                                                           .Weapon = 279,
                                                                           .AffectFlags = {},
                                                                           .Name = {}});
        }
        if (_gameEntity) _gameEntity->OnUpdate();
    }
    void LateUpdate(float) override
    {
        if (_gameEntity) _gameEntity->OnLateUpdate();
    }
    void Destroyed() override
    {
        _gameEntity.reset();
        OfflineGame::Destroyed();
    }

private:
    std::unique_ptr<IGameEntity> _gameEntity;
};
}

void BuildSandbox(Ref<Object> page) { page->Add<SceneDev>(); }
void BuildPreview(Ref<Object> page) { page->Add<CharacterPreviewTest>(); }
