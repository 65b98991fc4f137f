#include "actors/Outfit.h"
#include "actors/tests/FightTest.h"
#include "core/AssetManager.h"
#include "data/Tables.h"
#include "drawing/Model.h"
#include "entities/CommonEffects.h"
#include "model/GameData.h"
#include "tables/TableDatabase.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"
#include <glm/geometric.hpp>
#include <set>

using namespace GameMain;
using namespace GameMain::MetaData;
using namespace Platform::Testing;
using namespace GameMain::Testing;

namespace
{
// Tests with the game's own races, tables and assets.
struct GameRaces : SceneTest
{
    GameRaces()
    {
        RegisterTables();
        RegisterWidgets();
        EXPECT_TRUE(Assets::Init());
        TableDatabase::Load(*Assets::LoadNow<std::string>(DatabaseAddress));
        GameData::Create(data);
    }
    ~GameRaces() override { TableDatabase::Unload(); }

    static void PlayAllMotions(const Ref<Actor>& actor, bool isRiding)
    {
        for (const auto& [mode, motions] : actor->GetRaceData()->MotionModeData)
        {
            if (isRiding != EnumName(mode).starts_with("MODE_HORSE")) continue;
            actor->SetMotionMode(mode);
            for (const auto& [name, variants] : motions.Motions)
                for (size_t i = 0; i < variants.size(); ++i)
                {
                    actor->Stop(0); // a running actor ignores hits
                    EXPECT_TRUE(actor->InterceptOnceMotion(name, 0.05f))
                        << actor->GetRace() << " " << EnumName(mode) << " " << EnumName(name);
                    Frames(2, 0.1);
                }
        }
    }
    GameData data;
};
}

TEST_F(GameRaces, RacesWearAllPartsAndPlayAllMotions)
{
    for (int32_t row = 0; row < RaceList::CountEntities(); ++row)
    {
        const uint32_t race = uint32_t(RaceList::GetEntity(row)->RaceId);
        const Ref<Actor> actor = CreateDisplayActor("Somebody", {}, {.Race = race});
        const Asset<RaceData> data = actor->GetRaceData();
        ASSERT_TRUE(data) << race;
        EXPECT_FALSE(actor->GetModel(PART_MAIN)->GetRenderers().empty()) << race;
        PlayAllMotions(actor, false);
        if (actor->IsPC())
        {
            for (const auto& [id, shape] : data->Shapes)
                actor->SetShape(id, /*specularPower=*/0);
            for (const auto& [id, hair] : data->Hairs)
                actor->SetHair(id);
            for (int32_t i = 0; i < ItemData::CountEntities(); ++i)
            {
                constexpr int32_t AnyLevel = 200;
                const ItemData* item = ItemData::GetEntity(i);
                if (!item->ModelReference.empty() && item->CanBeUsedBy(race, AnyLevel))
                    actor->AttachWeapon(uint32_t(item->Id), PART_MAIN, PART_WEAPON);
            }
            const Ref<Actor> horse = CreateDisplayActor("Horse", {}, {.Race = Actor::HorseRace});
            actor->MountHorse(horse);
            actor->AttachActor("saddle", *horse, PART_MAIN);
            EXPECT_TRUE(actor->IsAttached()) << race;
            PlayAllMotions(actor, true);
            Destroy(horse->Host());
        }
        Destroy(actor->Host());
        Frames(1, 0);
        EXPECT_THAT(log.Take(), testing::IsEmpty()) << race;
    }
}

namespace
{
// Returns how many of the four sides of a limb have skin or cloth at `position`. To find out, cuts the model with a
// plane across the limb's direction: each edge that crosses the plane covers the side where it does so.
int CountCoveredSides(const Model& model, glm::vec3 position, glm::vec3 direction)
{
    constexpr float MaxDistance = 0.2f; // metres; farther edges belong to other limbs
    const glm::vec3 right = glm::normalize(glm::cross(direction, glm::vec3(0, 0, 1))),
                    ahead = glm::normalize(glm::cross(right, direction));
    std::set<int> sides;
    for (const Model::Part& part : model.parts)
        for (const Model::Primitive& look : part.primitives)
        {
            const auto& vertices = look.mesh->Vertices();
            const auto& indices = look.mesh->Indices();
            for (size_t i = 0; i < indices.size(); ++i)
            {
                const size_t next = i % 3 == 2 ? i - 2 : i + 1; // in the same triangle
                const glm::vec3 a = vertices[indices[i]].position - position,
                                b = vertices[indices[next]].position - position;
                const float heightA = glm::dot(a, direction), heightB = glm::dot(b, direction); // above the plane
                const bool crossesPlane = heightA * heightB <= 0 && heightA != heightB;
                if (!crossesPlane) continue;
                const glm::vec3 cut = glm::mix(a, b, heightA / (heightA - heightB));
                if (glm::length(cut) >= MaxDistance) continue;
                const bool isRight = glm::dot(cut, right) > 0, isAhead = glm::dot(cut, ahead) > 0;
                sides.insert(isRight * 2 + isAhead);
            }
        }
    return int(sides.size());
}
}

