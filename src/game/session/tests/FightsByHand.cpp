#include "PlayedFights.h"
#include "actors/IActor.h"
#include "drawing/Camera.h"
#include "entities/Emotion.h"
#include "entities/EntityHUD.h"
#include "entities/ObstacleAvoidance.h"
#include "model/GameItem.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/TargetEvents.h"
#include "runtime/Pool.h"
#include "server/Fights.h"
#include "ui/Input.h"
#include "ui/controls/ButtonAutoAttack.h"
#include "world/DistanceField.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Bubble final : Living, EntityHUD // the main character's speech bubble
{
    void SetType(uint32_t, EnumActorType) override {}
    void SetVisibleName(const std::string&) override {}
    void SetGuildName(const std::string&) override {}
    void SetMessageBubbleActive(bool) override {}
    void SetMessageBubbleText(const std::string& text) override { said = text; }
    std::string said;
};

struct Playing final : Component // updates the player, as the main screen does
{
    void Update(float) override { GamePlayer::Instance().Update(); }
};

// Attacks and skills by touch. Each tap must affect the intended target, or the player is told why it can't.
struct FightsByHand : PlayedFights
{
    void SetUp() override
    {
        PlayedFights::SetUp();
        TargetEvents::Instance().EventCreateEntityHUD.Add(
            *this, [this](Ref<IGameEntity>) -> Ref<EntityHUD> { return bubble; });
        Hero()->AttachTextTail(); // the character was created before the bubble
        const auto hear = [this](auto& event) {
            event.Add(*this, [this](const std::string& reason) { bubble.said = reason; });
        };
        hear(QuickBarEvents::Instance().EventCannotUseSkill);
        hear(QuickBarEvents::Instance().EventCannotAttack);
        hear(QuickBarEvents::Instance().EventCannotShot);
        eye = Object::Create("Eye");
        eye->Add<Camera>();
        eye->Add<Playing>();
        for (const char* point : {"MAX_HP", "HP"})
            DevServer::RunCommand(server, fmt::format("point {} 30000", point));
    }
    static Ref<IGameEntity> Hero() { return CharacterManager::Instance().GetMainEntity(); }
    static Ref<IGameEntity> See(const DevServer::WorldEntity& one)
    {
        return CharacterManager::Instance().GetEntity(one.Vid());
    }

