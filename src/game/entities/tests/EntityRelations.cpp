#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct EntityRelations : EntityTest
{
    struct Who
    {
        uint8_t empire = 1;
        uint32_t guild = 0;
        EnumPkMode mode = PK_MODE_PEACE;
        int16_t alignment = 0;
        EnumEntityStateFlag state{};
        EnumDuelMode duel = DUEL_NONE;
    };
    GameEntity& AddPlayer(const Who& who)
    {
        EntityCreateData data;
        data.EmpireID = who.empire;
        data.GuildID = who.guild;
        data.PKMode = who.mode;
        data.Alignment = who.alignment;
        data.StateFlags = who.state;
        GameEntity& made = EntityTest::AddPlayer(data);
        made.SetDuelMode(who.duel);
        return made;
    }
    void Party(std::initializer_list<uint32_t> vids)
    {
        for (const uint32_t vid : vids)
        {
            player.AppendPartyMember(vid, "X");
            player.LinkPartyMember(vid, vid);
        }
    }
};
constexpr EnumEntityStateFlag Killer = ADD_CHARACTER_STATE_KILLER;
}

TEST_F(EntityRelations, KindsDecideWhoMayAttack)
{
    GameEntity &wolf = AddMob(Wolf), &bear = AddMob(Bear), &star = AddMob(Star), &smith = AddMob(Smith),
               &wall = AddMob(Wall), &door = AddMob(13000);
    GameEntity &hero = AddPlayer({}), &other = AddPlayer({});
    EntityCreateData data;
    data.Type = TYPE_POLY;
    data.Race = 9;
    GameEntity& animal = Add(data); // a polymorphed player
    struct Row
    {
        GameEntity &attacker, &victim;
        bool expected;
    };
    for (const Row& row : {Row{star, hero, true},
                           {star, wolf, false},
                           {hero, star, true},
                           {hero, hero, false},
                           {hero, wolf, true},
                           {hero, door, true},
                           {hero, smith, false},
                           {hero, wall, false},
                           {wolf, hero, true},
                           {wolf, wall, true},
                           {wolf, bear, false},
                           {animal, hero, true},
                           {animal, wolf, true},
                           {animal, smith, false},
                           {smith, hero, false},
                           {hero, other, false}})
        EXPECT_EQ(row.attacker.IsAttackable(row.victim), row.expected)
            << row.attacker.GetRace() << " " << row.victim.GetRace();
    wolf.Die();
    EXPECT_FALSE(hero.IsAttackable(wolf));
}

TEST_F(EntityRelations, ModesDecideWhichPlayersMayFight)
{
    struct Row
    {
        const char* what;
        Who attacker, victim;
        bool alone, inOneParty;
    };
    for (const Row& row : {
             Row{"before the duel", {.duel = DUEL_CANNOTATTACK}, {.empire = 2, .state = Killer}, false, false},
             {"a duel with somebody else", {.duel = DUEL_START}, {.empire = 2, .state = Killer}, false, false},
             {"one guild", {.guild = 7, .mode = PK_MODE_GUILD}, {.guild = 7, .state = Killer}, false, false},
             {"two without a guild", {.mode = PK_MODE_GUILD}, {.state = Killer}, false, false},
             {"a killer", {}, {.state = Killer}, true, false},
             {"free", {.mode = PK_MODE_FREE}, {}, true, false},
             {"free, but protected", {.mode = PK_MODE_FREE}, {.mode = PK_MODE_PROTECT}, false, false},
             {"two guilds", {.guild = 7, .mode = PK_MODE_GUILD}, {.guild = 8}, true, false},
             {"two guilds, but protected",
              {.guild = 7, .mode = PK_MODE_GUILD},
              {.guild = 8, .mode = PK_MODE_PROTECT},
              false,
              false},
             {"two empires", {}, {.empire = 2}, true, true},
             {"no empire", {}, {.empire = 0}, false, false},
             {"good takes revenge", {.mode = PK_MODE_REVENGE}, {.alignment = -1}, true, false},
             {"good against good", {.mode = PK_MODE_REVENGE}, {.alignment = 5}, false, false},
             {"evil against good", {.mode = PK_MODE_REVENGE, .alignment = -5}, {.alignment = 5}, true, false},
             {"revenge, but protected",
              {.mode = PK_MODE_REVENGE},
              {.mode = PK_MODE_PROTECT, .alignment = -1},
              false,
              false},
         })
    {
        GameEntity &attacker = AddPlayer(row.attacker), &victim = AddPlayer(row.victim);
        EXPECT_EQ(attacker.IsAttackable(victim), row.alone) << row.what;
        Party({attacker.GetVID(), victim.GetVID()});
        EXPECT_EQ(attacker.IsAttackable(victim), row.inOneParty) << row.what << " in one party";
    }
}

