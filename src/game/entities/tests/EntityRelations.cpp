#include "entities/tests/EntityTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct EntityRelations : EntityTest
{
    struct PlayerData
    {
        uint8_t empire = 1;
        uint32_t guild = 0;
        EnumPkMode mode = PK_MODE_PEACE;
        int16_t alignment = 0; // negative = evil
        EnumEntityStateFlag state{};
        EnumDuelMode duel = DUEL_NONE;
    };
    GameEntity& AddPlayer(const PlayerData& data)
    {
        EntityCreateData createData;
        createData.EmpireID = data.empire;
        createData.GuildID = data.guild;
        createData.PKMode = data.mode;
        createData.Alignment = data.alignment;
        createData.StateFlags = data.state;
        GameEntity& entity = EntityTest::AddPlayer(createData);
        entity.SetDuelMode(data.duel);
        return entity;
    }
    void AddToParty(const GameEntity& entity)
    {
        const uint32_t vid = entity.GetVID(), pid = vid; // any free number will do
        player.AppendPartyMember(pid, "X");
        player.LinkPartyMember(pid, vid);
    }
};
constexpr EnumEntityStateFlag Killer = ADD_CHARACTER_STATE_KILLER;
}

TEST_F(EntityRelations, KindsDecideWhoMayAttack)
{
    GameEntity &wolf = AddMob(Wolf), &bear = AddMob(Bear), &star = AddMob(Star), &smith = AddMob(Smith),
               &wall = AddMob(Wall), &door = AddMob(Door);
    GameEntity &hero = AddPlayer({}), &other = AddPlayer({});
    EntityCreateData polymorph;
    polymorph.Type = TYPE_POLY;
    polymorph.Race = MAIN_RACE_MAX_NUM;
    GameEntity& animal = Add(polymorph); // a player in the shape of an animal
    struct Pair
    {
        GameEntity &attacker, &victim;
    };
    for (const Pair& pair : {Pair{star, hero},
                             {hero, star},
                             {hero, wolf},
                             {hero, door},
                             {wolf, hero},
                             {wolf, wall},
                             {animal, hero},
                             {animal, wolf}})
        EXPECT_TRUE(pair.attacker.IsAttackable(pair.victim))
            << pair.attacker.GetRace() << " should be able to attack " << pair.victim.GetRace();
    for (const Pair& pair : {Pair{star, wolf},
                             {hero, hero},
                             {hero, smith},
                             {hero, wall},
                             {hero, other},
                             {wolf, bear},
                             {animal, smith},
                             {smith, hero}})
        EXPECT_FALSE(pair.attacker.IsAttackable(pair.victim))
            << pair.attacker.GetRace() << " shouldn't be able to attack " << pair.victim.GetRace();
    wolf.Die();
    EXPECT_FALSE(hero.IsAttackable(wolf)) << "nobody can attack the dead";
}

TEST_F(EntityRelations, ModesDecideWhichPlayersMayFight)
{
    enum MayAttack { Never, UnlessInSameParty, Always };
    struct Row
    {
        const char* description;
        PlayerData attacker, victim;
        MayAttack expected;
    };
    for (const Row& row : {
             Row{"before a duel", {.duel = DUEL_CANNOTATTACK}, {.empire = 2, .state = Killer}, Never},
             {"in a duel with somebody else", {.duel = DUEL_START}, {.empire = 2, .state = Killer}, Never},
             {"guild mode, same guild", {.guild = 7, .mode = PK_MODE_GUILD}, {.guild = 7, .state = Killer}, Never},
             {"guild mode, both without a guild", {.mode = PK_MODE_GUILD}, {.state = Killer}, Never},
             {"guild mode, other guild", {.guild = 7, .mode = PK_MODE_GUILD}, {.guild = 8}, UnlessInSameParty},
             {"guild mode, protected victim",
              {.guild = 7, .mode = PK_MODE_GUILD},
              {.guild = 8, .mode = PK_MODE_PROTECT},
              Never},
             {"killer as victim", {}, {.state = Killer}, UnlessInSameParty},
             {"free mode", {.mode = PK_MODE_FREE}, {}, UnlessInSameParty},
             {"free mode, protected victim", {.mode = PK_MODE_FREE}, {.mode = PK_MODE_PROTECT}, Never},
             {"other empire", {}, {.empire = 2}, Always},
             {"victim without an empire", {}, {.empire = 0}, Never},
             {"revenge of the good on the evil", {.mode = PK_MODE_REVENGE}, {.alignment = -1}, UnlessInSameParty},
             {"revenge of the good on the good", {.mode = PK_MODE_REVENGE}, {.alignment = 5}, Never},
             {"revenge of the evil on the good",
              {.mode = PK_MODE_REVENGE, .alignment = -5},
              {.alignment = 5},
              UnlessInSameParty},
             {"revenge, protected victim",
              {.mode = PK_MODE_REVENGE},
              {.mode = PK_MODE_PROTECT, .alignment = -1},
              Never},
         })
    {
        GameEntity &attacker = AddPlayer(row.attacker), &victim = AddPlayer(row.victim);
        EXPECT_EQ(attacker.IsAttackable(victim), row.expected != Never) << row.description;
        AddToParty(attacker);
        AddToParty(victim);
        EXPECT_EQ(attacker.IsAttackable(victim), row.expected == Always) << row.description << ", in the same party";
    }
}