    // Runs client and server faster than real time until `test` is true, for at most `seconds` of game time.
    template<class Test> bool Within(double seconds, Test test)
    {
        Play(seconds, test);
        for (int i = 0; i < 100 && !test(); ++i) // the server may need more real time than a few frames take
        {
            Frames(1, 0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return test();
    }
    template<class Test> void Play(double seconds, Test test)
    {
        for (double passed = 0; passed < seconds && !test(); passed += frame)
        {
            if (const auto hero = Hero())
                eye->SetPosition(hero->GetPixelPosition() + glm::vec3(0, 4, -8)); // the camera looks along +z
            Clock::Skip(frame);
            Frames(1, frame);
            do
                std::this_thread::sleep_for(std::chrono::microseconds(300));
            while (!Pool::IsIdle()); // a busy machine must not delay pathfinding
        }
    }
    void Pass(double seconds)
    {
        Play(seconds, [] { return false; });
    }

    void Ride()
    {
        DevServer::RunCommand(server, fmt::format("skill {} 21", SkillIndex_Riding));
        GameRequests::Instance().SendChatPacket("/user_horse_ride", CHAT_TYPE_TALKING);
        ASSERT_TRUE(Within(5, [&] { return GamePlayer::Instance().IsMountingHorse(); }));
        Pass(1);
    }
    void StandAt(glm::vec3 place) // facing +z
    {
        ServerPlayer().Body().Stand(MapManager::Instance().LocalToGlobalPosition({place.x, place.z}));
        Hero()->SetPixelPosition(place, false);
        GamePlayer::Instance().Stop(); // last: this sends the position to the server
        Pass(0.1);
        Hero()->LookAtDestPixelPosition(place + glm::vec3(0, 0, 5));
    }

    // ---- touch and stick

    void Choose(const DevServer::WorldEntity& one)
    {
        CharacterManager::Instance().Pick({}, See(one));
        GamePlayer::Instance().SetTouchState(TS_CLICK, false);
        Pass(0.1);
    }
    void TapTwice(const DevServer::WorldEntity& one)
    {
        Choose(one);
        GamePlayer::Instance().SetTouchState(TS_DOUBLE_CLICK, false);
    }
    void PushStick(bool isPushed, float degrees = 90) // 90 = away from the camera
    {
        GamePlayer& player = GamePlayer::Instance();
        player.JoystickAngle = glm::radians(degrees);
        player.JoystickDown = player.JoystickWalk = isPushed;
        player.SetJoystickDragging(isPushed);
        player.ClearAutoAttackTargetActorID();
        player.OnSteeringChanged();
    }
    void LetGo()
    {
        GamePlayer& player = GamePlayer::Instance();
        player.SetAttackKeyState(false);
        player.SetSingleDIKKeyState(Key::W, false);
        PushStick(false);
        player.ClearReservedAction();
        player.SetTarget(0, true);
        CharacterManager::Instance().ClearPicked();
    }

    // Learns a skill, lets all cooldowns pass and returns the skill's slot.
    uint32_t Ready(uint32_t skill)
    {
        Learn(*MetaData::SkillData::GetEntityByKeySkillData_Key_Id(int32_t(skill)));
        Clock::Skip(100);
        Pass(0.3);
        return uint32_t(*GamePlayer::Instance().GetSkillSlotIndex(int32_t(skill)));
    }
    static bool IsHurt(const DevServer::WorldEntity& one) { return one.health < one.mostHealth; }
    DevServer::WorldEntity& PutMateAhead(float ahead) // with 1 health
    {
        constexpr uint32_t Vid = 600;
        const glm::vec3 self = Hero()->GetPixelPosition();
        DevServer::WorldEntity& mate = server.Data.Add(
            TYPE_PC, MAIN_RACE_WARRIOR_M, MapManager::Instance().LocalToGlobalPosition({self.x, self.z + ahead}), Vid);
        mate.health = 1;
        mate.mostHealth = 1000;
        mate.empire = ServerPlayer().Body().empire;
        server.Data.RefreshViews();
        EXPECT_TRUE(Soon([&] { return IsSeen(&mate); }));
        return mate;
    }

    DevServer::WorldEntity& PutStrangerBeside(float away, float ahead) // a player of another empire
    {
        const glm::vec3 self = Hero()->GetPixelPosition();
        const glm::vec2 place = MapManager::Instance().LocalToGlobalPosition({self.x + away, self.z + ahead});
        DevServer::WorldEntity& made = server.Data.Add(TYPE_PC, MAIN_RACE_ASSASSIN_W, place, server.Data.NewVid());
        made.name = "Selka";
        made.empire = 2;
        made.health = made.mostHealth = 1'000'000;
        server.Data.RefreshViews();
        EXPECT_TRUE(Soon([&] { return IsSeen(&made); }));
        return made;
    }
    void Hide(DevServer::WorldEntity& one, bool isHidden)
    {
        one.SetFlag(AFFECT_EUNHYEONG, isHidden);
        ServerPlayer().Send(PacketGCCharacterUpdate{
            .VID = one.Vid(), .MovingSpeed = 100, .AttackSpeed = 100, .AffectFlag = one.looks.AffectFlag});
        EXPECT_TRUE(Within(2, [&] { return See(one)->CanPickInstance() != isHidden; }));
    }

    void WearMask()
    {
        DevServer::Fights::Begin(
            server.Data, ServerPlayer().Body(),
            {.type = NEW_AFFECT_POLYMORPH, .value = Dog, .flag = AFFECT_POLYMORPH, .end = DevServer::Now() + 60'000});
    }

    static constexpr uint32_t Potion = 27001;
    uint32_t DropPotion() // at the player's feet; returns its VID
    {
        GamePlayer& player = GamePlayer::Instance();
        ServerPlayer().Give(Potion, 1);
        EXPECT_TRUE(Within(5, [&] { return player.IsAnyItemById(Potion); }));
        GameNetworkStream::Instance().SendItemDropPacket(INVENTORY, uint16_t(player.GetItemById(Potion).first), 1);
        EXPECT_TRUE(Within(5, [&] {
            return !server.Data.ground.empty() &&
                   GameItem::Instance().GetGroundItemPosition(server.Data.ground.begin()->first);
        }));
        return server.Data.ground.begin()->first;
    }

    double frame = 0.02;
    Ref<Object> eye;
    Bubble bubble;
};

glm::vec3 FieldWithStone(glm::vec3 near) // a place with a stone 5 ahead, along +z
{
    const auto isFree = [](float x, float z) { return !MapManager::Instance().IsAttrOn(x, z, AttrFlags::Block); };
    const auto hasStone = [&](glm::vec3 at) {
        bool isOpen = !isFree(at.x, at.z + 5);
        for (float i = 0; i < 12 && isOpen; ++i)
            for (const float aside : {-3, -2, 2, 3})
                isOpen = isOpen && isFree(at.x + aside, at.z + i) && (std::abs(i - 5) < 2 || isFree(at.x, at.z + i));
        return isOpen;
    };
    for (float away = 0; away < 100; ++away)
        for (float x = -away; x <= away; ++x)
            for (const float z : {-away, away})
                if (const glm::vec3 at = near + glm::vec3(x, 0, z); hasStone(at)) return at;
    ADD_FAILURE() << "there should be a stone nearby";
    return near;
}

// Finds two places 10 apart with an obstacle between them. The way around it has `least` to `most` steps.
std::pair<glm::vec3, glm::vec3> FindApart(glm::vec3 near, int least, int most)
{
    constexpr int Across = 10, Around = 400;
    const auto grids = MapManager::Instance().GetMap()->Grids();
    const auto place = [](glm::ivec2 cell) { return glm::vec3(-(float(cell.x) + 0.5f), 0, float(cell.y) + 0.5f); };
    const DistanceField home = DijkstraMap(*grids, near, near, {});
    const glm::ivec2 middle = CellAt(near);
    for (int x = -Around; x < Around; x += 2)
        for (int z = -Around; z < Around; z += 2)
        {
            const glm::ivec2 from = middle + glm::ivec2(x, z), to = from + glm::ivec2(0, Across);
            if (grids->IsBlocked(from) || grids->IsBlocked(to) || home.StepsAt(from) == DistanceField::NotReached)
                continue;
            if (home.StepsAt(to) != DistanceField::NotReached &&
                std::abs(home.StepsAt(to) - home.StepsAt(from)) < least)
                continue; // the way may be too short
            const int steps = DijkstraMap(*grids, place(from), place(to), {}).StepsAt(from);
            if (steps >= least && steps <= most) return {place(from), place(to)};
        }
    ADD_FAILURE() << "there should be such places nearby";
    return {near, near};
}

glm::vec3 Shore(glm::vec3 near) // a place with water ahead, along +z
{
    const MapManager& map = MapManager::Instance();
    const auto isWater = [&map](float x, float z) {
        return map.IsAttrOn(x, z, AttrFlags::Water) && map.GetWaterHeight(x, z) >= map.GetTerrainHeight(x, z);
    };
    const auto isShore = [&](glm::vec3 at) {
        for (float x = -2; x <= 2; ++x)
            if (map.IsAttrOn(at.x + x, at.z - 2, AttrFlags::Block) || map.IsAttrOn(at.x + x, at.z, AttrFlags::Block) ||
                !isWater(at.x + x, at.z + 6))
                return false;
        return true;
    };
    for (float away = 0; away < 200; away += 2)
        for (float x = -away; x <= away; x += 2)
            for (const float z : {-away, away})
                for (const glm::vec3 way : {glm::vec3(x, 0, z), glm::vec3(z, 0, x)})
                    if (isShore(near + way)) return near + way;
    ADD_FAILURE() << "there should be a shore nearby";
    return near;
}

glm::vec3 Hillside(glm::vec3 near) // a slope that rises along +z
{
    const MapManager& map = MapManager::Instance();
    const auto rises = [&map](glm::vec3 at) {
        constexpr float Least = 1, Most = 1.5f; // rise over 3 units
        for (float i = -5; i <= 5; ++i)
            if (map.IsAttrOn(at.x, at.z + i, AttrFlags::Block)) return false;
        const float here = map.GetHeight(at.x, at.z), up = map.GetHeight(at.x, at.z + 3) - here,
                    down = here - map.GetHeight(at.x, at.z - 3);
        return std::min(up, down) > Least && std::max(up, down) < Most;
    };
    for (float x = -100; x < 100; ++x)
        for (float z = -100; z < 100; ++z)
            if (const glm::vec3 at = near + glm::vec3(x, 0, z); rises(at)) return at;
    ADD_FAILURE() << "there should be a hill nearby";
    return near;
}
}

TEST_P(FightsByHand, AttacksHitTappedEnemy)
{
    const struct
    {
        const char* name;
        float ahead;
        bool hasStone;
    } rows[] = {{"near", 2, false}, {"far", 14, false}, {"behind a stone", 10, true}, {"behind the player", -3, false}};
    const glm::vec3 field = Hero()->GetPixelPosition(), stony = FieldWithStone(field);
    for (const bool rides : {false, true})
    {
        if (rides) ASSERT_NO_FATAL_FAILURE(Ride());
        for (const auto& row : rows)
            for (const bool isHeld : {false, true})
            {
                SCOPED_TRACE(fmt::format("{}, {}, {}", row.name, rides ? "mounted" : "on foot",
                                         isHeld ? "attack button" : "tapped"));
                StandAt(row.hasStone ? stony : field);
                const auto& dog = PutDogBeside(0, row.ahead);
                if (isHeld)
                {
                    Choose(dog);
                    GamePlayer::Instance().SetAttackKeyState(true);
                }
                else
                    TapTwice(dog);
                EXPECT_TRUE(Within(12, [&] { return IsHurt(dog); })) << bubble.said;
                LetGo();
                server.Data.Remove(dog.Vid());
                Pass(1.5);
            }
    }
}

// Tall and long enemies, also between the camera and the player, and on a hillside.
TEST_P(FightsByHand, AttacksHitBodiesOfAllSizes)
{
    const glm::vec3 field = Hero()->GetPixelPosition(), hillside = Hillside(field);
    constexpr uint32_t GreatBear = 116, NightWolf = 119;
    const struct
    {
        const char* name;
        uint32_t race;
        glm::vec3 from, way;
    } rows[] = {{"ahead", NightWolf, field, {0, 0, 3.5f}},         {"before the eye", NightWolf, field, {0, 0, -3.5f}},
                {"at the side", GreatBear, field, {-3.5f, 0, 0}},  {"uphill", NightWolf, hillside, {0, 0, 2.5f}},
                {"far uphill", GreatBear, hillside, {0, 0, 3.5f}}, {"downhill", Dog, hillside, {0, 0, -2}}};
    for (const bool rides : {false, true})
    {
        if (rides) ASSERT_NO_FATAL_FAILURE(Ride());
        for (const auto& row : rows)
        {
            StandAt(row.from);
            const auto& enemy = PutBeside(row.race, row.way.x, row.way.z);
            Choose(enemy);
            Pass(1); // by then it is drawn a little aside
            GamePlayer::Instance().SetAttackKeyState(true);
            EXPECT_TRUE(Within(3, [&] { return IsHurt(enemy); }))
                << row.race << " " << row.name << (rides ? ", mounted" : "");
            LetGo();
            server.Data.Remove(enemy.Vid());
            Pass(1);
        }
    }
}

TEST_P(FightsByHand, LastComboHitThrowsEnemyDown)
{
    if (Hero()->IsBowMode()) GTEST_SKIP() << "arrows don't throw enemies down";
    StandAt(Hero()->GetPixelPosition());
    const auto& dog = PutDogBeside(0, 2);
    GamePlayer::Instance().SetAttackKeyState(true);
    const auto falls = [&] {
        const EnumAnimationName motion = See(dog)->GetActor()->GetMotionName();
        return motion == NAME_DAMAGE_FLYING || motion == NAME_DAMAGE_FLYING_BACK;
    };
    EXPECT_TRUE(Within(6, falls)) << "the next combo should not cut off the last hit";
}

// Enemies anywhere within reach, from right beside the player or the horse to the edge of the reach.
TEST_P(FightsByHand, EachAttackHitsEnemyInReach)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const bool rides : {false, true})
    {
        if (rides) ASSERT_NO_FATAL_FAILURE(Ride());
        for (const float aside : {0.0f, 0.3f})
            for (float ahead = rides ? 1 : 1.6f; ahead < 2.6f; ahead += rides ? 0.25f : 0.1f)
            {
                StandAt(field);
                const auto& dog = PutDogBeside(aside, ahead);
                GamePlayer::Instance().SetAttackKeyState(true);
                GamePlayer::Instance().SetAttackKeyState(false);
                EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); })) << ahead << (rides ? ", mounted" : "");
                LetGo();
                server.Data.Remove(dog.Vid());
                Pass(1);
            }
    }
}

