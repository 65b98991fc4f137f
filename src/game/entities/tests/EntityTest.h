#pragma once
#include "actors/tests/ActorTest.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "entities/EntityHUD.h"
#include "entities/GameEntity.h"
#include "model/GameChat.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GamePlayer.h"
#include "session/GameNetworkStream.h"

namespace GameMain::Testing
{
// A flat map. Tests can block cells.
struct OpenMap final : MapManager
{
    OpenMap() { Create(*this); }
    bool IsMapReady() const override { return true; }
    float GetHeight(float, float) const override { return 0; }
    float GetTerrainHeight(float, float) const override { return 0; }
    bool IsAttrOn(float x, float z, AttrFlags flag) const override
    {
        return flag == AttrFlags::Block && IsBlocked(x, z);
    }
    std::function<bool(float x, float z)> IsBlocked = [](float, float) { return false; };
};

// Keeps what the label above an entity shows.
struct FakeLabel final : Referable, EntityHUD
{
    void SetType(uint32_t, EnumActorType) override {}
    void SetVisibleName(const std::string& text) override { name = text; }
    void SetGuildName(const std::string& text) override { guild = text; }
    void SetMessageBubbleActive(bool) override {}
    void SetMessageBubbleText(const std::string&) override {}
    std::string name, guild;
};

struct EffectRegistration final : Component
{
    void Started() override { Start(*this, CommonEffects::Register()); }
};

// Real entities on a flat map, updated as in the game. They run 3 units per second, towards -z with rotation 0.
struct EntityTest : ActorTest
{
    // Races. The wolf is aggressive, the bear a boss.
    static constexpr uint32_t Wolf = 101, Bear = 102, Star = 8001, Smith = 9001, Gate = 10001, Door = 13000,
                              StoneDoor = 13001, Wall = 14201, Vein = 20047, Pony = 20101;
    // Items. A number after a name is the refinement level that the glow shows.
    static constexpr uint32_t Sword7 = 17, Sword9 = 19, PlainSword = 27, Dagger9 = 39, Bow8 = 48, TwoHandedSword = 49,
                              Fan = 50, CostumeBow = 60, FishingRod = 70, PickAxe = 29105, Bouquet = 50202;
    static constexpr uint32_t Coat = 11200, WeddingDress = 11901, BearCostume = 11902, FineRobe = 12015,
                              FineRobe8 = 12018, Wings = 86001;
    static constexpr uint32_t WingsInPacket = 1001; // the server sends the item ID minus 85000

    EntityTest() : ActorTest(MakeTables())
    {
        GameEventToUI::Create(screens);
        GameEventToInGame::Create(world);
        Timer::Create(timer);
        GamePlayer::Create(player);
        CharacterManager::Create(characters);
        GameNetworkStream::Create(game);
        ElapsedTimer::SetFrameTime();
        screens.EventCreateEntityHUD.Add(
            *this, [this](Ref<IGameEntity> entity) -> Ref<EntityHUD> { return labels[entity->GetActor().Id()]; });
        screens.EventDeleteEntityHUD.Add(*this, [this](int32_t id) { labels.erase(id); });
        Actor::InitializeLayers();
        const std::string race = MakeRace();
        CreateRaces(race, race);
        Object::Create("Common effects")->Add<EffectRegistration>();
        Frames(150, 0.01); // enough for all effects: one is registered per frame
    }
    ~EntityTest() override { characters.Destroy(); }

    // Creates an entity, at the origin unless the data say otherwise.
    GameEntity& Add(EntityCreateData data)
    {
        static uint32_t nextVid = 100;
        if (data.VID == 0) data.VID = nextVid++;
        if (data.IsMain) player.SetMainCharacterIndex(data.VID);
        const Ref<IGameEntity> entity = characters.CreateEntity(data);
        TakeEvents(); // forgets the events of the creation
        return static_cast<GameEntity&>(*entity);
    }
    GameEntity& AddPlayer(EntityCreateData data = {})
    {
        data.Type = TYPE_PC;
        data.MovSpd = data.AtkSpd = 100;
        if (data.Name.empty()) data.Name = "Ilveth";
        return Add(data);
    }
    GameEntity& AddMain(EntityCreateData data = {}) // the local player's character
    {
        data.IsMain = true;
        return AddPlayer(data);
    }
    GameEntity& AddMob(uint32_t race, EntityCreateData data = {})
    {
        data.Race = race;
        data.Type = EnumActorType(MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race))->Type);
        data.MovSpd = 100;
        return Add(data);
    }

    void AdvanceTime(double seconds, double frame = 0.02) // one frame at least
    {
        for (double time = 0; time < std::max(seconds, 1e-6); time += frame)
        {
            clock.Step(frame);
            ElapsedTimer::SetFrameTime();
            characters.Update();
            Frames(1, frame);
            characters.LateUpdate();
        }
    }
    static uint64_t GetServerTime() { return uint64_t(ElapsedTimer::GetServerFrameTime()); }
    std::string GetLabel(const GameEntity& entity) const // empty without a label
    {
        const auto found = labels.find(entity.GetActor().Id());
        return found == labels.end() ? "" : found->second.name;
    }

    SteppedClock clock;
    Timer timer;
    GameEventToUI screens;
    GameEventToInGame world;
    OpenMap map;
    GamePlayer player;
    CharacterManager characters;
    GameNetworkStream game;
    std::map<int32_t, FakeLabel> labels;
    Lifetime Life;

