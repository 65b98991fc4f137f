#pragma once
#include "drawing/Shapes.h"
#include "entities/EntityCreateData.h"
#include "races/Motions.h"
#include "runtime/Routine.h"
#include <glm/vec3.hpp>
#include <optional>

namespace Platform
{
class Transform;
}

namespace GameMain
{
class IActor;
class IActorEvent;
class IFlyEventHandler;
struct Horse;

// An entity that the server has announced and the client shows, such as a character, a monster, a door or a private
// shop. Other modules use this interface. Positions are scene coordinates, also "pixel positions"; rotations are
// degrees, and `other` is always another entity.
class IGameEntity : public Referable
{
public:
    virtual ~IGameEntity() = default;

    // ---- kind
    virtual uint32_t GetVID() const = 0;  // "virtual ID": the server's number of the entity while that exists
    virtual uint32_t GetRace() const = 0; // EnumRace of a player, or the kind in the table of monsters and NPCs
    virtual uint32_t GetLevel() const = 0;
    virtual EnumActorType GetActorType() const = 0; // by its race: a masked player has the monster's, unlike IsPC()
    virtual Ref<IActor> GetActor() const = 0;
    virtual bool IsMain() const = 0; // the local player's character
    virtual bool IsPC() const = 0;
    virtual bool IsNPC() const = 0;
    virtual bool IsEnemy() const = 0;
    virtual bool IsStone() const = 0; // a fallen star, which spawns monsters
    virtual bool IsBuilding() const = 0;
    virtual bool IsGuildWall() const = 0;
    virtual bool IsWoodenDoor() const = 0;
    virtual bool IsResource() const = 0; // an ore vein or the like
    virtual bool IsShop() const = 0;
    virtual bool IsSoul() const = 0;         // the detached spirit of the player
    virtual bool IsForceVisible() const = 0; // shown at any distance
    virtual void SetIsMain(bool isMain) = 0;
    virtual void SetLevel(int32_t level) = 0;
    virtual void SetOwner(uint32_t vid) = 0; // the attacker whose hits may push the entity
    virtual void SetMoveSpeed(uint32_t percent) = 0;
    virtual void SetAttackSpeed(uint32_t percent) = 0;
    virtual void SetEventHandler(IActorEvent* handler) = 0; // receives the actor's events; may be null

    // ---- lifetime
    virtual void OnUpdate() = 0;
    virtual void OnLateUpdate() = 0;
    virtual void FadeDestroy() = 0;
    virtual bool UpdateDeleting() = 0; // replaces OnUpdate() while the entity fades out; false at the end