// The player taps within one frame, or before the server has answered the horse button.
TEST_P(FightsByHand, AttackSurvivesMounting)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    ASSERT_NO_FATAL_FAILURE(Ride());
    for (const bool pressesHorse : {false, true, true})
    {
        StandAt(field);
        const auto& dog = PutDogBeside(0, 2);
        Choose(dog);
        const bool rode = player.IsMountingHorse();
        if (pressesHorse)
        {
            player.StartWaitingForMount();
            GameRequests::SendCommand(rode ? "/ride" : "/user_horse_ride");
        }
        player.SetAttackKeyState(true);
        player.SetAttackKeyState(false);
        EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); })) << rode;
        EXPECT_EQ(player.IsMountingHorse(), rode != pressesHorse);
        LetGo();
        server.Data.Remove(dog.Vid());
        Pass(1.5);
    }
}

// The taps come while the last attack on the first enemy is still running. An archer needs only one.
TEST_P(FightsByHand, TapAttacksNextEnemyAfterFirstHasDied)
{
    StandAt(Hero()->GetPixelPosition());
    const uint32_t first = PutDogBeside(0, 2).Vid();
    const auto& next = PutDogBeside(1, 2.5f);
    const auto tap = [] {
        for (const bool isPressed : {true, false})
            GamePlayer::Instance().SetAttackKeyState(isPressed);
    };
    server.Data.FindEntity(first)->health = 1;
    Choose(*server.Data.FindEntity(first));
    tap();
    ASSERT_TRUE(Within(5, [&] { return See(*server.Data.FindEntity(first))->IsDead(); }));
    bubble.said.clear();
    const auto health = next.health;
    for (int i = 0; i < (GetParam().arrows ? 1 : 5); ++i)
    {
        tap();
        Pass(0.05);
    }
    EXPECT_TRUE(Within(3, [&] { return next.health < health; }));
    EXPECT_EQ(bubble.said, "");
}

TEST_P(FightsByHand, HeldButtonAttacksNextEnemyBesideCorpse)
{
    StandAt(Hero()->GetPixelPosition());
    const uint32_t first = PutDogBeside(0, 2).Vid();
    server.Data.FindEntity(first)->health = 1;
    Choose(*server.Data.FindEntity(first));
    GamePlayer::Instance().SetAttackKeyState(true);
    ASSERT_TRUE(Within(5, [&] { return server.Data.FindEntity(first)->health == 0; }));
    const auto& next = PutDogBeside(0, 3);
    EXPECT_TRUE(Within(3, [&] { return IsHurt(next); })) << bubble.said;
    EXPECT_TRUE(server.Data.FindEntity(first));
}

TEST_P(FightsByHand, HiddenPlayerIsNotHit)
{
    GamePlayer& player = GamePlayer::Instance();
    StandAt(Hero()->GetPixelPosition());
    const float far = GetParam().arrows ? 8 : 2;
    DevServer::WorldEntity& stranger = PutStrangerBeside(0, -far / 2);
    Hide(stranger, true);
    const auto& dog = PutDogBeside(0, far);
    player.SetAttackKeyState(true);
    player.SetAttackKeyState(false);
    EXPECT_TRUE(Within(3, [&] { return IsHurt(dog); })) << bubble.said;
    EXPECT_FALSE(IsHurt(stranger));
    server.Data.Remove(dog.Vid());
    LetGo();
    Pass(2);

    Hide(stranger, false);
    Choose(stranger);
    player.SetTouchState(TS_DOUBLE_CLICK, true);
    ASSERT_TRUE(Within(5, [&] { return IsHurt(stranger); }));
    Hide(stranger, true);
    Pass(1); // an attack that had begun
    const auto health = stranger.health;
    Pass(3);
    EXPECT_EQ(stranger.health, health);
}

TEST_P(FightsByHand, AttackHitsEnemyWhileMateIsSelected)
{
    StandAt(Hero()->GetPixelPosition());
    const auto& mate = PutMateAhead(10);
    for (const bool choosesByItself : {false, true})
    {
        API::RemoteConfig::Instance().GetCurrentServer().AutoTargetAttack = choosesByItself;
        const auto& dog = PutDogBeside(2);
        Choose(mate);
        GamePlayer::Instance().SetAttackKeyState(true);
        EXPECT_TRUE(Within(3, [&] { return IsHurt(dog); })) << bubble.said;
        EXPECT_FALSE(GamePlayer::Instance().IsSameTargetVID(mate.Vid())) << "arrows must not seem to fly at the mate";
        LetGo();
        server.Data.Remove(dog.Vid());
        Pass(2);
    }
}

