// A fake character for tests. FakeWorld.h has the map and the manager.
#pragma once
#include "actors/IActor.h"
#include "entities/CharacterManager.h"
#include "testing/Testing.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// Queries return what the test has set, such as `hero.AnswerIsDead = true`; the default is 0, false or null. Orders do
// nothing but are recorded, such as "Hero.Stop() Hero.SetLevel(30)", see TakeEvents(). In these texts, other entities
// are VIDs.
class FakeEntity : public IGameEntity
{
    static std::string Text(const IGameEntity& entity) { return std::to_string(entity.GetVID()); }
    static std::string Text(glm::vec3 v) { return fmt::format("{},{},{}", v.x, v.y, v.z); }
    static std::string Text(const Transform&) { return "camera"; }
    static std::string Text(const IActor& actor) { return std::to_string(actor.GetVID()); }
    static std::string Text(const AffectFlagContainer&) { return "affects"; }
    template<class T> static std::string Text(T* pointer) { return pointer ? "set" : "none"; }
    static std::string Text(const auto& value) { return fmt::format("{}", value); }
    void RecordOrder(const char* order, const auto&... arguments)
    {
        std::string list;
        const auto append = [&](const std::string& text) { list += (list.empty() ? "" : ",") + text; };
        (append(Text(arguments)), ...);
        RecordEvent(fmt::format("{}.{}({})", Name, order, list));
    }

// Functions of IGameEntity: QUERY(type, name, (parameters)) and ORDER(name, (parameters), arguments to record...). An
// ORDER_WITH_RESULT also returns an answer.
#define QUERY(Type, Operation, Parameters)                                                                             \
    Type Operation Parameters const override { return Answer##Operation; }                                             \
    Type Answer##Operation{};
#define ORDER(Operation, Parameters, ...)                                                                              \
    void Operation Parameters override { RecordOrder(#Operation __VA_OPT__(, ) __VA_ARGS__); }
#define ORDER_WITH_RESULT(Type, Operation, Parameters, ...)                                                            \
    Type Operation Parameters override                                                                                 \
    {                                                                                                                  \
        RecordOrder(#Operation __VA_OPT__(, ) __VA_ARGS__);                                                            \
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
        RecordOrder("PushTCPState", time, position, rotation, func, arg);
    }
    void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                      uint32_t vid) override
    {
        RecordOrder("PushTCPState", time, position, rotation, func, arg, vid);
    }

    // ---- type
    QUERY(uint32_t, GetRace, ())
    QUERY(EnumActorType, GetActorType, ())
    QUERY(bool, IsMain, ())
    QUERY(bool, IsPC, ())
    QUERY(bool, IsNPC, ())
    QUERY(bool, IsEnemy, ())
    QUERY(bool, IsStone, ())
    QUERY(bool, IsBuilding, ())
    QUERY(bool, IsGuildWall, ())
    QUERY(bool, IsWoodenDoor, ())
    QUERY(bool, IsResource, ())
    QUERY(bool, IsShop, ())
    QUERY(bool, IsSoul, ())
    QUERY(bool, IsForceVisible, ())
    ORDER(SetIsMain, (bool a), a)
    ORDER(SetLevel, (int32_t a), a)
    ORDER(SetOwner, (uint32_t a), a)
    ORDER(SetMoveSpeed, (uint32_t a), a)
    ORDER(SetAttackSpeed, (uint32_t a), a)
    ORDER(SetEventHandler, (IActorEvent * a), a)

    // ---- its life
    ORDER(OnUpdate, ())
    ORDER(OnLateUpdate, ())
    ORDER(FadeDestroy, ())
    ORDER_WITH_RESULT(bool, UpdateDeleting, ())

    // ---- states from the server, replayed in server time
    ORDER(EnableChangingTCPState, ())
    ORDER(DisableChangingTCPState, ())

    // ---- position and movement
    QUERY(glm::vec3, GetPixelPosition, ())
    QUERY(glm::vec3, GetBlendingPosition, ())
    QUERY(float, GetRotation, ())
    QUERY(float, GetAdvancingRotation, ())
    QUERY(float, GetDistance, (const IGameEntity&))
    QUERY(float, GetDistanceFromDestPixelPosition, (glm::vec3))
    QUERY(Ref<IGameEntity>, GetFrontInstance, (float))
    QUERY(Ref<IGameEntity>, GetClosestEntity, (float, bool))
    QUERY(Ref<IGameEntity>, GetClosestMine, (float))
    QUERY(glm::vec3, GetRandomPositionInFanRange, (const IGameEntity&))
    QUERY(bool, CanMove, ())
    QUERY(bool, IsMoving, ())
    QUERY(bool, IsWaiting, ())
    QUERY(bool, IsLock, ())
    ORDER(SetPixelPosition, (glm::vec3 a, bool b), a, b)
    ORDER(SyncPixelPosition, (float a, float b), a, b)
    ORDER_WITH_RESULT(bool, TryEscapeBlockedArea, ())
    ORDER(SetRunMode, ())
    ORDER(SetWalkMode, ())
    ORDER(Stop, ())
    ORDER(EndMoving, (float a), a)
    ORDER(MoveToDirection, (float a), a)
    ORDER(MoveToCameraDirection, (float a, const Transform& b), a, b)
    ORDER_WITH_RESULT(bool, MoveToDestPixelPositionDirection, (glm::vec3 a), a)
    ORDER(MoveToDestEntityDirection, (const IGameEntity& a), a)
    ORDER(LookAtDestPixelPosition, (glm::vec3 a), a)
    ORDER(LookAtDestEntity, (const IGameEntity& a), a)
    ORDER(BlendRotation, (float a, float b), a, b)

    // ---- combat
    QUERY(bool, CanAct, ())
    QUERY(bool, CanAttack, ())
    QUERY(bool, CanAttackHorseLevel, ())
    QUERY(bool, CanUseSkill, ())
    QUERY(bool, IsDead, ())
    QUERY(bool, IsSleep, ())
    QUERY(bool, IsInSafe, ())
    QUERY(bool, IsAttacking, ())
    QUERY(bool, IsUsingSkill, ())
    QUERY(bool, IsUsingMovingSkill, ())
    QUERY(bool, IsHandMode, ())
    QUERY(bool, IsBowMode, ())
    QUERY(bool, IsHoldingPickAxe, ())
    QUERY(EnumWeaponSubTypes, GetWeaponType, ())
    QUERY(float, GetBowRange, ())
    QUERY(int32_t, GetComboIndex, ())
    QUERY(bool, IsPausingAfterCombo, ())
    QUERY(float, GetAttackingElapsedTime, ())
    ORDER(SetComboType, (int32_t a), a)
    ORDER(Attack, (float a), a)
    ORDER(AttackToDestEntityDirection, (IGameEntity & a, IFlyEventHandler* b), a, b)
    ORDER_WITH_RESULT(bool, UseSkill, (uint32_t a, uint32_t b, uint32_t c, bool d), a, b, c, d)
    ORDER(AddDamageEffect, (int32_t a, EnumDamageFlag b, bool c, bool d), a, b, c, d)
    ORDER(Stun, ())
    ORDER(Die, ())
    QUERY(bool, IsFlyTargetObject, ())
    ORDER(SetFlyTargetInstance, (IGameEntity & a), a)
    ORDER(ClearFlyTargetInstance, ())
    ORDER(AddFlyTarget, (IActor & a), a)
    ORDER(AddFlyTargetPosition, (glm::vec3 a), a)
    ORDER(LookAtFlyTarget, ())

    // ---- relations to others
    QUERY(uint8_t, GetEmpireId, ())
    QUERY(uint32_t, GetGuildID, ())
    QUERY(int16_t, GetAlignment, ())
    QUERY(uint8_t, GetAlignmentGrade, ())
    QUERY(EnumAlignmentType, GetAlignmentType, ())
    QUERY(EnumPkMode, GetPKMode, ())
    QUERY(EnumDuelMode, GetDuelMode, ())
    QUERY(bool, IsKiller, ())
    QUERY(bool, IsPartyMember, ())
    QUERY(bool, IsGameMaster, ())
    QUERY(bool, IsSameEmpire, (const IGameEntity&))
    QUERY(bool, IsPVPEntity, (const IGameEntity&))
    QUERY(bool, IsAttackable, (const IGameEntity&))
    ORDER(ChangeGuild, (uint32_t a), a)
    ORDER(SetAlignment, (int16_t a), a)
    ORDER(SetPKMode, (EnumPkMode a), a)
    ORDER(SetDuelMode, (EnumDuelMode a), a)
    ORDER(SetStateFlags, (EnumEntityStateFlag a), a)

    // ---- selection and targets
    QUERY(bool, IsClickable, ())
    QUERY(bool, CanPickInstance, ())
    QUERY(bool, CanSee, ())
    QUERY(bool, MainCanSeeHiddenThing, ())
    QUERY(bool, CanChangeTarget, ())
    QUERY(bool, CanViewTargetHP, (const IGameEntity&))
    QUERY(bool, IsTargetableInstance, (const IGameEntity&))
    QUERY(bool, IsClickableDistanceDestEntity, (const IGameEntity&))
    QUERY(bool, IsClickableDistanceDestPixelPosition, (glm::vec3))
    QUERY(bool, IsSelected, ())
    QUERY(bool, IsTargeted, ())
    ORDER(OnSelected, ())
    ORDER(OnUnselected, ())
    ORDER(OnTargeted, ())
    ORDER(OnUntargeted, ())

    // ---- name and look
    QUERY(Colour, GetNameColor, ())
    ORDER(AttachTextTail, ())
    ORDER(DetachTextTail, ())
    ORDER(RefreshTextTail, ())
    ORDER(UpdateTextTailLevel, (int32_t a), a)
    ORDER(ChatMessage, (const std::string& a), a)
    ORDER(SetArmor, (uint32_t a), a)
    ORDER_WITH_RESULT(bool, ChangeArmor, (uint32_t a), a)
    ORDER(ChangeWeapon, (uint32_t a), a)
    ORDER(ChangeHair, (uint32_t a), a)
    ORDER(ChangeAcce, (uint32_t a), a)
    Routine ChangeArmorAsync(uint32_t) override { co_return; }
    Routine ChangeWeaponAsync(uint32_t) override { co_return; }
    Routine ChangeHairAsync(uint32_t) override { co_return; }
    Routine ChangeAcceAsync(uint32_t) override { co_return; }
    QUERY(bool, IsMountingHorse, ())
    QUERY(bool, IsNewMount, ())
    ORDER(AttachHorseSaddle, ())

    // ---- affects and effects
    QUERY(bool, IsAffect, (EnumAffect))
    ORDER(SetAffect, (EnumAffect a, bool b), a, b)
    ORDER(SetAffectFlagContainer, (const AffectFlagContainer& a), a)
    ORDER_WITH_RESULT(int32_t, AttachEffect, (EnumEffect a), a)
    ORDER(DetachEffect, (EnumEffect a), a)
    ORDER(AttachSpecialEffect, (int32_t a), a)
    ORDER(CreateSpecialEffect, (int32_t a), a)
    ORDER(LevelUp, ())
    ORDER(SkillUp, ())

    // ---- fishing, motions and emotions
    QUERY(bool, IsFishingMode, ())
    QUERY(bool, IsHoldingFishingRod, ())
    QUERY(bool, CanFishing, ())
    QUERY(bool, IsFishing, ())
    QUERY(std::optional<int32_t>, GetFishingRot, ())
    ORDER(StartFishing, (float a), a)
    ORDER(StopFishing, ())
    ORDER(SetFishEmoticon, ())
    ORDER(ReactFishing, ())
    ORDER(CatchSuccess, ())
    ORDER(CatchFail, ())
    ORDER_WITH_RESULT(bool, PushOnceMotion, (EnumAnimationName a, float b, float c), a, b, c)
    ORDER_WITH_RESULT(bool, PushLoopMotion, (EnumAnimationName a, float b, float c), a, b, c)
    QUERY(bool, IsActingEmotion, ())
    ORDER(ActEmotion, (EnumAnimationName a), a)
    ORDER(ActDualEmotion, (IGameEntity & a, EnumAnimationName b, EnumAnimationName c), a, b, c)
    ORDER(SetEmoticon, (EnumEmoticon a), a)
#undef QUERY
#undef ORDER
#undef ORDER_WITH_RESULT
};
}
