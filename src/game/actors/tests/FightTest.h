#pragma once
#include "actors/tests/ActorTest.h"
#include "webapi/RemoteConfig.h"

namespace GameMain::Testing
{
// A map with one wall, from x = 20 on.
struct WalledMap final : MapManager
{
    WalledMap() { Create(*this); }
    bool IsMapReady() const override { return true; }
    float GetHeight(float, float) const override { return 0; }
    bool IsAttrOn(float x, float, AttrFlags flag) const override
    {
        return flag == AttrFlags::Block ? x >= 20 : x < endOfSafeZone;
    }
    float endOfSafeZone = -1000; // positions with a smaller x are safe
};

// Fighters whose entities may attack everybody. Their bodies are spheres with a radius of 0.5, one metre above the
// ground.
struct FightTest : ActorTest
{
    struct HitRecorder final : ActorListener
    {
        void OnAttack(const State&, uint32_t motion) override { RecordEvent(fmt::format("attack:{}", motion)); }
        void OnHit(uint32_t, IActor& victim, bool) override { victims.push_back(victim.GetVID()); }
        std::vector<uint32_t> victims;
    };

    FightTest()
    {
        Actor::InitializeLayers();
        API::RemoteConfig::Create(config).GetCurrentServer().AttackRange = 1;
    }

    // Parts of race files. By default, an attack hits everybody up to two metres ahead, after 0.1 seconds. Capsules are
    // in centimetres, spheres in metres.
    static std::string Attack(
        const std::string& attributes,
        const std::string& windows =
            R"(<Hit AttackStartTime="0" AttackEndTime="1"><Capsule Time="0.1" Start="0,100,0" End="0,100,-200"/></Hit>)")
    {
        return "<Attack " + attributes + ">" + windows + "</Attack>";
    }
    static std::string SplashAttack(const std::string& attributes)
    {
        return R"(<SpecialAttacking Frame="6" DurationTime="0.2"><Area CollisionType="COLLISION_TYPE_SPLASH"><Sphere Position="0,1,-1" Radius="2"/></Area><Attack HittingType="HIT_TYPE_GOOD" InvisibleTime="0.5" )" +
               attributes + "/></SpecialAttacking>";
    }
    static std::string Mode(std::string_view mode, const std::string& motions)
    {
        return fmt::format(
            R"(<Mode Mode="MODE_{}" NormalAttack="NAME_NORMAL_ATTACK"><Combo Type="0"><Step>NAME_COMBO_ATTACK_1</Step><Step>NAME_COMBO_ATTACK_2</Step></Combo>{}</Mode>)",
            mode, motions);
    }
    void CreateFighterRaces(const std::string& modes)
    {
        CreateRaces(
            R"(<Collision CollisionType="COLLISION_TYPE_BODY"><Sphere Position="0,1,0" Radius="0.5"/></Collision>
               <Collision Bone="Bip01 Head" CollisionType="COLLISION_TYPE_DEFENDING"><Sphere Position="0,0,0" Radius="0.5"/></Collision>
               <Mode Mode="MODE_GENERAL">)" +
            Motion("WAIT", 2) + Motion("RUN", 1, R"(AccumulationPosition="0,0,-3")") + Motion("DAMAGE", 0.5f) +
            Motion("DAMAGE_FLYING", 0.5f) + Motion("STAND_UP", 0.5f) + Motion("DEAD", 0.5f) + "</Mode>" + modes);
    }
    void RemoveFighters()
    {
        for (const auto& entity : std::exchange(entities, {}))
            DestroyNow(dynamic_cast<Actor&>(*entity->Actor).Host());
        hits.victims.clear();
    }
    Ref<Actor> AddFighter(glm::vec3 position, EnumActorType type = TYPE_PC)
    {
        const Ref<Actor> actor = CreateActor();
        const uint32_t vid = uint32_t(entities.size() + 1);
        auto& entity = *entities.emplace_back(std::make_unique<FakeEntity>(vid));
        entity.AnswerIsAttackable = true;
        entity.Actor = actor;
        actor->SetType(type);
        actor->SetVID(vid);
        actor->SetEntity(entity);
        actor->RefreshActor();
        actor->SetPixelPosition(position);
        actor->SetLoopMotion(NAME_WAIT, 0);
        return actor;
    }
    Ref<Actor> AddAttacker(EnumAnimationMode mode = MODE_ONEHAND_SWORD) // whose hits are recorded
    {
        const Ref<Actor> attacker = AddFighter({0, 0, 0});
        attacker->SetEventHandler(&hits);
        attacker->SetMotionMode(mode);
        return attacker;
    }

    API::RemoteConfig config;
    WalledMap map;
    std::vector<std::unique_ptr<FakeEntity>> entities;
    HitRecorder hits;
};
}