TEST_P(FightsByHand, EnemyHealthDoesNotCoverCardOfMate)
{
    StandAt(Hero()->GetPixelPosition());
    const auto& mate = PutMateAhead(5);
    const auto& dog = PutDogBeside(0, -2);
    TapTwice(dog);
    ASSERT_TRUE(Within(3, [&] { return IsHurt(dog); }));
    Choose(mate);
    bool isCovered = false;
    const Lifetime untilHere;
    TargetEvents::Instance().EventSetHPTargetBoard.Add(untilHere, [&](uint32_t, uint8_t) { isCovered = true; });
    Pass(1.5);
    EXPECT_FALSE(isCovered);
}

TEST_P(FightsByHand, SkillsHitSelectedEnemy)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    const char* const ways[] = {"from afar",  "with the stick", "with keys",
                                "in a combo", "from behind",    "in long frames"};
    for (const bool rides : {false, true})
    {
        if (rides) ASSERT_NO_FATAL_FAILURE(Ride());
        for (const MetaData::SkillData& skill : MetaData::SkillData::All())
        {
            const auto slot = player.GetSkillSlotIndex(skill.Id);
            if (!slot || !skill.IsAttackSkill() || skill.IsHorseSkill() != rides) continue;
            for (const std::string_view way : ways)
            {
                ASSERT_NO_FATAL_FAILURE(Learn(skill));
                StandAt(field);
                // From afar, the horse would leap over it.
                const bool isNear = way == "in a combo" || (way == "in long frames" && rides);
                const auto& dog = PutDogBeside(0, isNear ? 2 : way == "from behind" ? -2 : 12);
                if (way == "in a combo")
                {
                    TapTwice(dog);
                    Within(5, [&] { return IsHurt(dog); });
                }
                else
                    Choose(dog);
                if (way == "with the stick") PushStick(true);
                if (way == "with keys") player.SetSingleDIKKeyState(Key::W, true);
                if (way == "in long frames") frame = 0.25;
                Pass(0.1);
                player.ClickSkillSlot(uint32_t(*slot));
                EXPECT_TRUE(Within(8, [] { return Hero()->IsUsingSkill(); }))
                    << skill.name << " " << way << ": " << bubble.said;
                const int32_t before = dog.health;
                const auto isOver = [&] {
                    return dog.health < before || (way == "in a combo" && !Hero()->IsUsingSkill());
                }; // the combo goes on after the skill
                EXPECT_TRUE(Within(4, isOver) && dog.health < before) << skill.name << " " << way;
                frame = 0.02;
                LetGo();
                server.Data.Remove(dog.Vid());
                Within(5, [&] { return !Hero()->IsUsingSkill(); });
                Clock::Skip(100); // past the cooldown
                Pass(0.3);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Everybody, FightsByHand, EveryFighter());

namespace
{
using WarriorByHand = FightsByHand;
constexpr uint32_t ThreefoldCut = 1, WhirlingSteel = 2, BattleRage = 3, Ram = 5;
}

// The stick is pushed and released while a skill waits until its target is in reach.
TEST_P(WarriorByHand, WaitingSkillSurvivesSteering)
{
    const struct
    {
        const char* name;
        uint32_t skill;
        double stickFrom, stickTo; // seconds, relative to the tap on the skill
        float way;
        bool hurts;
    } rows[] = {{"steered after the tap", ThreefoldCut, 0.2, 9, 90, true},
                {"stick released on the way", ThreefoldCut, -0.5, 0.2, 90, true},
                {"steered away", ThreefoldCut, 0.2, 1, -90, false},
                {"steered during a dash", Ram, 0.3, 0.8, 0, true}};
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const auto& row : rows)
    {
        StandAt(field);
        const uint32_t slot = Ready(row.skill);
        const auto& dog = PutDogBeside(0, 14);
        Choose(dog);
        if (row.stickFrom < 0)
        {
            PushStick(true, row.way);
            Pass(-row.stickFrom);
        }
        GamePlayer::Instance().ClickSkillSlot(slot);
        if (row.stickFrom > 0)
        {
            Pass(row.stickFrom);
            PushStick(true, row.way);
        }
        Within(row.stickTo - std::max(row.stickFrom, 0.0), [&] { return IsHurt(dog); });
        PushStick(false);
        EXPECT_EQ(Within(6, [&] { return IsHurt(dog); }), row.hurts) << row.name;
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

TEST_P(WarriorByHand, WaitingSkillSurvivesFurtherTaps)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const float away : {2, 5, 8})
        for (const std::string_view then : {"nothing", "blows", "another skill", "a dash"})
        {
            StandAt(field);
            const uint32_t cut = Ready(ThreefoldCut), second = Ready(then == "a dash" ? Ram : WhirlingSteel);
            const auto& dog = PutDogBeside(0, away);
            Choose(dog);
            bubble.said.clear();
            player.ClickSkillSlot(cut);
            for (int tap = 0; then == "blows" && tap < 3; ++tap)
            {
                Pass(0.3);
                player.SetAttackKeyState(true);
                player.SetAttackKeyState(false);
            }
            const bool isCombo = then == "another skill" || then == "a dash";
            if (isCombo)
            {
                Pass(0.3);
                player.ClickSkillSlot(second);
            }
            EXPECT_TRUE(Within(5, [&] { return player.IsSkillCoolTime(cut); })) << then << ", from " << away;
            EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); })) << then << ", from " << away;
            if (isCombo)
                EXPECT_TRUE(Within(5, [&] { return player.IsSkillCoolTime(second); })) << then << ", from " << away;
            if (isCombo) Pass(2);
            EXPECT_EQ(bubble.said, "") << then << ", from " << away;
            LetGo();
            server.Data.Remove(dog.Vid());
        }
}

TEST_P(WarriorByHand, SkillHitsNearEnemyBehindBeforeDistantOneAhead)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const uint32_t skill : {ThreefoldCut, WhirlingSteel})
    {
        StandAt(field);
        const uint32_t slot = Ready(skill);
        const auto &far = PutDogBeside(0, 14), &biter = PutDogBeside(0, -2);
        See(far);
        See(biter);
        GamePlayer::Instance().ClickSkillSlot(slot);
        EXPECT_TRUE(Within(3, [&] { return IsHurt(biter); })) << skill;
        EXPECT_FALSE(IsHurt(far)) << skill;
        LetGo();
        server.Data.Remove(far.Vid());
        server.Data.Remove(biter.Vid());
    }
}

