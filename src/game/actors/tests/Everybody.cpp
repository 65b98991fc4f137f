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
// The game's own races, with all that their tables allow.
struct Everybody : SceneTest
{
    Everybody()
    {
        RegisterTables();
        RegisterWidgets();
        EXPECT_TRUE(Assets::Init());
        TableDatabase::Load(*Assets::LoadNow<std::string>(DatabaseAddress));
        GameData::Create(data);
    }
    ~Everybody() override { TableDatabase::Unload(); }

    static void PlayAll(const Ref<Actor>& actor, bool isRiding)
    {
        for (const auto& [mode, motions] : actor->GetRaceData()->MotionModeData)
        {
            if (isRiding != EnumName(mode).starts_with("MODE_HORSE")) continue;
            actor->SetMotionMode(mode);
            for (const auto& [name, variants] : motions.Motions)
                for (size_t i = 0; i < variants.size(); ++i)
                {
                    actor->Stop(0); // a running actor ignores hits
                    EXPECT_TRUE(actor->InterceptOnceMotion(name, 0.05f, 0, 1))
                        << actor->GetRace() << " " << EnumName(mode) << " " << EnumName(name);
                    Frames(2, 0.1);
                }
        }
    }
    GameData data;
};
}

TEST_F(Everybody, RacesWearAllPartsAndPlayAllMotions)
{
    for (int32_t row = 0; row < RaceList::CountEntities(); ++row)
    {
        const uint32_t race = uint32_t(RaceList::GetEntity(row)->RaceId);
        const Ref<Actor> actor = CreateDisplayActor("Somebody", {}, {.Race = race});
        const Asset<RaceData> record = actor->GetRaceData();
        ASSERT_TRUE(record) << race;
        EXPECT_FALSE(actor->GetModel(PART_MAIN)->GetRenderers().empty()) << race;
        PlayAll(actor, false);
        if (actor->IsPC())
        {
            for (const auto& [id, shape] : record->Shapes)
                actor->SetShape(id, 0);
            for (const auto& [id, hair] : record->Hairs)
                actor->SetHair(id);
            for (int32_t i = 0; i < ItemData::CountEntities(); ++i)
                if (const ItemData* item = ItemData::GetEntity(i);
                    !item->ModelReference.empty() && item->CanBeUsedBy(race, 200))
                    actor->AttachWeapon(uint32_t(item->Id), PART_MAIN, PART_WEAPON);
            const Ref<Actor> horse = CreateDisplayActor("Horse", {}, {.Race = Actor::HorseRace});
            actor->MountHorse(horse);
            actor->AttachActor("saddle", *horse, PART_MAIN);
            EXPECT_TRUE(actor->IsAttached()) << race;
            PlayAll(actor, true);
            Destroy(horse->Host());
        }
        Destroy(actor->Host());
        Frames(1, 0);
        EXPECT_THAT(log.Take(), testing::IsEmpty()) << race;
    }
}

namespace
{
// Returns how many of the four sides of a limb have skin or cloth at `place`.
int CoveredSides(const Model& model, glm::vec3 place, glm::vec3 way)
{
    constexpr float Near = 0.2f;
    const glm::vec3 right = glm::normalize(glm::cross(way, glm::vec3(0, 0, 1))),
                    ahead = glm::normalize(glm::cross(right, way));
    std::set<int> sides;
    for (const Model::Part& part : model.parts)
        for (const Model::Look& look : part.looks)
        {
            const auto& corners = look.mesh->Vertices();
            const auto& indices = look.mesh->Indices();
            for (size_t i = 0; i < indices.size(); ++i)
            {
                const glm::vec3 a = corners[indices[i]].position - place,
                                b = corners[indices[i % 3 == 2 ? i - 2 : i + 1]].position - place;
                const float above = glm::dot(a, way), below = glm::dot(b, way);
                if (above * below > 0 || above == below) continue;
                const glm::vec3 cut = glm::mix(a, b, above / (above - below));
                if (glm::length(cut) < Near) sides.insert((glm::dot(cut, right) > 0) * 2 + (glm::dot(cut, ahead) > 0));
            }
        }
    return int(sides.size());
}
}

