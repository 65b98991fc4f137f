#include "actors/Actor.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/NetworkActorManager.h"
#include "model/GamePlayer.h"
#include "model/events/TargetEvents.h"
#include "testing/FakeWorld.h"
#include "testing/GameApplication.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Real characters on a flat map.
struct LivingCharacters : GameApplication
{
    void SetUp() override
    {
        Start();
        map.emplace();
        TargetEvents::Instance().EventOnEntityCreate.Add(
            *this, [](Ref<IGameEntity> entity) { RecordEvent(fmt::format("create:{}", entity->GetVID())); });
        TargetEvents::Instance().EventOnEntityDestroy.Add(
            *this, [](Ref<IGameEntity> entity) { RecordEvent(fmt::format("destroy:{}", entity->GetVID())); });
        log.Take();
    }
    static Ref<IGameEntity> Make(uint32_t vid, float x, uint32_t race = 101)
    {
        return CharacterManager::Instance().CreateEntity(
            {.Type = race < 8 ? TYPE_PC : TYPE_ENEMY, .VID = vid, .Race = race, .PosX = x, .IsMain = vid == 7});
    }

    // Offset from the server's position.
    static glm::vec3 Aside(const Ref<IGameEntity>& who) { return who->GetActor()->GetLocalTransform().LocalPosition(); }

    std::optional<FakeMap> map;
    Lifetime Life;
};
}

TEST_F(LivingCharacters, DistantCharactersLeaveOnePerFrame)
{
    CharacterManager& characters = CharacterManager::Instance();
    Make(1, 230);
    Frames(1);
    EXPECT_TRUE(characters.HasEntity(1)) << "without a main character nobody is too far away";
    const auto hero = Make(7, 0, MAIN_RACE_WARRIOR_M);
    EXPECT_EQ(characters.GetMainEntity(), hero);
    Make(2, 210);
    Make(3, 210.01f);
    EXPECT_FALSE(Make(3, 0)) << "the VID is in use";
    EXPECT_EQ(characters.GetEntities()[0], hero) << "the main character should be updated first";
    TakeEvents();
    Frames(1);
    EXPECT_TRUE(!characters.HasEntity(1) && characters.HasEntity(2) && characters.HasEntity(3));
    Frames(1);
    EXPECT_TRUE(!characters.HasEntity(3) && characters.HasEntity(2));
    EXPECT_EQ(TakeEvents(), "") << "the event should come after the fade";
    Frames(12);
    EXPECT_EQ(TakeEvents(), "destroy:1 destroy:3");
    characters.DestroyAll();
    EXPECT_EQ(TakeEvents(), "destroy:7 destroy:2");
    EXPECT_FALSE(hero || characters.GetMainEntity());
}

TEST_F(LivingCharacters, OverlappingCharactersAreDrawnApart)
{
    const auto hero = Make(7, 0, MAIN_RACE_WARRIOR_M), enemy = Make(1, 0.1f),
               ally = Make(2, -0.1f, MAIN_RACE_WARRIOR_M);
    Frames(40);
    const auto drawn = [](const Ref<IGameEntity>& who) { return who->GetActor()->GetLocalTransform().Position(); };
    EXPECT_EQ(drawn(hero), hero->GetActor()->GetInternalPosition()) << "the player must not be moved";
    for (const auto& [one, other] : {std::pair(hero, enemy), {hero, ally}, {enemy, ally}})
        EXPECT_GT(glm::distance(drawn(one), drawn(other)), 0.35f);
    EXPECT_NEAR(enemy->GetActor()->GetInternalPosition().x, 0.1f, 0.01f) << "the position for the server must stay";
    CharacterManager::Instance().DestroyEntity(2);
    hero->SetPixelPosition({5, 0, 0}, true);
    Frames(200);
    EXPECT_LT(glm::length(Aside(enemy)), 0.1f) << "should return once there is room";
}

TEST_F(LivingCharacters, EnemyIsMovedOutOfCameraLine)
{
    const Ref<Object> eye = Object::Create("Camera")->Add<Camera>()->Host();
    eye->SetPosition({9, 1, 0});
    const auto hero = Make(7, 0, MAIN_RACE_WARRIOR_M), before = Make(1, 1.4f), behind = Make(2, -1.4f),
               far = Make(3, 4);
    Frames(60);
    const auto aside = [](const Ref<IGameEntity>& who) { return glm::length(Aside(who)); };
    EXPECT_GT(aside(before), 0.4f);
    for (const auto& other : {hero, behind, far})
        EXPECT_LT(aside(other), 0.01f);
    eye->SetPosition({9, 6, 0});
    Frames(200, 0.02);
    EXPECT_LT(aside(before), 0.01f) << "a high camera sees past a wolf";
    float fastest = 0;
    for (float height = 6; height > 2; height -= 0.015f)
    {
        const float was = aside(before);
        eye->SetPosition({9, height, 0});
        Frames(1, 0.02);
        fastest = std::max(fastest, aside(before) - was);
    }
    EXPECT_GT(aside(before), 0.4f);
    EXPECT_LT(fastest, 0.03f) << "the wolf should move smoothly";
}

