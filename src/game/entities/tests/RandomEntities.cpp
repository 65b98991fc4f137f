#include "entities/tests/EntityTest.h"
#include "machine/Random.h"

using namespace GameMain;
using namespace GameMain::Testing;
using Platform::Random;

namespace
{
struct RandomEntities : EntityTest
{
    static constexpr uint32_t UnknownRace = 9999, UnknownItem = 999;
    static constexpr uint32_t MaxVid = 12;

    template<class T> static T OneOf(std::initializer_list<T> values)
    {
        return values.begin()[Random::Int(0, int32_t(values.size()))];
    }
    static glm::vec3 RandomPosition() { return {Random::Float(-9, 9), 0, Random::Float(-9, 9)}; }

    void CreateRandomEntity(uint32_t vid)
    {
        constexpr uint32_t RaceWithoutModel = 7, NoMount = 0;
        const uint32_t race = OneOf({0u, 1u, Wolf, Bear, Star, Smith, Pony, Door, RaceWithoutModel, UnknownRace});
        const auto* mob = MetaData::MobData::GetEntityByKeyKey_Id(int32_t(race));
        EntityCreateData data;
        data.VID = vid;
        data.Race = race;
        data.Type = mob ? EnumActorType(mob->Type) : TYPE_PC;
        data.Armor = OneOf({0u, Coat, WeddingDress, FineRobe8, UnknownItem});
        data.Weapon = OneOf({0u, Sword7, Dagger9, Bow8});
        data.MountVnum = OneOf({NoMount, NoMount, Pony, UnknownRace});
        data.AffectFlags = AffectFlagContainer(uint64_t(Random::Int(0, 1 << 30)));
        data.StateFlags = EnumEntityStateFlag(Random::Int(0, 32));
        data.MovSpd = data.AtkSpd = uint32_t(Random::Int(0, 1200));
        data.IsMain = vid == 0;
        if (data.IsMain) player.SetMainCharacterIndex(0);
        if (race != UnknownRace) characters.CreateEntity(data); // otherwise `vid` stays free this time
    }

    // Does something random that the server, the player or a screen may cause.
    void DoRandomAction(uint32_t vid) // NOLINT(readability-function-size): a list
    {
        const Ref<IGameEntity> found = characters.GetEntity(vid),
                               other = characters.GetEntity(uint32_t(Random::Int(0, MaxVid)));
        if (!found) return CreateRandomEntity(vid);
        auto& entity = static_cast<GameEntity&>(*found);
        const uint32_t weapon = OneOf({0u, Sword7, Dagger9, Bow8, CostumeBow, FishingRod, Bouquet, UnknownItem});
        const uint32_t armor = OneOf({0u, Coat, WeddingDress, BearCostume, FineRobe8});
        const auto start = [&](Routine routine) { Start(*entity.GetActorBody(), std::move(routine)); };
        switch (Random::Int(0, 30))
        {
        case 0: characters.DestroyEntity(vid); break;
        case 1: characters.DestroyEntityFade(vid); break;
        case 2: entity.ChangeArmor(armor); break;
        case 3: start(entity.ChangeArmorAsync(armor)); break;
        case 4: entity.ChangeWeapon(weapon); break;
        case 5: start(entity.ChangeWeaponAsync(weapon)); break;
        case 6: start(entity.ChangeAcceAsync(OneOf({0u, WingsInPacket}))); break;
        case 7: start(entity.ChangeHairAsync(OneOf({0u, 1u}))); break;
        case 8:
        case 9: entity.SetAffectFlagContainer(AffectFlagContainer(uint64_t(Random::Int(0, INT32_MAX)))); break;
        case 10: entity.Die(); break;
        case 11: entity.Revive(); break;
        case 12: entity.Stun(); break;
        case 13: entity.MoveToDestPixelPositionDirection(RandomPosition()); break;
        case 14: entity.Attack(Random::Float(0, 360)); break;
        case 15:
            entity.UseSkill(OneOf({0u, Actor::MovingSkill}), /*motion=*/5, uint32_t(Random::Int(0, 4)),
                            Random::Int(0, 2));
            break;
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
        case 19: entity.MountHorse(OneOf({Pony, Actor::HorseRace, UnknownRace})); break;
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
                entity.PushTCPState(GetServerTime(), RandomPosition(), Random::Float(0, 360),
                                    EnumFunc(Random::Int(0, 256)), uint32_t(Random::Int(0, 40)));
        }
    }
};
}

TEST_F(RandomEntities, RandomActionsLeaveNothingBehind)
{
    map.IsBlocked = [](float x, float z) { return glm::length(glm::vec2(x, z)) > 20; };
    for (int i = 0; i < 20000; ++i)
    {
        DoRandomAction(uint32_t(Random::Int(0, MaxVid)));
        if (i % 8 == 0) AdvanceTime(0.02);
        for (const auto& entity : characters.GetAliveEntities())
            ASSERT_TRUE(std::isfinite(entity->GetPixelPosition().x + entity->GetPixelPosition().z));
    }
    characters.DestroyAll();
    Frames(3, 0.02);
    EXPECT_EQ(labels.size(), 0u);
    EXPECT_EQ(Effects().all.size(), 0u);
}
