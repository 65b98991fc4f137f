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
        for (const Ref<Object>& manager :
             {UpdateManager::Instance().Host(), WindowManager::Instance().Host(), MouseController::Instance().Host()})
            DestroyNow(manager); // the application has its own
        _application = Instantiate(Assets::LoadNow<Template>("GamePlay/Application.xml"), nullptr);
        _application->FindInChildren<SkinnedMeshOptimizer>(true)->SetEnabled(false); // it hides distant characters
        Object::Create("Map", _application)->Add<MapConfig>()->Name = "Intro";       // characters only appear on a map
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

// A character with which keys start motions, skills, effects and damage numbers.
class SceneDev final : public OfflineGame
{
public:
    void Created() override
    {
        OfflineGame::Created();
        Host()->Add<GameInterface>();
        GameSkill::Instance().RegisterSkill(MAIN_RACE_WARRIOR_M, /*group=*/"1", EMPIRE_A);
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
        const auto pressed =
            std::ranges::find_if(Keys, [](const KeyAction& entry) { return Input::Pressed(entry.key); });
        if (pressed != Keys.end()) pressed->run();
        GamePlayer::Instance().Update();
    }

private:
    struct KeyAction
    {
        Key key;
        void (*run)();
    };
    static const std::vector<KeyAction> Keys;
    static constexpr uint32_t PlayerVid = 100, PetVid = 10000;

    Routine Open()
    {
        co_await GameNetworkStream::Instance().Warp(3072, 12032); // in the desert
        GameEventToUI::Instance().OnPhaseChanged(Phase_Game);
        CharacterManager& characters = CharacterManager::Instance();
        EntityCreateData player =
            MakeCharacter(PlayerVid, MAIN_RACE_WARRIOR_M, 299, "Corvane", {-351.55f, 214.9765f, 400.63f});
        player.IsMain = true;
        player.EmpireID = 1;
        player.Armor = 11299;
        player.AffectFlags = {};
        characters.CreateEntity(player);
        const Ref<IGameEntity> character = characters.GetEntity(PlayerVid);
        character->OnUpdate();
        GamePlayer::Instance().SetMainCharacterIndex(PlayerVid);
        character->SetEventHandler(nullptr); // there is no server

        // Four characters and an item, far away from the player.
        GameItem::Instance().CreateItem(1, 19, {-637, 197, 637});
        characters.CreateEntity(MakeCharacter(105, MAIN_RACE_ASSASSIN_M, 40130, "A", {-628, 197, 637}));
        characters.CreateEntity(MakeCharacter(106, MAIN_RACE_ASSASSIN_W, 40130, "B", {-626, 197, 637}));
        characters.CreateEntity(MakeCharacter(107, MAIN_RACE_ASSASSIN_M, 1000, "A", {-628, 197, 639}));
        characters.CreateEntity(MakeCharacter(108, MAIN_RACE_ASSASSIN_W, 1000, "B", {-626, 197, 639}));
        const Ref<WorldImage> view = Host()->FindDeep("View")->Get<WorldImage>(); // a picture that shows them
        view->Stage = characters.GetEntity(106)->GetPixelPosition() + glm::vec3(-1, 0, 1);
        view->Host()->SetActive(true);
        co_await Seconds{1};
        _pending.reset();
    }

    static EntityCreateData MakeCharacter(uint32_t vid, uint32_t race, uint32_t weapon, const char* name,
                                          glm::vec3 position)
    {
        EntityCreateData data{.Type = TYPE_PC,
                              .StateFlags = ADD_CHARACTER_STATE_SPAWN,
                              .EmpireID = 0,
                              .Level = 55,
                              .VID = vid,
                              .Race = race,
                              .MovSpd = 100,
                              .AtkSpd = 100,
                              .PosX = position.x,
                              .PosY = position.y,
                              .PosZ = position.z,
                              .Weapon = weapon,
                              .AffectFlags = {},
                              .Name = name};
        data.AffectFlags.Set(AFFECT_SHOW_ALWAYS, true); // otherwise characters out of sight would be removed at once
        return data;
    }