private:
    static Tables MakeTables();
    static std::string MakeRace() // the same motions for all races and weapons
    {
        const std::string motions =
            Motion("WAIT", 2) + Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") + Motion("DEAD", 0.5f) +
            Motion("SPAWN", 1) + Motion("DAMAGE_FLYING", 1, R"(AccumulationPosition="0,0,2")") + Motion("DIG", 1) +
            Motion("SPECIAL_1", 1) + Motion("KISS_WITH_WARRIOR", 1) + Motion("SLAP_HIT_START", 1) +
            R"(<Motion Skill="5" MotionFileName="1.clip" MotionDuration="1"/>)";
        std::string race;
        for (const char* mode : {"GENERAL", "ONEHAND_SWORD", "BOW", "HORSE", "HORSE_BOW", "FISHING", "WEDDING_DRESS"})
            race += fmt::format(R"(<Mode Mode="MODE_{}">{}</Mode>)", mode, motions);
        race += R"(<Smoke Bone="Bip01"><FileName>smoke1</FileName><FileName>smoke2</FileName>)"
                R"(<FileName>smoke3</FileName><FileName>smoke4</FileName></Smoke>)";
        race += R"(<Collision CollisionType="COLLISION_TYPE_BODY"><Sphere Radius="0.4"/></Collision>)";
        return race;
    }
};

inline ActorTest::Tables EntityTest::MakeTables() // NOLINT(readability-function-size): tables
{
    return {{"RaceList", R"(name,RaceId,Path
A,0,man
B,1,woman
C,8,wolfman
D,20106,mare
E,20101,mare
F,101,man
G,102,man
H,8001,man
I,9001,man
J,10001,man
K,14201,man
L,20047,man
M,9,man
N,13000,man
O,13001,man
)"},
            {"MobData", R"(name,Id,Type,Level,Rank,AIFlag
Wolf,101,TYPE_ENEMY,35,PAWN,AIFLAG_AGGRESSIVE
Bear,102,TYPE_ENEMY,20,KNIGHT,
Star,8001,TYPE_STONE,10,KNIGHT,
Smith,9001,TYPE_NPC,1,PAWN,
Gate,10001,TYPE_WARP,1,PAWN,
Wall,14201,TYPE_BUILDING,1,PAWN,
Vein,20047,TYPE_NPC,1,PAWN,
Pony,20101,TYPE_NPC,1,PAWN,
Door,13000,TYPE_DOOR,1,PAWN,
Stone door,13001,TYPE_DOOR,1,PAWN,
)"},
            {"LocaleMob", R"(name,en
101,Wolf
102,Bear
8001,Star
9001,Smith
10001,Town Gate
14201,Wall
20047,Vein
20101,Pony
13000,Door
13001,Door
)"},
            {"LocaleGame", R"(name,en
PVP_LEVEL3,Friendly
PVP_LEVEL5,Aggressive
EMOTION_CLAP_KISS,Kiss
)"},
            // With 3 in GainSocketPct, an item glows by its refinement level.
            {"ItemData", R"(name,Id,Type,SubType,GainSocketPct,ModelReference
Sword,17,ITEM_TYPE_WEAPON,WEAPON_SWORD,3,sword
Sword,19,ITEM_TYPE_WEAPON,WEAPON_SWORD,3,sword
Plain sword,27,ITEM_TYPE_WEAPON,WEAPON_SWORD,,sword
Dagger,39,ITEM_TYPE_WEAPON,WEAPON_DAGGER,3,dagger
Bow,48,ITEM_TYPE_WEAPON,WEAPON_BOW,3,bow
Greatsword,49,ITEM_TYPE_WEAPON,WEAPON_TWO_HANDED,,sword
Fan,50,ITEM_TYPE_WEAPON,WEAPON_FAN,,sword
Costume,60,ITEM_TYPE_COSTUME,COSTUME_WEAPON,,sword
Rod,70,ITEM_TYPE_ROD,,,sword
Pick,29105,ITEM_TYPE_PICK,,,sword
Bouquet,50202,ITEM_TYPE_WEAPON,WEAPON_BOUQUET,,sword
Wings,86001,ITEM_TYPE_COSTUME,COSTUME_ACCE,,sword
Robe,12015,ITEM_TYPE_ARMOR,ARMOR_BODY,,
Robe,12018,ITEM_TYPE_ARMOR,ARMOR_BODY,3,
Coat,11200,ITEM_TYPE_ARMOR,ARMOR_BODY,,
Dress,11901,ITEM_TYPE_ARMOR,ARMOR_BODY,,
Costume of a bear,11902,ITEM_TYPE_ARMOR,ARMOR_BODY,,
)"},
            // Value4 is the shape of armour, and the kind of a costume weapon.
            {"ItemValue", R"(ItemId,Value4
60,2
11200,2
11901,201
11902,101
12015,3
12018,3
)"}};
}
}