// In any clothes, arms must reach to the hands, legs to the feet and the neck to the head.
TEST_F(GameRaces, BodiesHaveNoGapsInAnyClothes)
{
    const std::vector<std::vector<const char*>> limbs{{"Bip01 L UpperArm", "Bip01 L Forearm", "Bip01 L Hand"},
                                                      {"Bip01 R UpperArm", "Bip01 R Forearm", "Bip01 R Hand"},
                                                      {"Bip01 L Thigh", "Bip01 L Calf", "Bip01 L Foot"},
                                                      {"Bip01 R Thigh", "Bip01 R Calf", "Bip01 R Foot"},
                                                      {"Bip01 Neck", "Bip01 Head"}};
    for (uint32_t race = 0; race < MAIN_RACE_MAX_NUM; ++race)
        for (const auto& [id, shape] : data.raceManager.Get(race)->Shapes)
        {
            const Asset<Model> model = Assets::LoadNow<Model>(shape.ModelFileName);
            ASSERT_TRUE(model && model->skeleton) << shape.ModelFileName;
            const auto bonePosition = [&](const char* name) {
                glm::vec3 position(0);
                for (int bone = model->skeleton->Find(name); bone >= 0;
                     bone = model->skeleton->bones[size_t(bone)].parent)
                    position += model->skeleton->bones[size_t(bone)].position; // none is rotated at rest
                return position;
            };
            for (const auto& limb : limbs)
                for (size_t i = 0; i + 1 < limb.size(); ++i)
                    for (float fraction = 0.05f; fraction < 1; fraction += 0.1f)
                    {
                        const glm::vec3 from = bonePosition(limb[i]), to = bonePosition(limb[i + 1]);
                        const glm::vec3 position = glm::mix(from, to, fraction), direction = glm::normalize(to - from);
                        EXPECT_EQ(CountCoveredSides(*model, position, direction), 4)
                            << shape.ModelFileName << ": " << limb[i] << " at " << fraction;
                    }
        }
}

TEST_F(GameRaces, PlayersHaveBonesForAllEffects)
{
    for (uint32_t race = 0; race < MAIN_RACE_MAX_NUM; ++race)
    {
        const Ref<Actor> actor = CreateDisplayActor("Hero", {}, {.Race = race});
        for (const CommonEffect& effect : CommonEffects::All())
            if (const std::string bone = effect.attachPoint; !bone.empty() && !bone.starts_with("PART_"))
                EXPECT_TRUE(actor->FindBoneTransform(PART_MAIN, bone)) << race << ": " << bone;
        for (const char* bone : {"equip_right", "equip_left_hand", "equip_arrow", "Bip01 Spine2"})
            EXPECT_TRUE(actor->FindBoneTransform(PART_MAIN, bone)) << bone;
    }
}

TEST_F(GameRaces, GuildHousesStopActors)
{
    Actor::InitializeLayers();
    const auto create = [](uint32_t race, uint32_t vid) {
        const Ref<Actor> actor = CreateDisplayActor("Somebody", {}, {.Race = race});
        actor->SetVID(vid);
        actor->RefreshActor();
        return actor;
    };
    for (const uint32_t race : {14013u, 14014u, 14043u, 14050u, 14061u, 14201u})
    {
        const Ref<Actor> house = create(race, 2);
        for (float angle = 0; angle < 6.28f; angle += 0.785f) // from eight directions
        {
            const glm::vec3 from(std::sin(angle), 0, std::cos(angle));
            const Ref<Actor> hero = create(0, 1);
            hero->SetPixelPosition(from * 12.0f);
            for (int i = 0; i < 60 && !hero->TestActorCollision(); ++i)
            {
                hero->SetMovementPosition(from * -0.2f);
                Frames(1, 0.02);
            }
            EXPECT_GT(glm::dot(hero->GetInternalPosition(), from), 0.2f) << race << " from " << angle;
            DestroyNow(hero->Host());
        }
        DestroyNow(house->Host());
    }
}