// The player reaches the enemy before the server has reported the dash.
TEST_P(WarriorByHand, ShortDashIsNotReportedAsNotReady)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const float away : {3, 4, 5, 6})
    {
        frame = 0.02;
        StandAt(field);
        const uint32_t slot = Ready(Ram);
        const auto& dog = PutDogBeside(0, away);
        Choose(dog);
        bubble.said.clear();
        frame = 0.2;
        GamePlayer::Instance().ClickSkillSlot(slot);
        Pass(frame);
        // Gives the server real time to answer.
        for (int i = 0; i < 1000 && !Hero()->IsAffect(AFFECT_DASH) && !IsHurt(dog); ++i)
        {
            Frames(1, 0.0001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(Within(4, [&] { return IsHurt(dog); })) << away;
        EXPECT_EQ(bubble.said, "") << away;
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

TEST_P(WarriorByHand, LastTappedEnemyIsAttacked)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t cut = Ready(ThreefoldCut), whirl = Ready(WhirlingSteel);
    const auto &one = PutDogBeside(-6, 8), &other = PutDogBeside(6, 8);
    const auto hurt = [&](const DevServer::WorldEntity& dog) { return [&dog] { return IsHurt(dog); }; };
    TapTwice(one);
    Pass(0.3);
    TapTwice(other);
    EXPECT_TRUE(Within(8, hurt(other)));
    EXPECT_FALSE(IsHurt(one));
    Choose(one);
    player.ClickSkillSlot(cut);
    EXPECT_TRUE(Within(8, hurt(one))) << "the skill should hit the selected enemy";

    // The next skill is tapped while the first one is running.
    Clock::Skip(100);
    Pass(2);
    player.ClickSkillSlot(cut);
    ASSERT_TRUE(Within(8, [] { return Hero()->IsUsingSkill(); }));
    player.ClickSkillSlot(whirl);
    EXPECT_TRUE(Within(4, [&] { return player.IsSkillCoolTime(whirl); }));
}

TEST_P(WarriorByHand, FishingEndsWhenInterrupted)
{
    constexpr uint32_t Rod = 27400;
    GamePlayer& player = GamePlayer::Instance();
    StandAt(Shore(Hero()->GetPixelPosition()));
    ServerPlayer().Give(Rod);
    ASSERT_TRUE(Within(5, [&] { return player.IsAnyItemById(Rod); }));
    GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Rod).first);
    ASSERT_TRUE(Within(5, [] { return Hero()->IsFishingMode(); }));
    const auto does = [](EnumAnimationName motion) {
        return [motion] { return Hero()->GetActor()->GetMotionName() == motion; };
    };
    Pass(1);
    for (int tap = 0; tap < 2; ++tap)
        player.Fishing(); // before the server has answered
    EXPECT_TRUE(Within(15, does(NAME_FISHING_REACT)));
    player.CancelFishing();
    ASSERT_TRUE(Within(5, does(NAME_WAIT)));

    Pass(1);
    player.Fishing();
    ASSERT_TRUE(Within(5, does(NAME_FISHING_WAIT)));
    player.HandleQuickSlot({SLOT_TYPE_EMOTION, EMOTION_CLAP});
    ASSERT_TRUE(Within(5, does(NAME_CLAP)));
    ASSERT_TRUE(Within(5, does(NAME_WAIT)));
    player.Fishing();
    EXPECT_TRUE(Within(3, does(NAME_FISHING_WAIT))) << "the first tap should start fishing";
    player.CancelFishing();
    ASSERT_TRUE(Within(5, does(NAME_WAIT)));

    PushStick(true, -90);
    Pass(0.2);
    player.Fishing(); // the player runs on, which ends it
    Pass(0.2);
    PushStick(false);
    EXPECT_TRUE(Within(5, does(NAME_WAIT)));
}

// An enemy that was in reach when the skill began is hit, even if it steps behind the player, and at any frame rate.
TEST_P(WarriorByHand, SkillHitsEnemyThatStepsAside)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const double seconds : {0.02, 0.1, 0.3})
        for (const glm::vec3 step : {glm::vec3(0), glm::vec3(2, 0, 0), glm::vec3(0, 0, -2)})
        {
            frame = 0.02;
            StandAt(field);
            const uint32_t slot = Ready(ThreefoldCut);
            const auto& dog = PutDogBeside(0, 2);
            Choose(dog);
            frame = seconds;
            GamePlayer::Instance().ClickSkillSlot(slot);
            if (step != glm::vec3(0)) See(dog)->SetPixelPosition(field + step, false);
            EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); })) << seconds << ", at " << step.x << " " << step.z;
            LetGo();
            server.Data.Remove(dog.Vid());
        }
}

TEST_P(WarriorByHand, AttackStopsWhenTargetIsGivenUp)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const std::string_view by : {"the cross on the card", "a step", "the end of the hunt"})
    {
        StandAt(field);
        const auto& dog = PutDogBeside(0, 2);
        if (by == "the end of the hunt")
            player.SetAutoPlay(true);
        else
            TapTwice(dog);
        ASSERT_TRUE(Within(3, [&] { return IsHurt(dog); })) << by;
        if (by == "the cross on the card")
            player.ClearTarget();
        else if (by == "a step")
        {
            player.SetSingleDIKKeyState(Key::S, true);
            Pass(0.3);
            player.SetSingleDIKKeyState(Key::S, false);
        }
        else
            player.SetAutoPlay(false);
        Pass(1); // an attack that had begun
        const auto health = dog.health;
        Pass(2);
        EXPECT_EQ(dog.health, health) << by;
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

TEST_P(WarriorByHand, ItemBehindStoneIsPickedUp)
{
    StandAt(FieldWithStone(Hero()->GetPixelPosition()) + glm::vec3(0, 0, 10));
    const uint32_t potion = DropPotion();
    StandAt(Hero()->GetPixelPosition() - glm::vec3(0, 0, 10));
    GamePlayer::Instance().OnDoubleClickItem(*Hero(), potion);
    EXPECT_TRUE(Within(12, [&] { return GamePlayer::Instance().IsAnyItemById(Potion); }));
}

// In one slow frame the horse passes the item.
TEST_P(WarriorByHand, RiderPicksUpItemInSlowFrames)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    ASSERT_NO_FATAL_FAILURE(Ride());
    for (const float away : {4.0f, 4.8f, 5.6f, 6.4f, 7.2f})
    {
        frame = 0.02;
        StandAt(field);
        const uint32_t potion = DropPotion();
        StandAt(field + glm::vec3(1.3f, 0, -away));
        frame = 0.15;
        GamePlayer::Instance().OnDoubleClickItem(*Hero(), potion);
        EXPECT_TRUE(Within(4, [&] { return !GameItem::Instance().GetGroundItemPosition(potion); })) << away;
    }
}

TEST_P(WarriorByHand, RiderPicksUpItemBehindGateInSlowFrames)
{
    constexpr uint32_t Gate = 13000;
    const glm::vec3 field = glm::floor(Hero()->GetPixelPosition());
    ASSERT_NO_FATAL_FAILURE(Ride());
    StandAt(field + glm::vec3(0, 0, 1.5f));
    PutBeside(Gate, 0, -1.5f);
    for (const float aside : {4.9f, 0.0f, -4.9f})
    {
        frame = 0.02;
        StandAt(field + glm::vec3(0, 0, 1.5f));
        const uint32_t potion = DropPotion();
        StandAt(field + glm::vec3(aside, 0, -6.7f));
        frame = 0.25;
        GamePlayer::Instance().OnDoubleClickItem(*Hero(), potion);
        EXPECT_TRUE(Within(8, [&] { return !GameItem::Instance().GetGroundItemPosition(potion); })) << aside;
    }
}

