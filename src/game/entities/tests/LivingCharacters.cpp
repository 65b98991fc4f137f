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
    static constexpr uint32_t MainVid = 7, Wolf = 101;

    // Creates a player or an enemy, by its race. The one with MainVid is the local player's character.
    static Ref<IGameEntity> Create(uint32_t vid, float x, uint32_t race = Wolf)
    {
        return CharacterManager::Instance().CreateEntity({.Type = race < MAIN_RACE_MAX_NUM ? TYPE_PC : TYPE_ENEMY,
                                                          .VID = vid,
                                                          .Race = race,
                                                          .PosX = x,
                                                          .IsMain = vid == MainVid});
    }
    static Ref<IGameEntity> CreateMain(float x) { return Create(MainVid, x, MAIN_RACE_WARRIOR_M); }

    // Characters that overlap are drawn beside their position.
    static glm::vec3 GetDrawnPosition(const Ref<IGameEntity>& entity)
    {
        return entity->GetActor()->GetLocalTransform().Position();
    }
    static float GetDrawnOffset(const Ref<IGameEntity>& entity)
    {
        return glm::length(entity->GetActor()->GetLocalTransform().LocalPosition());
    }
    static Ref<Camera> CreateCamera(glm::vec3 position)
    {
        const Ref<Camera> camera = Object::Create("Camera")->Add<Camera>();
        camera->Host()->SetPosition(position);
        return camera;
    }

    std::optional<FakeMap> map;
    Lifetime Life;
};
}

TEST_F(LivingCharacters, DistantCharactersLeaveOnePerFrame)
{
    constexpr float ViewRange = 210; // characters leave beyond it, but appear only within 200
    CharacterManager& characters = CharacterManager::Instance();
    Create(1, 230);
    Frames(1);
    EXPECT_TRUE(characters.HasEntity(1)) << "without a main character nobody is too far away";
    const auto hero = CreateMain(0);
    EXPECT_EQ(characters.GetMainEntity(), hero);
    Create(2, ViewRange);
    Create(3, ViewRange + 0.01f);
    EXPECT_FALSE(Create(3, 0)) << "the VID is in use";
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
    const auto hero = CreateMain(0), enemy = Create(1, 0.1f), ally = Create(2, -0.1f, MAIN_RACE_WARRIOR_M);
    Frames(40);
    EXPECT_EQ(GetDrawnPosition(hero), hero->GetActor()->GetInternalPosition()) << "the player must not be moved";
    for (const auto& [one, other] : {std::pair(hero, enemy), {hero, ally}, {enemy, ally}})
        EXPECT_GT(glm::distance(GetDrawnPosition(one), GetDrawnPosition(other)), 0.35f);
    EXPECT_NEAR(enemy->GetActor()->GetInternalPosition().x, 0.1f, 0.01f) << "the position for the server must stay";
    CharacterManager::Instance().DestroyEntity(2);
    hero->SetPixelPosition({5, 0, 0}, true);
    Frames(200);
    EXPECT_LT(GetDrawnOffset(enemy), 0.1f) << "should return once there is room";
}

TEST_F(LivingCharacters, EnemyIsMovedOutOfCameraLine)
{
    const Ref<Object> camera = CreateCamera({9, 1, 0})->Host();
    const auto hero = CreateMain(0), inFront = Create(1, 1.4f), behind = Create(2, -1.4f), far = Create(3, 4);
    Frames(60);
    EXPECT_GT(GetDrawnOffset(inFront), 0.4f);
    for (const auto& other : {hero, behind, far})
        EXPECT_LT(GetDrawnOffset(other), 0.01f);
    camera->SetPosition({9, 6, 0});
    Frames(200, 0.02);
    EXPECT_LT(GetDrawnOffset(inFront), 0.01f) << "a high camera sees past a wolf";
    float largestStep = 0;
    for (float height = 6; height > 2; height -= 0.015f)
    {
        const float lastOffset = GetDrawnOffset(inFront);
        camera->SetPosition({9, height, 0});
        Frames(1, 0.02);
        largestStep = std::max(largestStep, GetDrawnOffset(inFront) - lastOffset);
    }
    EXPECT_GT(GetDrawnOffset(inFront), 0.4f);
    EXPECT_LT(largestStep, 0.03f) << "the wolf should move smoothly";
}

// A slope that rises along +x, here called east, behind a wall.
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
    CreateMain(0);
    const auto east = Create(1, 0.1f), west = Create(2, -0.1f);
    Frames(1, 0.02);
    EXPECT_LT(GetDrawnOffset(east), 0.06f) << "should not jump";
    Frames(100);
    EXPECT_GT(GetDrawnPosition(east).x, 0.3f);
    EXPECT_NEAR(GetDrawnPosition(east).y, GetDrawnPosition(east).x * 0.5f, 0.02f) << "on the slope";
    EXPECT_GT(GetDrawnPosition(west).x, -0.25f) << "in front of the wall";
}

