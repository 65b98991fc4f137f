#include "actors/Outfit.h"
#include "core/AssetManager.h"
#include "data/Tables.h"
#include "model/GameData.h"
#include "tables/TableDatabase.h"
#include "testing/Testing.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace GameMain::MetaData;
using namespace Platform::Testing;

namespace
{
// The game's own races, in all that their tables allow.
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
            const bool isRidingMode = (mode >= MODE_HORSE && mode <= MODE_HORSE_BELL) || mode == MODE_HORSE_CLAW;
            if (isRiding != isRidingMode) continue;
            actor->SetMotionMode(mode);
            for (const auto& [name, variants] : motions.Motions)
                for (size_t i = 0; i < variants.size(); ++i)
                {
                    actor->Stop(0); // who runs takes no blow
                    EXPECT_TRUE(actor->InterceptOnceMotion(name, 0.05f, 0, 1)) << actor->GetRace() << " " << EnumName(mode) << " " << EnumName(name);
                    Frames(2, 0.1);
                }
        }
    }
    GameData data;
};
}

TEST_F(Everybody, IsDressedAndMoves)
{
    for (int32_t row = 0; row < RaceList::CountEntities(); ++row)
    {
        const uint32_t race = uint32_t(RaceList::GetEntity(row)->RaceId);
        const Ref<Actor> actor = ShowActor("Somebody", {}, {.Race = race});
        const Asset<RaceData> record = actor->GetRaceData();
        ASSERT_TRUE(record) << race;
        EXPECT_FALSE(actor->GetModel(PART_MAIN)->GetRenderers().empty()) << race;
        PlayAll(actor, false);
        if (actor->IsPC())
        {
            for (const auto& [id, shape] : record->Shapes) actor->SetShape(id, 0);
            for (const auto& [id, hair] : record->Hairs) actor->SetHair(id);
            for (int32_t i = 0; i < ItemData::CountEntities(); ++i)
                if (const ItemData* item = ItemData::GetEntity(i); !item->ModelReference.empty() && item->IsFor(race, 200))
                    actor->AttachWeapon(uint32_t(item->Id), PART_MAIN, PART_WEAPON);
            const Ref<Actor> horse = ShowActor("Horse", {}, {.Race = Actor::HorseRace});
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

TEST_F(Everybody, IsStoppedByTheHousesOfGuilds)
{
    Actor::InitializeLayers();
    const auto show = [](uint32_t race, uint32_t vid) {
        const Ref<Actor> actor = ShowActor("Somebody", {}, {.Race = race});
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