TEST_P(WarriorByHand, ItemAtGateIsPickedUp)
{
    constexpr uint32_t Gate = 13000;
    const glm::vec3 field = glm::floor(Hero()->GetPixelPosition()) + glm::vec3(0.19f, 0, 0.64f);
    const auto placeOf = [&](glm::vec3 off) {
        return MapManager::Instance().LocalToGlobalPosition({field.x + off.x, field.z + off.z});
    };
    StandAt(field + glm::vec3(0, 0, 5));
    DevServer::WorldEntity& gate = server.Data.Add(TYPE_DOOR, Gate, placeOf({}), server.Data.NewVid());
    gate.facing = 215;
    server.Data.RefreshViews();
    ASSERT_TRUE(Soon([&] { return IsSeen(&gate); }));
    const struct
    {
        const char* name;
        glm::vec3 loot, from;
    } rows[] = {{"at its end", {1.33f, 0, -1.19f}, {-1.39f, 0, 1.66f}},
                {"beside its middle", {-1.04f, 0, 0.6f}, {1.91f, 0, -1.1f}},
                {"seen slantwise", {1.2f, 0, 0}, {-3, 0, 5.2f}}};
    for (const bool rides : {false, true})
    {
        if (rides) ASSERT_NO_FATAL_FAILURE(Ride());
        for (const double seconds : {0.02, 0.14})
            for (const auto& row : rows)
            {
                frame = 0.02;
                StandAt(field + row.from);
                server.Data.LayDown({.Vnum = Potion, .Count = 1}, placeOf(row.loot), ServerPlayer().Body());
                server.Data.RefreshViews();
                const uint32_t potion = server.Data.ground.rbegin()->first;
                const auto lies = [&] { return GameItem::Instance().GetGroundItemPosition(potion).has_value(); };
                ASSERT_TRUE(Within(5, lies));
                frame = seconds;
                GamePlayer::Instance().OnDoubleClickItem(*Hero(), potion);
                EXPECT_TRUE(Within(5, [&] { return !lies(); }))
                    << row.name << (rides ? ", mounted, " : ", on foot, ") << seconds;
            }
    }
}

TEST_P(WarriorByHand, OthersSeePlayerWalkAroundHouse)
{
    constexpr uint32_t Hall = 14013;
    const MapManager& map = MapManager::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition(), side(9, 0, 1);
    StandAt(field + side);
    const DevServer::WorldEntity& hall =
        server.Data.Add(TYPE_BUILDING, Hall, map.LocalToGlobalPosition({field.x, field.z}), server.Data.NewVid());
    server.Data.RefreshViews();
    ASSERT_TRUE(Soon([&] { return IsSeen(&hall); }));
    Pass(0.3);
    GamePlayer::Instance().OnPressGround(*Hero(), field - side);
    int moments = 0, inside = 0;
    Play(10, [&] {
        const glm::vec2 seen = map.GlobalToLocalPosition(ServerPlayer().Body().PlaceAt(DevServer::Now()));
        inside += IsBlocked(seen.x, seen.y);
        return ++moments > 20 && !Hero()->IsMoving();
    });
    EXPECT_LT(glm::distance(Hero()->GetPixelPosition() * glm::vec3(1, 0, 1), (field - side) * glm::vec3(1, 0, 1)),
              0.5f);
    EXPECT_LT(inside, 0.1 * moments);
}

TEST_P(WarriorByHand, PlayerRisesAtPlaceOfDeath)
{
    GamePlayer::Instance().OnPressGround(*Hero(), Hero()->GetPixelPosition() + glm::vec3(0, 0, 20));
    Pass(1);
    DevServer::RunCommand(server, fmt::format("kill {}", Hero()->GetVID()));
    ASSERT_TRUE(Within(3, [] { return Hero()->IsDead(); }));
    const glm::vec3 place = Hero()->GetPixelPosition();
    Pass(3);
    GameRequests::SendCommand("/restart_here");
    ASSERT_TRUE(Within(5, [] { return Hero() && !Hero()->IsDead(); }));
    EXPECT_LT(glm::distance(Hero()->GetPixelPosition(), place), 2);
}

TEST_P(WarriorByHand, FightGoesOnAfterPickingUpLoot)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    const uint32_t potion = DropPotion();
    StandAt(field + glm::vec3(0, 0, 7));
    const auto& dog = PutDogBeside(0, 2);
    TapTwice(dog);
    ASSERT_TRUE(Within(3, [&] { return IsHurt(dog); }));
    GamePlayer::Instance().OnDoubleClickItem(*Hero(), potion);
    EXPECT_TRUE(Within(5, [&] { return GamePlayer::Instance().IsAnyItemById(Potion); }));
    const auto health = dog.health;
    EXPECT_TRUE(Within(5, [&] { return dog.health < health; }));
}

TEST_P(WarriorByHand, AutoHuntGoesOnWithFullBag)
{
    API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick = true;
    constexpr uint32_t Sword = 19;
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (int i = 0; i < 150; ++i)
        ServerPlayer().Give(Sword);
    server.Data.LayDown({.Vnum = Sword, .Count = 1},
                        MapManager::Instance().LocalToGlobalPosition({field.x + 6, field.z}), ServerPlayer().Body());
    server.Data.RefreshViews();
    Pass(1);
    const auto& dog = PutDogBeside(0, 12);
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(Within(10, [&] { return IsHurt(dog); }));
    GamePlayer::Instance().SetAutoPlay(false);
}

TEST_P(WarriorByHand, SkillsTappedFromAfarAreUsedOrRefusedWithReason)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    const struct
    {
        uint32_t second;
        bool isThirdTooEarly;
    } rows[] = {{BattleRage, false}, {Ram, true}}; // BattleRage needs no target
    for (const auto& row : rows)
    {
        StandAt(field);
        const uint32_t slots[] = {Ready(ThreefoldCut), Ready(row.second), Ready(WhirlingSteel)};
        Pass(2); // earlier actions end
        const auto& dog = PutDogBeside(0, 9);
        Choose(dog);
        bubble.said.clear();
        for (const uint32_t slot : slots)
        {
            player.ClickSkillSlot(slot);
            Pass(0.2);
        }
        EXPECT_EQ(bubble.said, row.isThirdTooEarly ? "The skill isn't ready yet." : "") << row.second;
        for (const uint32_t slot : slots)
            if (slot != slots[2] || !row.isThirdTooEarly)
                EXPECT_TRUE(Within(8, [&] { return player.IsSkillCoolTime(slot); })) << row.second << ": " << slot;
        EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); })) << row.second;
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

// The skill also hits an enemy that a normal attack has just hit.
TEST_P(WarriorByHand, SkillDuringComboHits)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (double held = 1.2; held < 2.3; held += 0.1)
    {
        StandAt(field);
        const uint32_t ram = Ready(Ram);
        const auto& dog = PutDogBeside(0, 1.5f);
        Choose(dog);
        player.SetAttackKeyState(true);
        Pass(held);
        player.SetAttackKeyState(false);
        player.ClickSkillSlot(ram);
        ASSERT_TRUE(Within(3, [] { return Hero()->IsUsingSkill(); })) << held;
        const auto health = dog.health;
        EXPECT_TRUE(Within(2, [&] { return dog.health < health; })) << held;
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

// The player runs around houses and ponds. If the way is too long, or there is none, the player is told soon.
TEST_P(WarriorByHand, TapLeadsAroundObstacleOrReportsNoWay)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    const struct
    {
        int least, most; // steps
        bool isReached;
    } rows[] = {{25, 60, true}, {101, DistanceField::NotReached, false}};
    for (const auto& row : rows)
    {
        const auto [here, there] = FindApart(field, row.least, row.most);
        StandAt(here);
        const auto& dog = PutDogBeside(there.x - here.x, there.z - here.z);
        bubble.said.clear();
        TapTwice(dog);
        const double start = Clock::Time();
        Within(30, [&] { return IsHurt(dog) || !bubble.said.empty(); });
        EXPECT_EQ(IsHurt(dog), row.isReached) << bubble.said;
        EXPECT_EQ(bubble.said, row.isReached ? "" : "Your target can't be reached.");
        EXPECT_LT(Clock::Time() - start, row.isReached ? 25 : 5);
        LetGo();
        server.Data.Remove(dog.Vid());
    }
}

