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
    float GetHeight(float, float) const override { return Height; }
    float GetTerrainHeight(float, float) const override { return Height; }
    bool IsAttrOn(float x, float z, AttrFlags flag) const override
    {
        return flag == AttrFlags::Block && IsBlocked(x, z);
    }
    std::function<bool(float x, float z)> IsBlocked = [](float, float) { return false; };
    float Height = 0;
};

// Records what the label above an entity shows.
struct SampleLabel final : Living, EntityHUD
{
    void SetType(uint32_t, EnumActorType) override {}
    void SetVisibleName(const std::string& text) override { name = text; }
    void SetGuildName(const std::string& text) override { guild = text; }
    void SetMessageBubbleActive(bool isActive) override { RecordEvent(isActive ? "bubble" : "none"); }
    void SetMessageBubbleText(const std::string& text) override { RecordEvent(text); }
    std::string name, guild;
};

struct Registering final : Component
{
    void Started() override { Start(*this, CommonEffects::Register()); }
};

// Real entities on a flat map, updated as in the game. They run 3 units per second.
struct EntityTest : ActorTest
{
    static constexpr uint32_t Player = 1, Wolf = 101, Bear = 102, Star = 8001, Smith = 9001, Gate = 10001, Door = 13000,
                              Wall = 14201, Vein = 20047, Pony = 20101;

    EntityTest() : ActorTest(Content())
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
        const std::string motions =
            Motion("WAIT", 2) + Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") + Motion("DEAD", 0.5f) +
            Motion("SPAWN", 1) + Motion("DIG", 1) + Motion("SPECIAL_1", 1) + Motion("KISS_WITH_WARRIOR", 1) +
            Motion("SLAP_HIT_START", 1) + R"(<Motion Skill="5" MotionFileName="1.clip" MotionDuration="1"/>)";
        std::string modes;
        for (const char* mode : {"GENERAL", "ONEHAND_SWORD", "BOW", "HORSE", "HORSE_BOW", "FISHING", "WEDDING_DRESS"})
            modes += fmt::format(R"(<Mode Mode="MODE_{}">{}</Mode>)", mode, motions);
        modes +=
            R"(<Smoke Bone="Bip01"><FileName>smoke1</FileName><FileName>smoke2</FileName><FileName>smoke3</FileName><FileName>smoke4</FileName></Smoke>)";
        modes += R"(<Collision CollisionType="COLLISION_TYPE_BODY"><Sphere Radius="0.4"/></Collision>)";
        Actor::InitializeLayers();
        Use(modes, modes);
        Object::Create("Common effects")->Add<Registering>();
        Frames(150, 0.01);
    }
    ~EntityTest() override { characters.Destroy(); }

    static Tables Content();

    // Creates an entity, at the origin unless the data say otherwise.
    GameEntity& Add(EntityCreateData data)
    {
        static uint32_t next = 100;
        if (data.VID == 0) data.VID = next++;
        if (data.IsMain) player.SetMainCharacterIndex(data.VID);
        const Ref<IGameEntity> made = characters.CreateEntity(data);
        TakeEvents();
        return static_cast<GameEntity&>(*made);
    }
    GameEntity& AddPlayer(EntityCreateData data = {})
    {
        data.Type = TYPE_PC;
        data.MovSpd = data.AtkSpd = 100;
        if (data.Name.empty()) data.Name = "Ilveth";
        return Add(data);
    }
    GameEntity& AddMain(EntityCreateData data = {})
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

    void Pass(double seconds, double step = 0.02)
    {
        for (double time = 0; time < std::max(seconds, 1e-6); time += step)
        {
            clock.Step(step);
            ElapsedTimer::SetFrameTime();
            characters.Update();
            Frames(1, step);
            characters.LateUpdate();
        }
    }
    static uint64_t Now() { return uint64_t(ElapsedTimer::GetServerFrameTime()); }
    std::string LabelOf(const GameEntity& entity) const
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
    std::map<int32_t, SampleLabel> labels;
    Lifetime Life;
};

inline ActorTest::Tables EntityTest::Content()
{
    return {{"RaceList", "name,RaceId,Path\nA,0,man\nB,1,woman\nC,8,wolfman\nD,20106,mare\nE,20101,mare\nF,101,man\nG,"
                         "102,man\nH,8001,man\nI,9001,man\n"
                         "J,10001,man\nK,14201,man\nL,20047,man\nM,9,man\nN,13000,man\nO,13001,man\n"},
            {"MobData", "name,Id,Type,Level,Rank,AIFlag\nWolf,101,TYPE_ENEMY,35,PAWN,AIFLAG_AGGRESSIVE\nBear,102,TYPE_"
                        "ENEMY,20,KNIGHT,\n"
                        "Star,8001,TYPE_STONE,10,KNIGHT,\nSmith,9001,TYPE_NPC,1,PAWN,\nGate,10001,TYPE_WARP,1,PAWN,"
                        "\nWall,14201,TYPE_BUILDING,1,PAWN,\n"
                        "Vein,20047,TYPE_NPC,1,PAWN,\nPony,20101,TYPE_NPC,1,PAWN,\nDoor,13000,TYPE_DOOR,1,PAWN,\nStone "
                        "door,13001,TYPE_DOOR,1,PAWN,\n"},
            {"LocaleMob", "name,en\n101,Wolf\n102,Bear\n8001,Star\n9001,Smith\n10001,Town "
                          "Gate\n14201,Wall\n20047,Vein\n20101,Pony\n13000,Door\n13001,Door\n"},
            {"LocaleGame", "name,en\nPVP_LEVEL3,Friendly\nPVP_LEVEL5,Aggressive\nEMOTION_CLAP_KISS,Kiss\n"},
            {"ItemData",
             "name,Id,Type,SubType,GainSocketPct,ModelReference\nSword,17,ITEM_TYPE_WEAPON,WEAPON_SWORD,3,sword\n"
             "Sword,19,ITEM_TYPE_WEAPON,WEAPON_SWORD,3,sword\nPlain sword,27,ITEM_TYPE_WEAPON,WEAPON_SWORD,,sword\n"
             "Dagger,39,ITEM_TYPE_WEAPON,WEAPON_DAGGER,3,dagger\nBow,48,ITEM_TYPE_WEAPON,WEAPON_BOW,3,bow\n"
             "Greatsword,49,ITEM_TYPE_WEAPON,WEAPON_TWO_HANDED,,sword\nFan,50,ITEM_TYPE_WEAPON,WEAPON_FAN,,sword\n"
             "Costume,60,ITEM_TYPE_COSTUME,COSTUME_WEAPON,,sword\nRod,70,ITEM_TYPE_ROD,,,sword\nPick,29105,ITEM_TYPE_"
             "PICK,,,sword\n"
             "Bouquet,50202,ITEM_TYPE_WEAPON,WEAPON_BOUQUET,,sword\nWings,86001,ITEM_TYPE_COSTUME,COSTUME_ACCE,,sword\n"
             "Robe,12015,ITEM_TYPE_ARMOR,ARMOR_BODY,,\nRobe,12018,ITEM_TYPE_ARMOR,ARMOR_BODY,3,\nCoat,11200,ITEM_TYPE_"
             "ARMOR,ARMOR_BODY,,\n"
             "Dress,11901,ITEM_TYPE_ARMOR,ARMOR_BODY,,\nCostume of a bear,11902,ITEM_TYPE_ARMOR,ARMOR_BODY,,\n"},
            {"ItemValue", "ItemId,Value4\n60,2\n11200,2\n11901,201\n11902,101\n12015,3\n12018,3\n"}};
}
}