namespace
{
struct GameRaceFights : GameRaces
{
    struct HitCounter final : ActorListener
    {
        void OnHit(uint32_t, IActor&, bool) override { ++hits; }
        int hits = 0;
    };

    GameRaceFights()
    {
        Actor::InitializeLayers();
        API::RemoteConfig::Create(config);
    }

    // Adds a fighter `distance` metres in front of the attacker, who stands at 0. The two look at each other.
    Ref<Actor> AddFighter(uint32_t race, float distance)
    {
        const Ref<Actor> actor = Object::Create("Fighter")->Add<Actor>();
        Outfit{.Race = race}.ApplyTo(*actor);
        actor->Host()->Add<ActorStepper>();
        auto& entity = *entities.emplace_back(std::make_unique<FakeEntity>(uint32_t(entities.size() + 1)));
        entity.AnswerIsAttackable = true;
        entity.Actor = actor;
        actor->SetVID(uint32_t(entities.size()));
        actor->SetEntity(entity);
        actor->RefreshActor();
        actor->SetPixelPosition({0, 0, -distance});
        actor->SetRotation(distance > 0 ? 180 : 0);
        return actor;
    }

    WalledMap map;
    API::RemoteConfig config;
    std::vector<std::unique_ptr<FakeEntity>> entities;
};
}

TEST_F(GameRaceFights, AttacksHitLowMonster)
{
    constexpr uint32_t StrayDog = 101;
    const std::pair<uint32_t, EnumAnimationMode> attackers[] = {{MAIN_RACE_WARRIOR_M, MODE_GENERAL},
                                                                {MAIN_RACE_WARRIOR_M, MODE_ONEHAND_SWORD},
                                                                {MAIN_RACE_WARRIOR_M, MODE_TWOHAND_SWORD},
                                                                {MAIN_RACE_ASSASSIN_W, MODE_DUALHAND_SWORD},
                                                                {MAIN_RACE_SHAMAN_W, MODE_FAN},
                                                                {MAIN_RACE_SHAMAN_M, MODE_BELL},
                                                                {MAIN_RACE_WOLFMAN_M, MODE_CLAW}};
    for (const auto& [race, mode] : attackers)
        for (int attack = NAME_COMBO_ATTACK_1; attack <= NAME_COMBO_ATTACK_4; ++attack)
        {
            HitCounter counter;
            const Ref<Actor> attacker = AddFighter(race, 0), dog = AddFighter(StrayDog, 1.2f);
            attacker->SetEventHandler(&counter);
            attacker->SetMotionMode(mode);
            Frames(1, 0.02);
            attacker->ComboAttack(EnumAnimationName(attack), /*rotation=*/0, /*blendTime=*/0);
            Frames(40, 1 / 60.0);
            EXPECT_GT(counter.hits, 0) << race << " " << EnumName(mode) << " " << attack;
            DestroyNow(attacker->Host());
            DestroyNow(dog->Host());
        }
}

// A monster's bite must not make everybody around it flinch. Under its mask, a player can attack from farther away.
TEST_F(GameRaceFights, OnlyMaskedPlayersHitBeyondPaws)
{
    constexpr uint32_t StrayDog = 101, Boar = 110, Bear = 111;
    constexpr float Distance = 1.8f; // metres
    for (const uint32_t race : {StrayDog, Boar, Bear})
        for (const EnumActorType type : {TYPE_ENEMY, TYPE_PC})
            for (int attack = 0; attack < 6; ++attack) // at random, it bites or strikes with a paw
            {
                HitCounter counter;
                const Ref<Actor> animal = AddFighter(race, 0), victim = AddFighter(MAIN_RACE_WARRIOR_M, Distance);
                animal->SetType(type);
                animal->SetEventHandler(&counter);
                Frames(1, 0.02);
                ASSERT_TRUE(animal->NormalAttack(/*direction=*/0, /*blendTime=*/0));
                Frames(60, 1 / 60.0);
                EXPECT_EQ(counter.hits > 0, type == TYPE_PC) << race << " " << EnumName(type);
                DestroyNow(animal->Host());
                DestroyNow(victim->Host());
            }
}