// In any clothes, arms must reach to the hands, legs to the feet and the neck to the head.
TEST_F(Everybody, BodiesHaveNoGapsInAnyClothes)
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
            const auto placeOf = [&](const char* name) {
                glm::vec3 place(0);
                for (int bone = model->skeleton->Find(name); bone >= 0;
                     bone = model->skeleton->bones[size_t(bone)].above)
                    place += model->skeleton->bones[size_t(bone)].position; // none is turned at rest
                return place;
            };
            for (const auto& limb : limbs)
                for (size_t i = 0; i + 1 < limb.size(); ++i)
                    for (float share = 0.05f; share < 1; share += 0.1f)
                    {
                        const glm::vec3 from = placeOf(limb[i]), to = placeOf(limb[i + 1]);
                        EXPECT_EQ(CoveredSides(*model, glm::mix(from, to, share), glm::normalize(to - from)), 4)
                            << shape.ModelFileName << ": " << limb[i] << " at " << share;
                    }
        }
}

TEST_F(Everybody, HeroesHaveBonesForAllEffects)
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

TEST_F(Everybody, GuildHousesStopActors)
{
    Actor::InitializeLayers();
    const auto show = [](uint32_t race, uint32_t vid) {
        const Ref<Actor> actor = CreateDisplayActor("Somebody", {}, {.Race = race});
        actor->SetVID(vid);
        actor->RefreshActor();
        return actor;
    };
    for (const uint32_t race : {14013u, 14014u, 14043u, 14050u, 14061u, 14201u})
    {
        const Ref<Actor> house = show(race, 2);
        for (float turn = 0; turn < 6.28f; turn += 0.785f)
        {
            const glm::vec3 from(std::sin(turn), 0, std::cos(turn));
            const Ref<Actor> hero = show(0, 1);
            hero->SetPixelPosition(from * 12.0f);
            for (int i = 0; i < 60 && !hero->TestActorCollision(); ++i)
            {
                hero->SetMovementPosition(from * -0.2f);
                Frames(1, 0.02);
            }
            EXPECT_GT(glm::dot(hero->GetInternalPosition(), from), 0.2f) << race << " from " << turn;
            DestroyNow(hero->Host());
        }
        DestroyNow(house->Host());
    }
}

namespace
{
struct Brawl : Everybody
{
    struct Counting final : SilentListener
    {
        void OnHit(uint32_t, IActor&, bool) override { ++hits; }
        int hits = 0;
    };

    Brawl()
    {
        Actor::InitializeLayers();
        API::RemoteConfig::Create(config);
    }

    Ref<Actor> Fighter(uint32_t race, float ahead)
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
        actor->SetPixelPosition({0, 0, -ahead});
        actor->SetRotation(ahead > 0 ? 180 : 0);
        return actor;
    }

    WalledMap map;
    API::RemoteConfig config;
    std::vector<std::unique_ptr<FakeEntity>> entities;
};
}

TEST_F(Brawl, AttacksHitLowMonster)
{
    constexpr uint32_t StrayDog = 101;
    const std::pair<uint32_t, EnumAnimationMode> heroes[] = {
        {0, MODE_GENERAL}, {0, MODE_ONEHAND_SWORD}, {0, MODE_TWOHAND_SWORD}, {1, MODE_DUALHAND_SWORD},
        {3, MODE_FAN},     {7, MODE_BELL},          {8, MODE_CLAW}};
    for (const auto& [race, mode] : heroes)
        for (int blow = NAME_COMBO_ATTACK_1; blow <= NAME_COMBO_ATTACK_4; ++blow)
        {
            Counting counting;
            const Ref<Actor> hero = Fighter(race, 0), dog = Fighter(StrayDog, 1.2f);
            hero->SetEventHandler(&counting);
            hero->SetMotionMode(mode);
            Frames(1, 0.02);
            hero->ComboAttack(EnumAnimationName(blow), 0, 0);
            Frames(40, 1 / 60.0);
            EXPECT_GT(counting.hits, 0) << race << " " << EnumName(mode) << " " << blow;
            DestroyNow(hero->Host());
            DestroyNow(dog->Host());
        }
}