// A slope that rises to the east, behind a wall.
struct Hillside final : MapManager
{
    Hillside() { Create(*this); }
    bool IsMapReady() const override { return true; }
    float GetHeight(float x, float) const override { return x * 0.5f; }
    bool IsAttrOn(float x, float, AttrFlags flag) const override { return flag == AttrFlags::Block && x < -0.2f; }
};

TEST_F(LivingCharacters, MovedCharactersFollowGroundAndAvoidWalls)
{
    map.reset();
    const Hillside hill;
    Make(7, 0, MAIN_RACE_WARRIOR_M);
    const auto east = Make(1, 0.1f), west = Make(2, -0.1f);
    const auto place = [](const Ref<IGameEntity>& who) { return who->GetActor()->GetLocalTransform().Position(); };
    Frames(1, 0.02);
    EXPECT_LT(glm::length(Aside(east)), 0.06f) << "should not jump";
    Frames(100);
    EXPECT_GT(place(east).x, 0.3f);
    EXPECT_NEAR(place(east).y, place(east).x * 0.5f, 0.02f);
    EXPECT_GT(place(west).x, -0.25f);
}

TEST_F(LivingCharacters, EnemiesKeepMoreRoomThanPlayers)
{
    Make(7, 9, MAIN_RACE_WARRIOR_M);
    const auto apart = [](uint32_t first, float x, uint32_t race) {
        const auto one = Make(first, x, race), other = Make(first + 1, x + 0.2f, race);
        Frames(100);
        return glm::distance(one->GetActor()->GetLocalTransform().Position(),
                             other->GetActor()->GetLocalTransform().Position());
    };
    EXPECT_GT(apart(1, 0, 101), apart(3, 5, MAIN_RACE_WARRIOR_M) + 0.3f) << "enemies need room for capes and legs";
}

TEST_F(LivingCharacters, CrowdStandsStillNearItsPlaces)
{
    Make(7, 0, MAIN_RACE_WARRIOR_M);
    for (const auto& [race, count] : {std::pair(602u, 2u), {302, 12}})
    {
        std::vector<Ref<IGameEntity>> crowd;
        while (crowd.size() < count)
            crowd.push_back(Make(race + uint32_t(crowd.size()), 6 + 0.07f * float(crowd.size()), race));
        Frames(200, 0.02);
        float moved = 0;
        for (int i = 0; i < 50; ++i)
        {
            std::vector<glm::vec3> before;
            for (const auto& one : crowd)
                before.push_back(Aside(one));
            Frames(1, 0.02);
            for (size_t k = 0; k < count; ++k)
                moved += glm::distance(Aside(crowd[k]), before[k]) / float(count);
        }
        EXPECT_LT(moved, 0.2f) << race << ": the crowd should stand still";
        for (const auto& one : crowd)
            EXPECT_LT(glm::length(Aside(one)), 1.6f) << "hits use the drawn position, so it should stay near";
        for (const auto& one : crowd)
            CharacterManager::Instance().DestroyEntity(one->GetVID());
        Frames(60, 0.02);
    }
}

TEST_F(LivingCharacters, ShopsAreKeptApart)
{
    CharacterManager& characters = CharacterManager::Instance();
    characters.CreateShop({.Type = TYPE_SHOP, .VID = 5, .Race = 30000, .Name = "Furs"});
    characters.CreateShop({.Type = TYPE_SHOP, .VID = 5, .Race = 30000, .Name = "Boots"});
    EXPECT_EQ(TakeEvents(), "create:5");
    EXPECT_TRUE(characters.GetShopEntity(5) && characters.GetEntity(5) && !characters.HasEntity(5));
    Object::Create("Camera")->Add<Camera>();
    characters.Pick({}, characters.GetEntity(5));
    EXPECT_TRUE(characters.GetPickedShopVID() == 5 && characters.GetPickedInstanceVID() == 0 &&
                characters.GetPickedEntityVID() == 5);
    characters.DestroyShop(5);
    EXPECT_EQ(characters.GetPickedEntityVID(), 0u);
}

