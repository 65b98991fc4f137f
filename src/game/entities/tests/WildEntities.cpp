#include "entities/tests/EntityTest.h"
#include "machine/Random.h"

using namespace GameMain;
using namespace GameMain::Testing;
using Platform::Random;

namespace
{
struct WildEntities : EntityTest
{
    template<class T> static T OneOf(std::initializer_list<T> all)
    {
        return all.begin()[Random::Int(0, int32_t(all.size()))];
    }
    static glm::vec3 Somewhere() { return {Random::Float(-9, 9), 0, Random::Float(-9, 9)}; }

    void Come(uint32_t vid)
    {
        // The last two have no body.
        const uint32_t race = OneOf({0u, 1u, Wolf, Bear, Star, Smith, Pony, 13000u, 7u, 9999u});
        const auto* known = MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race));
        EntityCreateData data;
        data.VID = vid;
        data.Race = race;
        data.Type = known ? EnumActorType(known->Type) : TYPE_PC;
        data.Armor = OneOf({0u, 11200u, 11901u, 12018u, 7u});
        data.Weapon = OneOf({0u, 17u, 39u, 48u});
        data.MountVnum = OneOf({0u, 0u, Pony, 9999u});
        data.AffectFlags = AffectFlagContainer(uint64_t(Random::Int(0, 1 << 30)));
        data.StateFlags = EnumEntityStateFlag(Random::Int(0, 32));
        data.MovSpd = data.AtkSpd = uint32_t(Random::Int(0, 1200));
        data.IsMain = vid == 0;
        if (data.IsMain) player.SetMainCharacterIndex(0);
        if (race != 9999u) characters.CreateEntity(data);
    }

    // Does something random that the server, the player or a screen may ask for.
    void Ask(uint32_t vid)
    {
        const Ref<IGameEntity> found = characters.GetEntity(vid),
                               other = characters.GetEntity(uint32_t(Random::Int(0, 12)));
        if (!found) return Come(vid);
        auto& entity = static_cast<GameEntity&>(*found);
        const uint32_t item = OneOf({0u, 17u, 39u, 48u, 60u, 70u, 50202u, 999u});
        const auto begin = [&](Routine routine) { Start(*entity.GetActorBody(), std::move(routine)); };
        switch (Random::Int(0, 30))
        {
        case 0: characters.DestroyEntity(vid); break;
        case 1: characters.DestroyEntityFade(vid); break;
        case 2: entity.ChangeArmor(OneOf({0u, 11200u, 11901u, 11902u, 12018u})); break;
        case 3: begin(entity.ChangeArmorAsync(OneOf({0u, 11200u, 11901u, 11902u, 12018u}))); break;
        case 4: entity.ChangeWeapon(item); break;
        case 5: begin(entity.ChangeWeaponAsync(item)); break;
        case 6: begin(entity.ChangeAcceAsync(OneOf({0u, 1001u}))); break;
        case 7: begin(entity.ChangeHairAsync(OneOf({0u, 1u}))); break;
        case 8:
        case 9: entity.SetAffectFlagContainer(AffectFlagContainer(uint64_t(Random::Int(0, INT32_MAX)))); break;
        case 10: entity.Die(); break;
        case 11: entity.Revive(); break;
        case 12: entity.Stun(); break;
        case 13: entity.MoveToDestPixelPositionDirection(Somewhere()); break;
        case 14: entity.Attack(Random::Float(0, 360)); break;
        case 15: entity.UseSkill(OneOf({0u, 137u}), 5, uint32_t(Random::Int(0, 4)), Random::Int(0, 2)); break;
        case 16:
            if (other && other != found) entity.ActDualEmotion(*other, NAME_KISS_START, NAME_SLAP_HIT_START);
            break;
        case 17:
            entity.OnSelected();
            entity.OnTargeted();
            break;
        case 18:
            entity.OnUnselected();
            entity.OnUntargeted();
            break;
        case 19: entity.MountHorse(OneOf({Pony, 20106u, 9999u})); break;
        case 20: entity.SyncPixelPosition(Random::Float(-9, 9), Random::Float(-9, 9)); break;
        case 21: entity.AddDamageEffect(Random::Int(-5, 50), EnumDamageFlag(Random::Int(0, 64)), false, false); break;
        case 22:
            if (other)
            {
                entity.SetFlyTargetInstance(*other);
                entity.LookAtFlyTarget();
            }
            break;
        case 23:
            entity.SetEmoticon(EnumEmoticon(Random::Int(0, 200)));
            entity.LevelUp();
            break;
        case 24:
            entity.DetachTextTail();
            entity.RefreshTextTail();
            entity.AttachTextTail();
            break;
        case 25:
            entity.StartFishing(Random::Float(0, 360));
            entity.CatchFail();
            break;
        default:
            if (!entity.IsMain())
                entity.PushTCPState(GetServerTime(), Somewhere(), Random::Float(0, 360), EnumFunc(Random::Int(0, 256)),
                                    uint32_t(Random::Int(0, 40)));
        }
    }
};
}

TEST_F(WildEntities, RandomActionsLeaveNothingBehind)
{
    map.IsBlocked = [](float x, float z) { return x * x + z * z > 400; };
    for (int i = 0; i < 20000; ++i)
    {
        Ask(uint32_t(Random::Int(0, 12)));
        if (i % 8 == 0) AdvanceTime(0.02);
        for (const auto& entity : characters.GetAliveEntities())
            ASSERT_TRUE(std::isfinite(entity->GetPixelPosition().x + entity->GetPixelPosition().z));
    }
    characters.DestroyAll();
    Frames(3, 0.02);
    EXPECT_EQ(labels.size(), 0u);
    EXPECT_EQ(Effects().all.size(), 0u);
}