    // ---- actions from the server, replayed in server time
    // Queue an action, and the position where it happens or a walk ends. `vid` is the partner of an emotion.
    virtual void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg) = 0;
    virtual void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                              uint32_t vid) = 0;
    virtual void EnableChangingTCPState() = 0;
    virtual void DisableChangingTCPState() = 0; // drops actions from now on

    // ---- position and movement
    virtual glm::vec3 GetPixelPosition() const = 0;
    virtual glm::vec3 GetBlendingPosition() const = 0; // where a push is moving the entity to
    virtual float GetRotation() const = 0;
    virtual float GetAdvancingRotation() const = 0; // the rotation of the entity's movement
    virtual float GetDistance(const IGameEntity& other) const = 0;
    virtual float GetDistanceFromDestPixelPosition(glm::vec3 position) const = 0;
    // Return the nearest entity that this one may attack; `isOnlyPC` limits the search to players.
    virtual Ref<IGameEntity> GetFrontInstance(float range) const = 0;
    virtual Ref<IGameEntity> GetClosestEntity(float range, bool isOnlyPC) const = 0;
    virtual Ref<IGameEntity> GetClosestMine(float range) const = 0; // an ore vein or the like
    // Returns the position that is 80 units away along the other's z axis. In spite of the name, it isn't random.
    virtual glm::vec3 GetRandomPositionInFanRange(const IGameEntity& other) const = 0;
    virtual bool CanMove() const = 0;
    virtual bool IsMoving() const = 0;
    virtual bool IsWaiting() const = 0;
    virtual bool IsLock() const = 0;                                       // in an action that can't be interrupted
    virtual void SetPixelPosition(glm::vec3 position, bool forceSetY) = 0; // on the ground unless `forceSetY`
    virtual void SyncPixelPosition(float x, float z) = 0; // pushes the entity to its position on the server
    virtual bool TryEscapeBlockedArea() = 0;              // moves the entity out of a wall; false if that isn't needed
    virtual void SetRunMode() = 0;
    virtual void SetWalkMode() = 0;
    virtual void Stop() = 0;
    virtual void EndMoving(float blendingTime) = 0;
    virtual void MoveToDirection(float rotation) = 0;
    virtual void MoveToCameraDirection(float rotation, const Transform& camera) = 0;
    virtual bool MoveToDestPixelPositionDirection(glm::vec3 position) = 0; // false if the entity can't walk
    virtual void MoveToDestEntityDirection(const IGameEntity& other) = 0;
    virtual void LookAtDestPixelPosition(glm::vec3 position) = 0;
    virtual void LookAtDestEntity(const IGameEntity& other) = 0;
    virtual void BlendRotation(float rotation, float blendTime) = 0; // in the next frame, whatever the time

    // ---- fighting
    virtual bool CanAct() const = 0;
    virtual bool CanAttack() const = 0;
    virtual bool CanAttackHorseLevel() const = 0; // the entity rides, and the mount lets it attack
    virtual bool CanUseSkill() const = 0;
    virtual bool IsDead() const = 0;
    virtual bool IsSleep() const = 0;  // stunned
    virtual bool IsInSafe() const = 0; // in a safe zone
    virtual bool IsAttacking() const = 0;
    virtual bool IsUsingSkill() const = 0;
    virtual bool IsUsingMovingSkill() const = 0;
    virtual bool IsHandMode() const = 0; // without a weapon
    virtual bool IsBowMode() const = 0;
    virtual bool IsHoldingPickAxe() const = 0;
    virtual EnumWeaponSubTypes GetWeaponType() const = 0;
    virtual float GetBowRange() const = 0;
    virtual int32_t GetComboIndex() const = 0; // attacks begun in the current combo; 0 = none
    virtual bool IsPausingAfterCombo() const = 0;
    virtual float GetAttackingElapsedTime() const = 0; // seconds in the current motion, at normal speed
    virtual void SetComboType(int32_t type) = 0;
    virtual void Attack(float rotation) = 0;
    virtual void AttackToDestEntityDirection(IGameEntity& victim, IFlyEventHandler* handler) = 0; // ignores `handler`
    virtual bool UseSkill(uint32_t skill, uint32_t motion, uint32_t loopCount, bool isMovingSkill) = 0;
    // Shows a number. `isSelf`: the local player was hit; `isTarget`: the player's target was.
    virtual void AddDamageEffect(int32_t damage, EnumDamageFlag flag, bool isSelf, bool isTarget) = 0;
    virtual void Stun() = 0; // no health is left: the next hit or the server kills the entity
    virtual void Die() = 0;
    virtual bool IsFlyTargetObject() const = 0; // whether it has a target for projectiles
    virtual void SetFlyTargetInstance(IGameEntity& other) = 0;
    virtual void ClearFlyTargetInstance() = 0;
    virtual void AddFlyTarget(IActor& victim) = 0;
    virtual void AddFlyTargetPosition(glm::vec3 position) = 0;
    virtual void LookAtFlyTarget() = 0;

    // ---- relations
    virtual uint8_t GetEmpireId() const = 0;
    virtual uint32_t GetGuildID() const = 0;
    virtual int16_t GetAlignment() const = 0;      // reputation in points; negative = evil
    virtual uint8_t GetAlignmentGrade() const = 0; // 0 = best, 4 = neutral, 8 = worst
    virtual EnumAlignmentType GetAlignmentType() const = 0;
    virtual EnumPkMode GetPKMode() const = 0;
    virtual EnumDuelMode GetDuelMode() const = 0;
    virtual bool IsKiller() const = 0;
    virtual bool IsPartyMember() const = 0; // of any party, not only the player's
    virtual bool IsGameMaster() const = 0;
    virtual bool IsSameEmpire(const IGameEntity& other) const = 0;
    virtual bool IsPVPEntity(const IGameEntity& other) const = 0; // registered for a fight or war; true in any duel
    virtual bool IsAttackable(const IGameEntity& victim) const = 0;
    virtual void ChangeGuild(uint32_t guildId) = 0;
    virtual void SetAlignment(int16_t alignment) = 0;
    virtual void SetPKMode(EnumPkMode mode) = 0;
    virtual void SetDuelMode(EnumDuelMode mode) = 0;
    virtual void SetStateFlags(EnumEntityStateFlag flags) = 0; // killer and party

    // ---- picking and targeting
    virtual bool IsClickable() const = 0;           // the player can touch the entity
    virtual bool CanPickInstance() const = 0;       // alive, and not invisible
    virtual bool CanSee() const = 0;                // the local player sees the entity
    virtual bool MainCanSeeHiddenThing() const = 0; // the local player is a game master
    virtual bool CanChangeTarget() const = 0;       // not while the entity is shooting
    virtual bool CanViewTargetHP(const IGameEntity& other) const = 0;
    virtual bool IsTargetableInstance(const IGameEntity& other) const = 0;
    virtual bool IsClickableDistanceDestEntity(const IGameEntity& other) const = 0;
    virtual bool IsClickableDistanceDestPixelPosition(glm::vec3 position) const = 0;
    static bool IntersectBoundingBox() { return false; } // picking uses other shapes
    virtual bool IsSelected() const = 0;
    virtual bool IsTargeted() const = 0;
    virtual void OnSelected() = 0;
    virtual void OnUnselected() = 0;
    virtual void OnTargeted() = 0;
    virtual void OnUntargeted() = 0;

    // ---- name and look
    virtual const std::string& GetName() const = 0;
    virtual const std::string& GetVisibleName() const = 0;
    virtual Colour GetNameColor() const = 0;
    virtual void AttachTextTail() = 0; // the name label
    virtual void DetachTextTail() = 0;
    virtual void RefreshTextTail() = 0;
    virtual void UpdateTextTailLevel(int32_t level) = 0;
    virtual void ChatMessage(const std::string& message) = 0;
    virtual void SetArmor(uint32_t item) = 0;
    virtual bool ChangeArmor(uint32_t item) = 0;
    virtual void ChangeWeapon(uint32_t item) = 0;
    virtual void ChangeHair(uint32_t item) = 0;
    virtual void ChangeAcce(uint32_t item) = 0;
    virtual Routine ChangeArmorAsync(uint32_t item) = 0;
    virtual Routine ChangeWeaponAsync(uint32_t item) = 0;
    virtual Routine ChangeHairAsync(uint32_t item) = 0;
    virtual Routine ChangeAcceAsync(uint32_t item) = 0;
    virtual const Horse& GetHorse() const = 0;
    virtual bool IsMountingHorse() const = 0;
    virtual bool IsNewMount() const = 0;
    virtual void AttachHorseSaddle() = 0; // attaches the rider to the saddle

    // ---- affects and effects
    virtual bool IsAffect(EnumAffect affect) const = 0;
    // Begins or ends what an affect does; IsAffect() doesn't change. `isVisible` = the affect is set, even if it hides
    // the entity.
    virtual void SetAffect(EnumAffect affect, bool isVisible) = 0;
    virtual void SetAffectFlagContainer(const AffectFlagContainer& affects) = 0;
    virtual int32_t AttachEffect(EnumEffect effect) = 0; // returns the effect, or 0 if it isn't shown
    virtual void DetachEffect(EnumEffect effect) = 0;
    virtual void AttachSpecialEffect(int32_t effect) = 0; // follows the entity
    virtual void CreateSpecialEffect(int32_t effect) = 0; // stays in place
    virtual void LevelUp() = 0;
    virtual void SkillUp() = 0; // the effect for a part of a level, not for a skill

    // ---- fishing, motions and emotions
    virtual bool IsFishingMode() const = 0;
    virtual bool IsHoldingFishingRod() const = 0;
    virtual bool CanFishing() const = 0;
    virtual bool IsFishing() const = 0; // the line is in the water; false while it is cast or pulled in
    // Turns the entity a little at random. Then returns the direction to water, which is the opposite of a rotation:
    // see Rotation.h. None without water.
    virtual std::optional<int32_t> GetFishingRot() const = 0;
    virtual void StartFishing(float rotation) = 0;
    virtual void StopFishing() = 0;
    virtual void SetFishEmoticon() = 0;
    virtual void ReactFishing() = 0; // a fish bites
    virtual void CatchSuccess() = 0;
    virtual void CatchFail() = 0;
    virtual bool PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio) = 0;
    virtual bool PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio) = 0;
    virtual bool IsActingEmotion() const = 0; // only true for kisses
    virtual void ActEmotion(EnumAnimationName motion) = 0;
    // The entity walks to its partner first.
    virtual void ActDualEmotion(IGameEntity& partner, EnumAnimationName partnersMotion,
                                EnumAnimationName ownMotion) = 0;
    virtual void SetEmoticon(EnumEmoticon emoticon) = 0;
};
}
