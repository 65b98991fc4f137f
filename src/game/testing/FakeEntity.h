// A fake character for tests. It returns the answers that the test has set, and records its orders. FakeWorld.h has the
// map and the manager.
#pragma once
#include "actors/IActor.h"
#include "entities/CharacterManager.h"
#include "testing/Testing.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// Each query has an answer, such as `hero.AnswerIsDead = true`; the default is 0, false or null. Each order is
// recorded, such as "Hero.Stop() Hero.SetLevel(30)". Other entities are recorded as their VIDs.
class FakeEntity : public IGameEntity
{
    static std::string Text(const IGameEntity& entity) { return std::to_string(entity.GetVID()); }
    static std::string Text(glm::vec3 v) { return fmt::format("{},{},{}", v.x, v.y, v.z); }
    static std::string Text(const Transform&) { return "camera"; }
    static std::string Text(const IActor& actor) { return std::to_string(actor.GetVID()); }
    static std::string Text(const AffectFlagContainer&) { return "affects"; }
    template<class T> static std::string Text(T* pointer) { return pointer ? "set" : "none"; }
    static std::string Text(const auto& value) { return fmt::format("{}", value); }
    void Tell(const char* order, const auto&... values)
    {
        std::string all;
        ((all += (all.empty() ? "" : ",") + Text(values)), ...);
        RecordEvent(fmt::format("{}.{}({})", Name, order, all));
    }

#define ANSWERS(Type, Operation, Parameters)                                                                           \
    Type Operation Parameters const override { return Answer##Operation; }                                             \
    Type Answer##Operation{};
#define TOLD(Operation, Parameters, ...)                                                                               \
    void Operation Parameters override { Tell(#Operation __VA_OPT__(, ) __VA_ARGS__); }
#define DOES(Type, Operation, Parameters, ...)                                                                         \
    Type Operation Parameters override                                                                                 \
    {                                                                                                                  \
        Tell(#Operation __VA_OPT__(, ) __VA_ARGS__);                                                                   \
        return Answer##Operation;                                                                                      \
    }                                                                                                                  \
    Type Answer##Operation{};

public:
    explicit FakeEntity(uint32_t vid, std::string name = "Hero") : VID(vid), Name(std::move(name)) {}

    uint32_t VID, Level = 1;
    std::string Name;
    Ref<IActor> Actor;

    uint32_t GetVID() const override { return VID; }
    uint32_t GetLevel() const override { return Level; }
    const std::string& GetName() const override { return Name; }
    const std::string& GetVisibleName() const override { return Name; }
    Ref<IActor> GetActor() const override { return Actor; }
    const Horse& GetHorse() const override { throw std::logic_error("No horse"); }
    void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg) override
    {
        Tell("PushTCPState", time, position, rotation, func, arg);
    }
    void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                      uint32_t vid) override
    {
        Tell("PushTCPState", time, position, rotation, func, arg, vid);
    }

    // ---- type
    ANSWERS(uint32_t, GetRace, ())
    ANSWERS(EnumActorType, GetActorType, ())
    ANSWERS(bool, IsMain, ())
    ANSWERS(bool, IsPC, ())
    ANSWERS(bool, IsNPC, ())
    ANSWERS(bool, IsEnemy, ())
    ANSWERS(bool, IsStone, ())
    ANSWERS(bool, IsBuilding, ())
    ANSWERS(bool, IsGuildWall, ())
    ANSWERS(bool, IsWoodenDoor, ())
    ANSWERS(bool, IsResource, ())
    ANSWERS(bool, IsShop, ())
    ANSWERS(bool, IsSoul, ())
    ANSWERS(bool, IsForceVisible, ())
    TOLD(SetIsMain, (bool a), a)
    TOLD(SetLevel, (int32_t a), a)
    TOLD(SetOwner, (uint32_t a), a)
    TOLD(SetMoveSpeed, (uint32_t a), a)
    TOLD(SetAttackSpeed, (uint32_t a), a)
    TOLD(SetEventHandler, (IActorEvent * a), a)

    // ---- its life
    TOLD(OnUpdate, ())
    TOLD(OnLateUpdate, ())
    TOLD(FadeDestroy, ())
    DOES(bool, UpdateDeleting, ())

    // ---- states from the server, replayed in server time
    TOLD(EnableChangingTCPState, ())
    TOLD(DisableChangingTCPState, ())

    // ---- position and movement
    ANSWERS(glm::vec3, GetPixelPosition, ())
    ANSWERS(glm::vec3, GetBlendingPosition, ())
    ANSWERS(float, GetRotation, ())
    ANSWERS(float, GetAdvancingRotation, ())
    ANSWERS(float, GetDistance, (const IGameEntity&))
    ANSWERS(float, GetDistanceFromDestPixelPosition, (glm::vec3))
    ANSWERS(Ref<IGameEntity>, GetFrontInstance, (float))
    ANSWERS(Ref<IGameEntity>, GetClosestEntity, (float, bool))
    ANSWERS(Ref<IGameEntity>, GetClosestMine, (float))
    ANSWERS(glm::vec3, GetRandomPositionInFanRange, (const IGameEntity&))
    ANSWERS(bool, CanMove, ())
    ANSWERS(bool, IsMoving, ())
    ANSWERS(bool, IsWaiting, ())
    ANSWERS(bool, IsLock, ())
    TOLD(SetPixelPosition, (glm::vec3 a, bool b), a, b)
    TOLD(SyncPixelPosition, (float a, float b), a, b)
    DOES(bool, TryEscapeBlockedArea, ())
    TOLD(SetRunMode, ())
    TOLD(SetWalkMode, ())
    TOLD(Stop, ())
    TOLD(EndMoving, (float a), a)
    TOLD(MoveToDirection, (float a), a)
    TOLD(MoveToCameraDirection, (float a, const Transform& b), a, b)
    DOES(bool, MoveToDestPixelPositionDirection, (glm::vec3 a), a)
    TOLD(MoveToDestEntityDirection, (const IGameEntity& a), a)
    TOLD(LookAtDestPixelPosition, (glm::vec3 a), a)
    TOLD(LookAtDestEntity, (const IGameEntity& a), a)
    TOLD(BlendRotation, (float a, float b), a, b)

    // ---- combat
    ANSWERS(bool, CanAct, ())
    ANSWERS(bool, CanAttack, ())
    ANSWERS(bool, CanAttackHorseLevel, ())
    ANSWERS(bool, CanUseSkill, ())
    ANSWERS(bool, IsDead, ())
    ANSWERS(bool, IsSleep, ())
    ANSWERS(bool, IsInSafe, ())
    ANSWERS(bool, IsAttacking, ())
    ANSWERS(bool, IsUsingSkill, ())
    ANSWERS(bool, IsUsingMovingSkill, ())
    ANSWERS(bool, IsHandMode, ())
    ANSWERS(bool, IsBowMode, ())
    ANSWERS(bool, IsHoldingPickAxe, ())
    ANSWERS(EnumWeaponSubTypes, GetWeaponType, ())
    ANSWERS(float, GetBowRange, ())
    ANSWERS(int32_t, GetComboIndex, ())
    ANSWERS(bool, RestsAfterCombo, ())
    ANSWERS(float, GetAttackingElapsedTime, ())
    TOLD(SetComboType, (int32_t a), a)
    TOLD(Attack, (float a), a)
    TOLD(AttackToDestEntityDirection, (IGameEntity & a, IFlyEventHandler* b), a, b)
    DOES(bool, UseSkill, (uint32_t a, uint32_t b, uint32_t c, bool d), a, b, c, d)
    TOLD(AddDamageEffect, (int32_t a, EnumDamageFlag b, bool c, bool d), a, b, c, d)
    TOLD(Stun, ())
    TOLD(Die, ())
    ANSWERS(bool, IsFlyTargetObject, ())
    TOLD(SetFlyTargetInstance, (IGameEntity & a), a)
    TOLD(ClearFlyTargetInstance, ())
    TOLD(AddFlyTarget, (IActor & a), a)
    TOLD(AddFlyTargetPosition, (glm::vec3 a), a)
    TOLD(LookAtFlyTarget, ())

    // ---- relations to others
    ANSWERS(uint8_t, GetEmpireId, ())
    ANSWERS(uint32_t, GetGuildID, ())
    ANSWERS(int16_t, GetAlignment, ())
    ANSWERS(uint8_t, GetAlignmentGrade, ())
    ANSWERS(EnumAlignmentType, GetAlignmentType, ())
    ANSWERS(EnumPkMode, GetPKMode, ())
    ANSWERS(EnumDuelMode, GetDuelMode, ())
    ANSWERS(bool, IsKiller, ())
    ANSWERS(bool, IsPartyMember, ())
    ANSWERS(bool, IsGameMaster, ())
    ANSWERS(bool, IsSameEmpire, (const IGameEntity&))
    ANSWERS(bool, IsPVPEntity, (const IGameEntity&))
    ANSWERS(bool, IsAttackable, (const IGameEntity&))
    TOLD(ChangeGuild, (uint32_t a), a)
    TOLD(SetAlignment, (int16_t a), a)
    TOLD(SetPKMode, (EnumPkMode a), a)
    TOLD(SetDuelMode, (EnumDuelMode a), a)
    TOLD(SetStateFlags, (EnumEntityStateFlag a), a)

    // ---- selection and targets
    ANSWERS(bool, IsClickable, ())
    ANSWERS(bool, CanPickInstance, ())
    ANSWERS(bool, CanSee, ())
    ANSWERS(bool, MainCanSeeHiddenThing, ())
    ANSWERS(bool, CanChangeTarget, ())
    ANSWERS(bool, CanViewTargetHP, (const IGameEntity&))
    ANSWERS(bool, IsTargetableInstance, (const IGameEntity&))
    ANSWERS(bool, IsClickableDistanceDestEntity, (const IGameEntity&))
    ANSWERS(bool, IsClickableDistanceDestPixelPosition, (glm::vec3))
    ANSWERS(bool, IsSelected, ())
    ANSWERS(bool, IsTargeted, ())
    TOLD(OnSelected, ())
    TOLD(OnUnselected, ())
    TOLD(OnTargeted, ())
    TOLD(OnUntargeted, ())

    // ---- name and look
    ANSWERS(Colour, GetNameColor, ())
    TOLD(AttachTextTail, ())
    TOLD(DetachTextTail, ())
    TOLD(RefreshTextTail, ())
    TOLD(UpdateTextTailLevel, (int32_t a), a)
    TOLD(ChatMessage, (const std::string& a), a)
    TOLD(SetArmor, (uint32_t a), a)
    DOES(bool, ChangeArmor, (uint32_t a), a)
    TOLD(ChangeWeapon, (uint32_t a), a)
    TOLD(ChangeHair, (uint32_t a), a)
    TOLD(ChangeAcce, (uint32_t a), a)
    Routine ChangeArmorAsync(uint32_t) override { co_return; }
    Routine ChangeWeaponAsync(uint32_t) override { co_return; }
    Routine ChangeHairAsync(uint32_t) override { co_return; }
    Routine ChangeAcceAsync(uint32_t) override { co_return; }
    ANSWERS(bool, IsMountingHorse, ())
    ANSWERS(bool, IsNewMount, ())
    TOLD(AttachHorseSaddle, ())

    // ---- affects and effects
    ANSWERS(bool, IsAffect, (EnumAffect))
    TOLD(SetAffect, (EnumAffect a, bool b), a, b)
    TOLD(SetAffectFlagContainer, (const AffectFlagContainer& a), a)
    DOES(int32_t, AttachEffect, (EnumEffect a), a)
    TOLD(DetachEffect, (EnumEffect a), a)
    TOLD(AttachSpecialEffect, (int32_t a), a)
    TOLD(CreateSpecialEffect, (int32_t a), a)
    TOLD(LevelUp, ())
    TOLD(SkillUp, ())

    // ---- fishing, motions and emotions
    ANSWERS(bool, IsFishingMode, ())
    ANSWERS(bool, IsHoldingFishingRod, ())
    ANSWERS(bool, CanFishing, ())
    ANSWERS(bool, IsFishing, ())
    ANSWERS(std::optional<int32_t>, GetFishingRot, ())
    TOLD(StartFishing, (float a), a)
    TOLD(StopFishing, ())
    TOLD(SetFishEmoticon, ())
    TOLD(ReactFishing, ())
    TOLD(CatchSuccess, ())
    TOLD(CatchFail, ())
    DOES(bool, PushOnceMotion, (EnumAnimationName a, float b, float c), a, b, c)
    DOES(bool, PushLoopMotion, (EnumAnimationName a, float b, float c), a, b, c)
    ANSWERS(bool, IsActingEmotion, ())
    TOLD(ActEmotion, (EnumAnimationName a), a)
    TOLD(ActDualEmotion, (IGameEntity & a, EnumAnimationName b, EnumAnimationName c), a, b, c)
    TOLD(SetEmoticon, (EnumEmoticon a), a)
#undef ANSWERS
#undef TOLD
#undef DOES
};
}