TEST_F(EntityRelations, RegisteredPairsMayAlwaysFight)
{
    GameEntity &hero = AddPlayer({.guild = 7}), &other = AddPlayer({.guild = 8});
    EXPECT_EQ(GameEntity::GetPVPKey(1, 2), 0x6C725E29A7916D41u); // the hash of the pair; nothing needs this very number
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
    const auto add = [&](uint32_t race, EnumActorType type) -> GameEntity& {
        EntityCreateData data;
        data.Race = race;
        data.Type = type;
        return Add(data);
    };
    EXPECT_TRUE(add(Door, TYPE_DOOR).IsWoodenDoor());
    EXPECT_TRUE(add(StoneDoor, TYPE_DOOR).IsStoneDoor());
    EXPECT_FALSE(add(StoneDoor, TYPE_NPC).IsStoneDoor());
    EXPECT_TRUE(add(MAIN_RACE_MAX_NUM, TYPE_PC).IsPoly()) << "a player with an animal's race is polymorphed";
    EXPECT_FALSE(add(MAIN_RACE_MAX_NUM - 1, TYPE_PC).IsPoly());
    EXPECT_TRUE(add(Bear, TYPE_ENEMY).IsBoss());
    EXPECT_FALSE(add(Wolf, TYPE_ENEMY).IsBoss());
    EXPECT_FALSE(add(Vein, TYPE_NPC).IsClickable());
    EXPECT_TRUE(add(Smith, TYPE_NPC).IsClickable());
}

TEST_F(EntityRelations, RotationsPointTowardsPosition)
{
    GameEntity& hero = AddPlayer({}); // at 0, 0, 0
    struct Row
    {
        glm::vec3 position;
        float signedDegree, rotation; // degrees; `rotation` is from 180 to 540
    };
    for (const Row& row : {Row{{0, 0, 1}, 0, 180},
                           {{1, 0, 0}, 90, 270},
                           {{0, 0, -1}, 180, 360},
                           {{-1, 0, 0}, -90, 450},
                           {{0, 1, 0}, 90, 180}, // this and the next have no direction on the ground
                           {{0, 0, 0}, 90, 180}})
    {
        SCOPED_TRACE(fmt::format("{}, {}, {}", row.position.x, row.position.y, row.position.z));
        EXPECT_NEAR(GameEntity::GetSignedDegreeFromDirPixelPosition(row.position), row.signedDegree, 1e-3f);
        EXPECT_NEAR(hero.GetRotationFromDestPixelPosition(row.position), row.rotation, 1e-3f);
    }
    EXPECT_TRUE(hero.SetAdvancingRotationFromDestPixelPosition({1, 5, 0}));
    EXPECT_FLOAT_EQ(hero.GetAdvancingRotation(), 270);
    EXPECT_FALSE(hero.SetAdvancingRotationFromDestPixelPosition({0, 5, 0}))
        << "a position above the character has no direction";
    EXPECT_FLOAT_EQ(hero.GetAdvancingRotation(), 270);
}

TEST_F(EntityRelations, FindsNearestEntity)
{
    EntityCreateData far, near;
    far.PosZ = 5;
    near.PosZ = 2;
    GameEntity& hero = AddPlayer({});
    GameEntity &firstWolf = AddMob(Wolf, far), &vein = AddMob(Vein, far);
    AddMob(Wolf, far);
    AddMob(Smith, near); // can't be attacked
    EXPECT_EQ(hero.GetClosestEntity(5, /*isOnlyPC=*/false), Ref<IGameEntity>(firstWolf));
    EXPECT_EQ(hero.GetClosestEntity(4.9f, /*isOnlyPC=*/false), nullptr);
    EXPECT_EQ(hero.GetClosestEntity(5, /*isOnlyPC=*/true), nullptr);
    EXPECT_EQ(hero.GetClosestMine(5), Ref<IGameEntity>(vein));
}