    static Ref<IGameEntity> PlayerCharacter() { return GamePlayer::Instance().GetMainActor(); }
    static void SetRandomHealth()
    {
        GamePlayer& player = GamePlayer::Instance();
        const auto setPoints = [&player](EnumPointTypes current, EnumPointTypes recovery, EnumPointTypes max) {
            const int32_t value = Random::Int(1, 500);
            player.SetStatus(current, value);
            player.SetStatus(recovery, Random::Int(value, 1000));
            player.SetStatus(max, 1000);
        };
        setPoints(POINT_HP, POINT_HP_RECOVERY, POINT_MAX_HP);
        setPoints(POINT_SP, POINT_SP_RECOVERY, POINT_MAX_SP);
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
        constexpr uint32_t PetRace = 34022;
        const Ref<IGameEntity> owner = PlayerCharacter();
        if (!owner) return;
        EntityCreateData data = MakeCharacter(PetVid, PetRace, 0, "A", owner->GetPixelPosition());
        data.Type = TYPE_NPC;
        data.Level = 1;
        CharacterManager::Instance().CreateEntity(data);
    }
    template<EnumAnimationName Motion> static void MovePet()
    {
        if (const Ref<IGameEntity> pet = CharacterManager::Instance().GetEntity(PetVid))
            pet->GetActor()->InterceptOnceMotion(Motion, 0.1f, 0, 1);
    }
    static void AttachEffect(const char* effect)
    {
        if (const Ref<IGameEntity> character = PlayerCharacter()) character->GetActor()->AttachEffect(effect);
    }
    static void UseSkill(int32_t skill, const Ref<IGameEntity>& entity, int32_t grade)
    {
        if (!entity) return;
        entity->GetActor()->UpdateHeightPosition();
        const MetaData::SkillData* data = GameSkill::GetSkillData(skill);
        if (data)
            entity->UseSkill(uint32_t(skill), data->GetSkillMotionIndex(grade),
                             data->GetMotionLoopCount(/*skillPoint=*/0.5f), data->IsMovingSkill());
        else
            VuriZaz::Log::Info("GamePlayer.UseSkill(slotIndex={0}) There is no skill data", skill);
    }
    template<int32_t Skill> static void UseOwnSkill() { UseSkill(Skill, PlayerCharacter(), 0); }
    // Starts skills of three characters. This page doesn't create them: to use these keys, add them in Open().
    template<int32_t Grade> static void UseSkillsOfOthers()
    {
        CharacterManager& characters = CharacterManager::Instance();
        characters.Update();
        UseSkill(4, characters.GetEntity(102), Grade);
        UseSkill(2, characters.GetEntity(101), Grade);
        UseSkill(16, characters.GetEntity(103), Grade);
    }
    struct DamageNumber
    {
        int32_t damage = Random::Int(100, 500000);
        bool isMiss = false, isCritical = false, isSelf = false;
    };
    static void ShowDamage(const DamageNumber& number)
    {
        const Ref<IGameEntity> character = PlayerCharacter();
        if (!character) return;
        if (auto* body = dynamic_cast<Component*>(character->GetActor().Get()))
            DamageEffectManager::Instance().Create(body->Host(), number.damage, number.isMiss, number.isCritical,
                                                   number.isSelf);
    }
};

const std::vector<SceneDev::KeyAction> SceneDev::Keys = {
    {Key::Space, SetRandomHealth},
    {Key::B,
     [] {
         if (const auto character = PlayerCharacter()) character->ChangeArmor(0);
     }},
    {Key::X,
     [] {
         if (const auto character = PlayerCharacter()) character->ChangeWeapon(2149); // a bow
     }},
    {Key::D1, CreatePet},
    {Key::D2, MovePet<NAME_WAIT>},
    {Key::D3, MovePet<NAME_RUN>},
    {Key::D4, MovePet<NAME_NORMAL_ATTACK>},
    {Key::D5, MovePet<NAME_SPECIAL_1>},
    {Key::D6, MovePet<NAME_SPECIAL_2>},
    {Key::D7, MovePet<NAME_DAMAGE>},
    {Key::D8, MovePet<NAME_DEAD>},
    {Key::D9, [] { AttachEffect("270"); }}, // a number of CommonEffects
    {Key::D0, [] { AttachEffect("16"); }},
    {Key::Q, UseOwnSkill<16>},
    {Key::W, UseOwnSkill<17>},
    {Key::E, UseOwnSkill<18>},
    {Key::R, UseOwnSkill<19>},
    {Key::T, UseOwnSkill<20>},
    {Key::A, UseOwnSkill<1>},
    {Key::S, UseOwnSkill<2>},
    {Key::D, UseOwnSkill<3>},
    {Key::F, UseOwnSkill<4>},
    {Key::G, UseOwnSkill<5>},
    {Key::H, UseOwnSkill<6>},
    {Key::Y, [] { ShowDamage({.isCritical = true}); }},
    {Key::U, [] { ShowDamage({.isSelf = true}); }},
    {Key::I, [] { ShowDamage({.isCritical = true, .isSelf = true}); }},
    {Key::O, [] { ShowDamage({.damage = 343434, .isMiss = true}); }},
    {Key::V, UseSkillsOfOthers<0>},
    {Key::N, UseSkillsOfOthers<2>},
    {Key::M, UseSkillsOfOthers<3>},
    {Key::L, [] { GameItem::Instance().CreateItem(6, 299, {-630.3394f, 192.6492f, 633.9221f}); }}};

// A single character without a world, as windows show it. The key L creates it, in place of the last one.
class CharacterPreviewTest final : public OfflineGame
{
public:
    void Started() override { _pending.reset(); }
    void Update(float) override
    {
        constexpr uint32_t Vid = INT32_MAX;
        if (Input::Pressed(Key::L))
        {
            _gameEntity.reset();
            // At the position that WorldImage shows.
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