TEST_F(LivingCharacters, TouchIgnoresHiddenCharacters)
{
    const CharacterManager& characters = CharacterManager::Instance();
    const auto thief = Make(1, 0, MAIN_RACE_WARRIOR_M), other = Make(2, 3, MAIN_RACE_WARRIOR_M),
               leaving = Make(4, -3, MAIN_RACE_WARRIOR_M);
    CharacterManager::Instance().DestroyEntityFade(4);
    const Ref<Camera> eye = Object::Create("Camera")->Add<Camera>();
    eye->Host()->SetPosition({-8, 1, 0});
    eye->Host()->SetAngles({0, 90, 0});
    Frames(3);
    const auto touched = [&] { return characters.PickFromPosition(eye->ToSurface({0, 1, 0})); };
    EXPECT_EQ(touched(), thief);
    EXPECT_TRUE(leaving) << "should still be fading out";
    AffectFlagContainer hidden;
    hidden.Set(AFFECT_EUNHYEONG, true);
    thief->SetAffectFlagContainer(hidden);
    EXPECT_EQ(touched(), other);
    static_cast<GameEntity&>(*other).MountHorse(20106);
    Frames(3);
    for (const float aside : {-0.7f, 0.7f})
        EXPECT_EQ(characters.PickFromPosition(eye->ToSurface({3, 1, aside})), other) << "the horse counts";
    const auto raven = Make(3, -2, 34001);
    Frames(3);
    for (float height = 0; height < 2; height += 0.05f)
        EXPECT_NE(characters.PickFromPosition(eye->ToSurface({-2, height, 0})), raven) << height;
}

TEST_F(LivingCharacters, PlayerAndBuildingHideNoEnemyFromTouch)
{
    const auto hero = Make(7, 0, MAIN_RACE_WARRIOR_M), wolf = Make(1, 2);
    const Ref<Camera> eye = Object::Create("Camera")->Add<Camera>();
    eye->Host()->SetPosition({-8, 1, 0});
    eye->Host()->SetAngles({0, 90, 0});
    Frames(3);
    const auto touched = [&] { return CharacterManager::Instance().PickFromPosition(eye->ToSurface({0, 0.6f, 0})); };
    EXPECT_EQ(touched(), wolf);
    const auto hall =
        CharacterManager::Instance().CreateEntity({.Type = TYPE_BUILDING, .VID = 2, .Race = 14201, .PosX = -3});
    Frames(3);
    EXPECT_EQ(touched(), wolf) << "a guild's house must not hide the enemy: it fades near the camera";
    CharacterManager::Instance().DestroyEntity(1);
    EXPECT_EQ(touched(), hero);
    CharacterManager::Instance().DestroyEntity(7);
    EXPECT_EQ(touched(), hall) << "a building should be picked if nothing else is there";
}

// Random messages from the server, in any order. No entity may be left behind, and no removed entity may be called.
TEST_F(LivingCharacters, SurvivesMessagesInAnyOrder)
{
    CharacterManager& characters = CharacterManager::Instance();
    NetworkActorManager actors;
    std::mt19937 random(5);
    const auto any = [&random](uint32_t limit) { return uint32_t(random() % limit); };
    constexpr uint32_t Races[] = {0, 1, 3, 101, 102, 9001, 14201, 20101, 99999};
    // A listener of a removal may remove others.
    TargetEvents::Instance().EventOnEntityDestroy.Add(*this, [&](Ref<IGameEntity>) {
        if (any(8) == 0) characters.DestroyEntityFade(any(6));
    });
    actors.SetMainActorVID(1);
    for (int i = 0; i < 1000; ++i)
    {
        const uint32_t vid = any(6);
        const glm::vec2 place(float(any(500)), float(any(500)));
        switch (any(9))
        {
        case 0:
        case 1:
        {
            NetworkActorData actor{.Type = EnumActorType(any(13)),
                                   .VID = vid,
                                   .StateFlags = EnumEntityStateFlag(any(32)),
                                   .Race = Races[any(std::size(Races))]};
            actor.AffectFlags = AffectFlagContainer(uint64_t(random()) << 32 | random());
            actor.WeaponId = any(2) ? 10 : any(50000);
            actor.MountVnum = any(4) ? 0 : 20101;
            actor.SetPosition(place);
            actors.AppendActor(actor);
            break;
        }
        case 2:
        case 3: actors.MoveActor({vid, any(9000), place, float(any(360)), any(256), any(256), any(3000)}); break;
        case 4:
            actors.UpdateActor({.VID = vid,
                                .Armor = any(12000),
                                .Weapon = any(50),
                                .AffectFlags = AffectFlagContainer(uint64_t(random()) << 32 | random())});
            break;
        case 5: actors.SyncActor(vid, place); break;
        case 6: actors.RemoveActor(vid); break;
        case 7:
            if (const auto entity = characters.GetEntity(vid)) any(2) ? entity->Die() : entity->Stun();
            break;
        case 8:
            if (any(10) == 0)
            {
                actors.Destroy();
                characters.Destroy();
                actors.SetMainActorVID(any(6));
            }
            break;
        }
        actors.Update();
        Frames(1, 0.001 * any(100));
        for (const Ref<IGameEntity>& entity : characters.GetEntities())
        {
            const glm::vec3 at = entity->GetPixelPosition();
            ASSERT_TRUE(std::isfinite(at.x) && std::isfinite(at.y) && std::isfinite(at.z)) << i;
        }
    }
    actors.Destroy();
    characters.DestroyAll();
    Frames(2);
    EXPECT_EQ(Scene::FindAll<Actor>().size(), 0u);
    for (const std::string& line : log.Take())
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("Null reference")));
}