// New players ride a mare. On it they can attack, but not use skills.
TEST_P(WarriorByHand, MareAllowsAttacksButNoSkills)
{
    GameRequests::Instance().SendChatPacket("/user_horse_ride", CHAT_TYPE_TALKING);
    ASSERT_TRUE(Within(5, [] { return GamePlayer::Instance().IsMountingHorse(); }));
    const uint32_t slot = Ready(ThreefoldCut);
    const auto& dog = PutDogBeside(0, 3);
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_EQ(bubble.said, "You can't use this skill on horseback.");
    GamePlayer::Instance().SetAttackKeyState(true);
    EXPECT_TRUE(Within(5, [&] { return IsHurt(dog); }));
}

TEST_P(WarriorByHand, MaskedPlayerBitesAndIsToldWhySkillsFail)
{
    const uint32_t slot = Ready(ThreefoldCut);
    WearMask();
    ASSERT_TRUE(Within(5, [] { return Hero() && Hero()->GetRace() == Dog; }));
    GamePlayer::Instance().ClickSkillSlot(slot);
    EXPECT_EQ(bubble.said, "You can't use skills under a mask.");
    const auto& dog = PutDogBeside(0, 6); // it doesn't move
    TapTwice(dog);
    EXPECT_TRUE(Within(5, [&] { return IsHurt(dog); })) << "the player should walk into biting range";
}

// A stunned player stops on all screens, and a pushed player can release the stick.
TEST_P(WarriorByHand, InterruptedRunnerStandsWhereOthersSeeIt)
{
    const glm::vec3 field = Hero()->GetPixelPosition();
    for (const std::string_view by : {"a stun", "a stun on his way to a foe", "a mask on his way to a foe", "a push"})
    {
        StandAt(field);
        const uint32_t dog = PutDogBeside(0, 15).Vid();
        if (by.ends_with("foe"))
            TapTwice(*server.Data.FindEntity(dog));
        else
            PushStick(true);
        Pass(1);
        const glm::vec3 here = Hero()->GetPixelPosition();
        if (by == "a push")
            Hero()->SyncPixelPosition(here.x + 1, here.z);
        else if (by.starts_with("a stun"))
            DevServer::Fights::Stun(server.Data, ServerPlayer().Body());
        else
        {
            server.Data.Remove(dog);
            WearMask();
        }
        Pass(0.2);
        if (GamePlayer::Instance().JoystickDown) PushStick(false);
        Pass(by == "a push" ? 1.2 : 0.5);
        const glm::vec3 stands = Hero()->GetPixelPosition();
        const glm::vec2 seen =
            MapManager::Instance().GlobalToLocalPosition(ServerPlayer().Body().PlaceAt(DevServer::Now()));
        EXPECT_LT(glm::distance(seen, glm::vec2(stands.x, stands.z)), 2) << by;
        Pass(0.4);
        EXPECT_LT(glm::distance(Hero()->GetPixelPosition(), stands), 0.1f) << by;
        LetGo();
        server.Data.Remove(dog);
        Pass(1);
    }
}

// Random events and actions, in random order. Afterwards the player must follow the stick, stand where others see them,
// and attack.
TEST_P(WarriorByHand, PlayerStaysControllableAfterRandomEvents)
{
    GamePlayer& player = GamePlayer::Instance();
    const glm::vec3 field = Hero()->GetPixelPosition();
    const std::array slots{Ready(ThreefoldCut), Ready(BattleRage), Ready(Ram)};
    const auto body = [&]() -> DevServer::WorldEntity& { return ServerPlayer().Body(); };
    const auto place = [] { return glm::vec2(Hero()->GetPixelPosition().x, Hero()->GetPixelPosition().z); };
    std::mt19937 dice(5);
    const auto roll = [&dice](size_t below) { return dice() % below; };
    const std::pair<const char*, std::function<void()>> events[] = {
        {"stunned", [&] { DevServer::Fights::Stun(server.Data, body()); }},
        {"thrown",
         [&] {
             if (Hero()->GetActor()->InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f, 0, 1))
                 Hero()->GetActor()->PushOnceMotion(NAME_STAND_UP, 0.1f, 1);
         }},
        {"pushed", [&] { Hero()->SyncPixelPosition(place().x + 1, place().y); }},
        {"killed",
         [&] {
             DevServer::Fights::Hurt(server.Data, body(), DevServer::Fights::HealthOf(body()), DAMAGE_NORMAL, nullptr);
         }},
        {"alive", [] { GameRequests::SendCommand("/restart_here"); }},
        {"horse", [&] { GameRequests::SendCommand(player.IsMountingHorse() ? "/ride" : "/user_horse_ride"); }},
        {"stick", [&] { PushStick(roll(3), float(roll(360)) + 1); }},
        {"ground", [&] { player.OnPressGround(*Hero(), field); }},
        {"foe", [&] { TapTwice(PutDogBeside(float(roll(5)), float(roll(9)))); }},
        {"blow", [&] { player.SetAttackKeyState(roll(2)); }},
        {"skill", [&] { player.ClickSkillSlot(slots[roll(slots.size())]); }},
        {"gesture", [&] { player.HandleEmotion(EMOTION_CLAP); }},
        {"mask",
         [&] {
             if (!player.IsMountingHorse()) WearMask();
         }},
        {"no mask", [&] { DevServer::Fights::End(server.Data, body(), NEW_AFFECT_POLYMORPH); }},
    };
    for (int row = 0; row < 8; ++row)
    {
        StandAt(field);
        std::string order;
        frame = std::array{0.02, 0.07, 0.2}[roll(3)];
        for (int i = 0; i < 7; ++i)
        {
            const auto& [name, happens] = events[roll(std::size(events))];
            order += std::string(name) + " ";
            happens();
            Pass(double(roll(6)) * 0.15);
        }
        SCOPED_TRACE(order);
        LetGo();
        Pass(3);
        const glm::vec2 rests = place();
        Pass(1);
        EXPECT_LT(glm::distance(place(), rests), 0.1f);
        GameRequests::SendCommand("/restart_here");
        EXPECT_TRUE(Within(5, [] { return !Hero()->IsDead() && Hero()->IsWaiting(); }));
        PushStick(true);
        EXPECT_TRUE(Within(1, [&] { return glm::distance(place(), rests) > 0.5f; }));
        PushStick(false);
        Pass(0.6);
        EXPECT_LT(
            glm::distance(place(), MapManager::Instance().GlobalToLocalPosition(body().PlaceAt(DevServer::Now()))),
            2 + 9 * frame);
        const auto& dog = PutDogBeside(0, 2);
        Choose(dog);
        player.SetAttackKeyState(true);
        EXPECT_TRUE(Within(4, [&] { return IsHurt(dog); })) << bubble.said;
        LetGo();
        std::erase_if(server.Data.entities, [](const auto& one) { return one.second->race == Dog; });
        ServerPlayer().SetPoint(POINT_HP, 30'000);
        GameRequests::SendCommand("/dismount");
        Clock::Skip(100);
        Pass(0.3);
    }
}