TEST_F(LivingCharacters, EnemiesKeepMoreRoomThanPlayers)
{
    CreateMain(9);
    const auto getDistanceOfPair = [](uint32_t firstVid, float x, uint32_t race) {
        const auto first = Create(firstVid, x, race), second = Create(firstVid + 1, x + 0.2f, race);
        Frames(100);
        return glm::distance(GetDrawnPosition(first), GetDrawnPosition(second));
    };
    const float ofEnemies = getDistanceOfPair(1, 0, Wolf), ofPlayers = getDistanceOfPair(3, 5, MAIN_RACE_WARRIOR_M);
    EXPECT_GT(ofEnemies, ofPlayers + 0.3f) << "enemies need room for capes and legs";
}

TEST_F(LivingCharacters, CrowdStandsStillNearItsPositions)
{
    CreateMain(9);
    struct Crowd
    {
        uint32_t race;
        size_t count;
    };
    for (const auto& [race, count] : {Crowd{602, 2}, {302, 12}}) // barrow kings and archers
    {
        std::vector<Ref<IGameEntity>> crowd;
        while (crowd.size() < count)
            crowd.push_back(Create(race + uint32_t(crowd.size()), 6 + 0.07f * float(crowd.size()), race));
        Frames(200, 0.02);
        float averageWay = 0; // of a character in a second
        for (int i = 0; i < 50; ++i)
        {
            std::vector<glm::vec3> lastPositions;
            for (const auto& entity : crowd)
                lastPositions.push_back(GetDrawnPosition(entity));
            Frames(1, 0.02);
            for (size_t k = 0; k < count; ++k)
                averageWay += glm::distance(GetDrawnPosition(crowd[k]), lastPositions[k]) / float(count);
        }
        EXPECT_LT(averageWay, 0.2f) << race << ": the crowd should stand still";
        for (const auto& entity : crowd)
            EXPECT_LT(GetDrawnOffset(entity), 1.6f) << "hits use the drawn position, so it should stay near";
        for (const auto& entity : crowd)
            CharacterManager::Instance().DestroyEntity(entity->GetVID());
        Frames(60, 0.02);
    }
}

TEST_F(LivingCharacters, ShopsAreKeptApart)
{
    constexpr uint32_t ShopVid = 5;
    CharacterManager& characters = CharacterManager::Instance();
    characters.CreateShop({.Type = TYPE_SHOP, .VID = ShopVid, .Race = 30000, .Name = "Furs"});
    characters.CreateShop({.Type = TYPE_SHOP, .VID = ShopVid, .Race = 30000, .Name = "Boots"});
    EXPECT_EQ(TakeEvents(), "create:5") << "the VID of the second shop is in use";
    EXPECT_TRUE(characters.GetShopEntity(ShopVid));
    EXPECT_TRUE(characters.GetEntity(ShopVid));
    EXPECT_FALSE(characters.HasEntity(ShopVid));

    CreateCamera({});
    characters.Pick({}, characters.GetEntity(ShopVid));
    EXPECT_EQ(characters.GetPickedShopVID(), ShopVid);
    EXPECT_EQ(characters.GetPickedEntityVID(), ShopVid);
    EXPECT_EQ(characters.GetPickedInstanceVID(), 0u);
    characters.DestroyShop(ShopVid);
    EXPECT_EQ(characters.GetPickedEntityVID(), 0u);
}

TEST_F(LivingCharacters, TouchIgnoresHiddenCharacters)
{
    constexpr uint32_t LeavingVid = 4, Horse = 20106, Raven = 34001; // the raven is a pet
    CharacterManager& characters = CharacterManager::Instance();
    const auto thief = Create(1, 0, MAIN_RACE_WARRIOR_M), other = Create(2, 3, MAIN_RACE_WARRIOR_M),
               leaving = Create(LeavingVid, -3, MAIN_RACE_WARRIOR_M);
    characters.DestroyEntityFade(LeavingVid);
    const Ref<Camera> camera = CreateCamera({-8, 1, 0});
    camera->Host()->SetAngles({0, 90, 0}); // along the row of characters
    Frames(3);
    const auto pickAt = [&](glm::vec3 position) { return characters.PickFromPosition(camera->ToSurface(position)); };
    EXPECT_EQ(pickAt({0, 1, 0}), thief);
    EXPECT_TRUE(leaving) << "should still be fading out";

    AffectFlagContainer hidden;
    hidden.Set(AFFECT_EUNHYEONG, true); // makes the thief invisible
    thief->SetAffectFlagContainer(hidden);
    EXPECT_EQ(pickAt({0, 1, 0}), other);
    static_cast<GameEntity&>(*other).MountHorse(Horse);
    Frames(3);
    for (const float endOfHorse : {-0.7f, 0.7f})
        EXPECT_EQ(pickAt({3, 1, endOfHorse}), other) << "a touch on the horse should pick the rider";
    const auto raven = Create(3, -2, Raven);
    Frames(3);
    for (float height = 0; height < 2; height += 0.05f)
        EXPECT_NE(pickAt({-2, height, 0}), raven) << height;
}