TEST_F(EntityRelations, RegisteredPairsMayAlwaysFight)
{
    GameEntity &hero = AddPlayer({.guild = 7}), &other = AddPlayer({.guild = 8});
    EXPECT_EQ(GameEntity::GetPVPKey(1, 2), 0x6C725E29A7916D41u);
    characters.InsertPVPKey(other.GetVID(), hero.GetVID());
    EXPECT_TRUE(hero.IsAttackable(other));
    characters.ClearPVPKeySystem();
    EXPECT_FALSE(hero.IsAttackable(other));
    characters.InsertGVGKey(8, 7);
    EXPECT_TRUE(other.IsAttackable(hero));
    characters.ClearPVPKeySystem();
}

TEST_F(EntityRelations, PointsDecideAlignmentGrade)
{
    for (const auto& [points, grade] : {std::pair(12000, 0),
                                        {11999, 1},
                                        {4000, 2},
                                        {1000, 3},
                                        {999, 4},
                                        {0, 4},
                                        {-1, 5},
                                        {-3999, 5},
                                        {-4000, 6},
                                        {-8000, 7},
                                        {-12000, 8}})
        EXPECT_EQ(GameEntity::GetAlignmentGrade(int16_t(points)), grade) << points;
}

TEST_F(EntityRelations, RaceAndTypeDecideKind)
{
    const auto make = [&](uint32_t race, EnumActorType type) -> GameEntity& {
        EntityCreateData data;
        data.Race = race;
        data.Type = type;
        return Add(data);
    };
    EXPECT_TRUE(make(13000, TYPE_DOOR).IsWoodenDoor());
    EXPECT_TRUE(make(13001, TYPE_DOOR).IsStoneDoor());
    EXPECT_FALSE(make(13001, TYPE_NPC).IsStoneDoor());
    EXPECT_TRUE(make(9, TYPE_PC).IsPoly());
    EXPECT_FALSE(make(8, TYPE_PC).IsPoly());
    EXPECT_TRUE(make(Bear, TYPE_ENEMY).IsBoss());
    EXPECT_FALSE(make(Wolf, TYPE_ENEMY).IsBoss());
    EXPECT_FALSE(make(Vein, TYPE_NPC).IsClickable());
    EXPECT_TRUE(make(Smith, TYPE_NPC).IsClickable());
}

TEST_F(EntityRelations, CalculatesRotationTowardsPlace)
{
    GameEntity& hero = AddPlayer({});
    struct Row
    {
        glm::vec3 place;
        float degree, rotation;
    };
    for (const Row& row : {Row{{0, 0, 1}, 0, 180},
                           {{1, 0, 0}, 90, 270},
                           {{0, 0, -1}, 180, 360},
                           {{-1, 0, 0}, -90, 450},
                           {{0, 1, 0}, 90, 180},
                           {{0, 0, 0}, 90, 180}})
    {
        EXPECT_NEAR(GameEntity::GetSignedDegreeFromDirPixelPosition(row.place), row.degree, 1e-3f) << row.degree;
        EXPECT_NEAR(hero.GetRotationFromDestPixelPosition(row.place), row.rotation, 1e-3f) << row.rotation;
    }
    EXPECT_TRUE(hero.SetAdvancingRotationFromDestPixelPosition({1, 5, 0}));
    EXPECT_FLOAT_EQ(hero.GetAdvancingRotation(), 270);
    EXPECT_FALSE(hero.SetAdvancingRotationFromDestPixelPosition({0, 5, 0}));
    EXPECT_FLOAT_EQ(hero.GetAdvancingRotation(), 270);
}

TEST_F(EntityRelations, FindsNearestEntity)
{
    EntityCreateData place;
    GameEntity& hero = AddPlayer({});
    place.PosZ = 5;
    GameEntity &first = AddMob(Wolf, place), &vein = AddMob(Vein, place);
    AddMob(Wolf, place);
    place.PosZ = 2;
    AddMob(Smith, place);
    EXPECT_EQ(hero.GetClosestEntity(5, false), Ref<IGameEntity>(first));
    EXPECT_EQ(hero.GetClosestEntity(4.9f, false), nullptr);
    EXPECT_EQ(hero.GetClosestEntity(5, true), nullptr);
    EXPECT_EQ(hero.GetClosestMine(5), Ref<IGameEntity>(vein));
}