TEST_P(WarriorByHand, AttackTappedDuringSkillFollowsIt)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t slot = Ready(ThreefoldCut);
    StandAt(Hero()->GetPixelPosition());
    const auto& dog = PutDogBeside(0, 2);
    Choose(dog);
    player.ClickSkillSlot(slot);
    ASSERT_TRUE(Within(2, [&] { return IsHurt(dog); }));
    ASSERT_TRUE(Hero()->IsUsingSkill());
    for (const bool isPressed : {true, false})
        player.SetAttackKeyState(isPressed);
    ASSERT_TRUE(Within(3, [] { return !Hero()->IsUsingSkill(); }));
    const auto health = dog.health;
    EXPECT_TRUE(Within(2, [&] { return dog.health < health; }));
}

// The player has swapped a pickaxe for a sword, but the attack button is still in mining mode.
TEST_P(WarriorByHand, AttackWaitsForWeaponChange)
{
    constexpr uint32_t Pickaxe = 29101;
    const auto wear = [](uint32_t item) {
        GameNetworkStream::Instance().SendItemUsePacket(GamePlayer::Instance().GetItemById(item).first);
    };
    ServerPlayer().Give(Pickaxe);
    ASSERT_TRUE(Within(5, [&] { return GamePlayer::Instance().IsAnyItemById(Pickaxe); }));
    wear(Pickaxe);
    ASSERT_TRUE(Within(5, [] { return Hero()->IsHoldingPickAxe(); }));
    const auto& dog = PutDogBeside(0, 2);
    frame = 0.00002; // almost no game time passes while the server answers
    wear(GetParam().weapon);
    for (const bool isPressed : {true, false})
        ButtonAutoAttack::Press(GameMain::EnumAttackType::Mining, isPressed);
    ASSERT_TRUE(Within(2, [] { return !Hero()->IsHoldingPickAxe(); }));
    frame = 0.02;
    EXPECT_TRUE(Within(2, [&] { return IsHurt(dog); }));
}

// A skill that is tapped right after the horse button is neither lost nor paid for in vain, although the quick bar
// still shows the old slots.
TEST_P(WarriorByHand, SkillWaitsForMountingAndDismounting)
{
    GamePlayer& player = GamePlayer::Instance();
    const uint32_t slot = Ready(ThreefoldCut);
    constexpr int32_t Place = 6; // this quick slot is empty on horseback
    player.AddQuickSlot(Place, SLOT_TYPE_SKILL, uint8_t(slot));
    for (const bool mounts : {true, false})
    {
        StandAt(Hero()->GetPixelPosition());
        const auto& dog = PutDogBeside(0, 2);
        Choose(dog);
        bubble.said.clear();
        player.StartWaitingForMount();
        player.RequestUseGlobalQuickSlot(mounts ? Place : GamePlayer::FirstRidingQuickSlot + Place);
        Pass(1); // a slow connection
        EXPECT_FALSE(Hero()->IsUsingSkill());
        GameRequests::SendCommand(mounts ? "/user_horse_ride" : "/ride");
        ASSERT_TRUE(Within(5, [&] { return player.IsMountingHorse() == mounts; }));
        EXPECT_TRUE(Within(3, [&] { return mounts ? !bubble.said.empty() : IsHurt(dog); }));
        EXPECT_EQ(bubble.said, mounts ? "You can't use this skill on horseback." : "");
        EXPECT_EQ(player.IsSkillCoolTime(slot), !mounts) << "a refused skill should not start its cooldown";
        LetGo();
        server.Data.Remove(dog.Vid());
        Pass(1);
    }
}

TEST_P(WarriorByHand, PetKeepsUpWithPlayer)
{
    constexpr uint32_t Egg = 55001;
    GamePlayer& player = GamePlayer::Instance();
    ServerPlayer().Give(Egg);
    ASSERT_TRUE(Within(5, [&] { return player.IsAnyItemById(Egg); }));
    GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Egg).first);
    ASSERT_TRUE(Within(5, [&] { return player.HasPet(); }));
    const auto usuallyAway = [&](double seconds, auto steer) { // average distance, in units
        float sum = 0, frames = 0;
        for (double time = 0; time < seconds; time += frame, ++frames)
        {
            steer(time);
            Pass(frame);
            const auto pet = player.FindPickPetActor();
            sum += pet ? Hero()->GetDistance(*pet) : 99;
        }
        return sum / frames;
    };
    constexpr float InSight = 6;
    for (const std::string_view how : {"on foot", "mounted", "spurred on"})
    {
        if (how == "mounted") GameRequests::SendCommand("/user_horse_ride"); // while running
        if (how == "spurred on")
        {
            ServerPlayer().SetPoint(POINT_MOV_SPEED, 150);
            ServerPlayer().ShowLooks();
        }
        const glm::vec3 start = Hero()->GetPixelPosition();
        EXPECT_LT(usuallyAway(5, [&](double) { PushStick(true); }), InSight) << how;
        EXPECT_LT(usuallyAway(4, [&](double time) { PushStick(true, int(time) % 2 ? 0.1f : -90); }), InSight)
            << how << ", with sharp turns";
        PushStick(false);
        player.Stop();
        Hero()->MoveToDestPixelPositionDirection(start);
        EXPECT_LT(usuallyAway(4, [](double) {}), InSight) << how << ", by himself";
        EXPECT_EQ(player.IsMountingHorse(), how != "on foot");
    }
}

INSTANTIATE_TEST_SUITE_P(One, WarriorByHand, testing::Values(Fighter{MAIN_RACE_WARRIOR_M, 1, 19}));

namespace
{
using HealerByHand = FightsByHand;
}

TEST_P(HealerByHand, HealerLeavesFightToHealMate)
{
    constexpr uint32_t Cure = 109;
    const uint32_t cure = Ready(Cure);
    StandAt(Hero()->GetPixelPosition());
    const auto& dog = PutDogBeside(0, -2);
    const auto& mate = PutMateAhead(10);
    TapTwice(dog);
    ASSERT_TRUE(Within(3, [&] { return IsHurt(dog); }));
    TapTwice(mate);
    EXPECT_TRUE(Within(5, [&] { return Hero()->GetDistance(*See(mate)) < 3; }));
    GamePlayer::Instance().ClickSkillSlot(cure);
    EXPECT_TRUE(Within(3, [&] { return mate.health > 1; })) << "the skill should heal the mate, not the healer";
}

TEST_P(HealerByHand, HealerRunsToDistantMate)
{
    constexpr uint32_t Cure = 109;
    const uint32_t cure = Ready(Cure);
    const auto& mate = PutMateAhead(14);
    Choose(mate);
    GamePlayer::Instance().ClickSkillSlot(cure);
    EXPECT_TRUE(Within(4, [&] { return mate.health > 1; })) << bubble.said;
}

INSTANTIATE_TEST_SUITE_P(One, HealerByHand, testing::Values(Fighter{MAIN_RACE_SHAMAN_W, 2, 5000}));