TEST_F(LivingCharacters, PlayerAndBuildingHideNoEnemyFromTouch)
{
    constexpr uint32_t WolfVid = 1, HouseVid = 2, GuildHouse = 14201;
    CharacterManager& characters = CharacterManager::Instance();
    const auto hero = CreateMain(0), wolf = Create(WolfVid, 2);
    const Ref<Camera> camera = CreateCamera({-8, 1, 0});
    camera->Host()->SetAngles({0, 90, 0});
    Frames(3);
    const auto pickMiddle = [&] { return characters.PickFromPosition(camera->ToSurface({0, 0.6f, 0})); };
    EXPECT_EQ(pickMiddle(), wolf);
    const auto house =
        characters.CreateEntity({.Type = TYPE_BUILDING, .VID = HouseVid, .Race = GuildHouse, .PosX = -3});
    Frames(3);
    EXPECT_EQ(pickMiddle(), wolf) << "a guild's house must not hide the enemy: it fades near the camera";
    characters.DestroyEntity(WolfVid);
    EXPECT_EQ(pickMiddle(), hero);
    characters.DestroyEntity(MainVid);
    EXPECT_EQ(pickMiddle(), house) << "a building should be picked if nothing else is there";
}

// Random messages from the server, in any order. No entity may be left behind, and no removed entity may be called.
TEST_F(LivingCharacters, SurvivesMessagesInAnyOrder)
{
    constexpr uint32_t MaxVid = 6, Horse = 20101, Sword = 10;
    constexpr uint32_t Races[] = {0, 1, 3, Wolf, 102, 9001, 14201, Horse, /*unknown*/ 99999};
    CharacterManager& characters = CharacterManager::Instance();
    NetworkActorManager actors;
    std::mt19937 generator(5);
    const auto random = [&](uint32_t limit) { return uint32_t(generator() % limit); };
    const auto randomAffects = [&] { return AffectFlagContainer(uint64_t(generator()) << 32 | generator()); };
    // A listener of a removal may remove others.
    TargetEvents::Instance().EventOnEntityDestroy.Add(*this, [&](Ref<IGameEntity>) {
        if (random(8) == 0) characters.DestroyEntityFade(random(MaxVid));
    });
    actors.SetMainActorVID(1);
    for (int i = 0; i < 1000; ++i)
    {
        const uint32_t vid = random(MaxVid);
        const glm::vec2 position(float(random(500)), float(random(500)));
        switch (random(9))
        {
        case 0:
        case 1:
        {
            NetworkActorData actor{.AffectFlags = randomAffects(),
                                   .Type = EnumActorType(random(13)),
                                   .VID = vid,
                                   .StateFlags = EnumEntityStateFlag(random(32)),
                                   .Race = Races[random(std::size(Races))]};
            actor.WeaponId = random(2) ? Sword : random(50000);
            actor.MountVnum = random(4) ? 0 : Horse;
            actor.SetPosition(position);
            actors.AppendActor(actor);
            break;
        }
        case 2:
        case 3:
            actors.MoveActor({.VID = vid,
                              .Time = random(9000),
                              .Pos = position,
                              .Rotation = float(random(360)),
                              .Func = random(256),
                              .Arg = random(256),
                              .Duration = random(3000)});
            break;
        case 4:
            actors.UpdateActor(
                {.VID = vid, .Armor = random(12000), .Weapon = random(50), .AffectFlags = randomAffects()});
            break;
        case 5: actors.SyncActor(vid, position); break;
        case 6: actors.RemoveActor(vid); break;
        case 7:
            if (const auto entity = characters.GetEntity(vid)) random(2) ? entity->Die() : entity->Stun();
            break;
        case 8:
            if (random(10) == 0)
            {
                actors.Destroy();
                characters.Destroy();
                actors.SetMainActorVID(random(MaxVid));
            }
            break;
        }
        actors.Update();
        Frames(1, 0.001 * random(100));
        for (const Ref<IGameEntity>& entity : characters.GetEntities())
        {
            const glm::vec3 current = entity->GetPixelPosition();
            ASSERT_TRUE(std::isfinite(current.x) && std::isfinite(current.y) && std::isfinite(current.z)) << i;
        }
    }
    actors.Destroy();
    characters.DestroyAll();
    Frames(2);
    EXPECT_EQ(Scene::FindAll<Actor>().size(), 0u);
    for (const std::string& line : log.Take())
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("Null reference")));
}
