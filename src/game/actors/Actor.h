#pragma once
#include "actors/ActorGraphic.h"
#include "actors/AttachingEffect.h"
#include "actors/HitLists.h"
#include "actors/IActor.h"
#include "actors/IActorEvent.h"
#include "actors/MotionQueue.h"
#include "actors/PhysicsObject.h"
#include "actors/PointInstance.h"
#include "data/ItemData.h"
#include "data/MobTables.h"
#include "effects/FlyTarget.h"
#include <deque>
#include <functional>

namespace Platform
{
class Outline;
class SoundSource;
struct Sound;
}

namespace GameMain
{
class BlobShadow;
struct SectorGrids;
class WeaponTraceComponent;
using MetaData::ItemData;

// A character as the scene shows it: models, motions, hits and collisions. The entity to which it belongs decides what
// it does, and calls the steps of each frame; an actor without an entity needs an ActorStepper. Each section below has
// a source file of its own.
//
// Terms of the game: a "pixel position" is a position on the map, in metres (x and z; y is the height). A "fly target"
// is what the actor's projectiles and skills are aimed at. "PC" is a player's character, "acce" an accessory such as
// wings.
class Actor final : public ActorGraphic, public IActor, public IFlyTargetableObject
{
public:
    static constexpr uint32_t HorseRace = 20106; // all horses share its motions
    static constexpr uint32_t MovingSkill = 137; // moves its user
    static constexpr uint32_t WeddingShape = 201, StoneDoorRace = 13001;
    static constexpr float MotionBlendTime = 0.1f; // seconds in which a motion replaces another one
    static constexpr float MoveBlendTime = 0.15f;  // the same where a movement begins or ends
    static constexpr size_t MaxColliders = 25;     // results of one search for victims

    // Numbers of layers, valid after InitializeLayers().
    static inline int32_t Layer_Entity = 0, Layer_Entity_Shop = 0, Layer_Entity_Main = 0, Layer_Entity_Body = 0,
                          Layer_Entity_Defending = 0, Layer_Object_Collider = 0, Layer_Entity_BlobShadow = 0;
    // Kept for others: no such layers exist. As a mask, -1 means all layers.
    static constexpr int32_t Layer_Entity_Main_Body = -1, Layer_Entity_Main_Defending = -1;
    static void InitializeLayers();
    static float GetEntityCullRange(float range); // metres; halved in the tower, which is crowded

    void Initialize() override;
    Signal<void(Ref<Actor>)> EventInitialized; // an actor below a hidden object is initialized when that is first shown
    void Destroyed() override;
    void Destroy(); // removes its fishing float and line, and frees the projectiles that follow it

    // ---- state: ActorState.cpp
    void SetType(EnumActorType type);
    EnumActorType GetType() const { return _type; }
    void SetVID(uint32_t vid);
    void SetEntity(Ref<IGameEntity> entity) { _entity = entity; }
    void SetEventHandler(IActorEvent* handler) { _actorEvent = handler; }
    IActorEvent* GetEventHandler() const { return _actorEvent; }
    void SetOwner(uint32_t vid); // the player who fights this monster, and may push it for a while
    uint32_t GetOwnerVID() const { return _ownerVID; }
    double GetOwnerTime() const; // seconds since SetOwner()
    bool IsBuilding() const { return _type == TYPE_BUILDING; }
    bool IsWarp() const { return _type == TYPE_WARP; }
    bool IsGoto() const { return _type == TYPE_GOTO; }
    bool IsObject() const { return _type == TYPE_OBJECT; }
    bool IsBoss() const;
    void SetMainInstance();      // makes it the local player's actor, whose sounds are never dropped
    void SetIsMain(bool isMain); // the same without the sounds, but with an outline
    bool IsMain() const { return _isMain; }
    void SetIsSoul(bool isSoul) { _isSoul = isSoul; } // a dead player who walks on as a ghost
    void SetColor(Colour colour) { _tint = colour; }  // for models that are added later
    bool IsShop() const { return _type == TYPE_SHOP; }
    // Transformed into a monster.
    bool IsPoly() const { return _type == TYPE_POLY || (_type == TYPE_PC && _race >= MAIN_RACE_MAX_NUM); }
    bool IsHandMode() const { return _motionMode == MODE_GENERAL || _motionMode == MODE_HORSE; } // without a weapon
    bool IsTwoHandMode() const { return _motionMode == MODE_TWOHAND_SWORD; }
    bool IsWearingDress() const { return _shape == WeddingShape; }

    void Revive();
    void AppearDead();                 // for an actor that was already dead when it appeared
    void Stun() { _isStunned = true; } // it has no health left, and dies with the next hit or when the server says so
    bool IsStun() const { return _isStunned; }
    void SetSleep(bool isSleep); // by AFFECT_STUN: it can't act
    bool IsSleep() const { return _isAsleep; }
    void SetResistFallen(bool resists) { _isResistFallen = resists; } // hits and pushes don't make it fall
    bool IsResistFallen() const { return _isResistFallen; }
    bool IsFaint() const { return _isFainted; }
    bool IsParalysis() const { return _isParalysed; }
    bool IsWalking() const { return _isWalking; }
    bool IsHiding() const { return _isHiding; } // during a part of its motion
    void ShowEvent() { _isHiding = false; }
    void HideEvent() { _isHiding = true; }
    bool CanMove() const;
    // True while the server decides where it is.
    bool IsSyncing() const { return _isDead || _isStunned || _physicsObject.IsBlending(); }
    bool IsUsingMovingSkill() const { return _motion.Skill == MovingSkill; }
    void SetAttackSpeed(float speed) { _attackSpeed = speed; }
    float GetAttackSpeed() const { return _attackSpeed; }
    void SetMoveSpeed(float speed);
    void SetReachScale(float scale) { _reachScale = scale; } // lengthens its weapon
    float GetReachScale() const { return std::max(_reachScale, 1.0f); }
    void SetHighlight(bool isShown); // shows an outline, if the server's settings allow it

    // ---- events: raise those of IActorEvent
    void OnWaiting() { RaiseStateEvent(&IActorEvent::OnWaiting); }
    void OnMoving(glm::vec3 path); // to the destination
    void OnMove() { RaiseStateEvent(&IActorEvent::OnMove); }
    void OnStop() { RaiseStateEvent(&IActorEvent::OnStop); }
    void OnWarp() { RaiseStateEvent(&IActorEvent::OnWarp); }
    void OnUseSkill(uint32_t motion, uint32_t loopCount);
    void OnAttack(EnumAnimationName motion);
    void OnHit(uint32_t skill, IActor& victim, bool isSendPacket);
    void OnChangeShape();

    // ---- race and shape: ActorShape.cpp
    bool SetRace(uint32_t race); // also removes its models; false if the race can't be loaded
    Routine SetRaceAsync(uint32_t race);
    void SetShape(uint32_t shapeId, float specularPower); // the body with its clothes
    Routine SetShapeAsync(uint32_t shapeId, float specularPower);
    uint32_t GetRace() const { return _race; }
    const Asset<RaceData>& GetRaceData() const { return _raceData; }

    // ---- parts: ActorParts.cpp. If a part changes while its model is being loaded, that model is dropped.
    // Replaces the model of a part; an empty path removes it. Returns null if the part stays empty.
    Ref<Object> RegisterModel(EnumPart part, const std::string& path);
    Routine RegisterModelAsync(EnumPart part, std::string path, std::function<void(Ref<Object>)> onSuccess);
    void AttachModel(EnumPart parentPart, std::string_view bone, EnumPart part); // to a bone of the parent part
    void RestoreModel(EnumPart part); // detaches it from its bone and moves it to the origin
    void AttachWeapon(uint32_t itemId, EnumPart parentPart, EnumPart part); // 0 takes it off
    Routine AttachWeaponAsync(uint32_t itemId, EnumPart parentPart, EnumPart part);
    void SetModelSkeleton(EnumPart sourcePart, EnumPart destinationPart);
    void SetHair(uint32_t hairId);
    Routine SetHairAsync(uint32_t hairId);
    void AttachAcce(const ItemData* item, float specular); // null takes it off
    Routine AttachAcceAsync(const ItemData* item, float specular);
    void RefreshActor(); // creates the collision spheres and effects of the race, if it has none yet
    void SetPart(EnumPart part, uint32_t item) { _parts.at(size_t(part)) = item; } // only remembers it
    const ItemData* GetPartItemData(EnumPart part) const;
    bool IsLeftHandWeapon(EnumWeaponSubTypes type) const;
    static bool IsRightHandWeapon(EnumWeaponSubTypes type) { return type != WEAPON_BOW; }
    static bool IsWeaponTrace(EnumWeaponSubTypes type)
    {
        return type != WEAPON_BOW && type != WEAPON_BELL && type != WEAPON_FAN;
    }

    // ---- look: ActorLook.cpp. Most of it does nothing for a soul.
    void SetSpawning(bool isSpawning);
    void SetHiding(bool isHiding); // its models, effects and shadow; IsHiding() doesn't follow
    void SetDissolving(bool isDissolving);
    // Replaces the texture `source` of a part by `destination`, see ActorModel.
    void SetMaterialData(EnumPart part, const std::string& source, const std::string& destination, float specular,
                         bool isWeapon = false);
    // The same, but also for souls.
    Routine SetMaterialDataAsync(EnumPart part, std::string source, std::string destination, float specular,
                                 bool isWeapon = false);
    void UpdateBlobShadow();
    void SetBounds(ActorBounds bounds) { _bounds = bounds; }
    // Traces show the path of a weapon through the air.
    void CreateWeaponTrace(Ref<Object> weapon);
    void DestroyWeaponTrace();
    void HideWeaponTrace();
    void ShowWeaponTrace();

    // ---- attachments: ActorAttachments.cpp
    void Attach(Ref<Object> transform); // makes its models follow the object; null brings them back
    void Detach() { Attach({}); }
    bool IsAttached() const { return bool(_attachedTransform); }
    void AttachActor(const std::string& bone, Actor& target, EnumPart targetPart); // attaches a rider to the saddle
    void DetachActor() { Detach(); }
    void UpdateAttach(); // moves the models to that object
    // `effect` is the number of a common effect or the address of a file.
    int32_t AttachEffect(EnumPart part, const std::string& bone, const std::string& effect, glm::vec3 position);
    Routine AttachEffectAsync(EnumPart part, std::string bone, std::string effect, glm::vec3 position,
                              std::function<void(int32_t)> onEnd);
    Ref<IParticleEffect> AttachSmokeEffect(uint8_t index);
    void UpdateAttachingInstances(); // moves the effects with their bones, and removes those that have ended
    void DetachEffect(int32_t index);
    void DetachEffect(Ref<IParticleEffect> effect);
    void ClearAttachingEffect();
    void HideAllAttachingEffect();
    void ShowAllAttachingEffect();
    std::span<const AttachingEffect> GetAttachingEffects() const { return _attachingEffects; }

    // ---- motions: ActorMotions.cpp, ActorMotionStates.cpp
    // "Intercept" replaces the current and all queued motions, "Push" adds one to the queue. A skill of 0 means none.
    bool InterceptMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, uint32_t skill,
                         float speedRatio);
    bool PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio = 1);
    // Empties the queue. The current motion goes on, but no longer as a skill, and no wait follows it.
    void ClearMotion();
    void Stop(float blendingTime); // waits from now on
    void Move();                   // runs or walks from now on
    void SetRunMode();
    void SetWalkMode();
    void SetMotionLoopCount(int32_t loopCount) { _motion.LoopCount = loopCount; }
    double GetLastMotionTime(float blendTime) const; // game time when a queued motion would start
    static Asset<RaceData> GetStaticHorseData();
    const CurrentMotionNode& GetMotion() const { return _motion; }
    const ActorMotionQueue& GetMotionQueue() const { return _motionQueue; }
    EnumAnimationMode GetMotionMode() const { return _motionMode; }
    const RaceMotionData* GetMotionData() const { return _raceMotionData.get(); }
    float GetMotionDuration() const { return _raceMotionData ? _raceMotionData->MotionDuration : 0; }
    int32_t GetLoopCount() const; // as in the file of the motion; SetMotionLoopCount() doesn't change it
    EnumAnimationType GetMotionType() const { return _raceMotionData ? _raceMotionData->Type : TYPE_NONE; }
    bool IsWaiting() const { return GetMotionType() == TYPE_WAIT; }
    bool IsMoving() const { return GetMotionType() == TYPE_MOVE; }
    bool IsAttackMotion() const { return GetMotionType() == TYPE_ATTACK; }
    bool IsComboAttackMotion() const { return GetMotionType() == TYPE_COMBO; }
    bool IsDamageMotion() const { return GetMotionType() == TYPE_DAMAGE; }
    bool IsKnockDown() const { return GetMotionType() == TYPE_KNOCKDOWN; }
    bool IsStandUpMotion() const { return GetMotionType() == TYPE_STANDUP; }
    bool IsDieMotion() const { return IsKnockDown() || GetMotionType() == TYPE_DIE; }
    bool IsAttacked() const { return _physicsObject.IsBlending() || IsDamageMotion() || IsDieMotion(); }
    bool IsFishing() const;    // the line is in the water; false while it is cast or pulled in
    bool IsActEmotion() const; // only true for kisses
    bool IsUsingSkill() const;
    bool IsNeedFlyTargetMotion() const; // its target must not change meanwhile
    bool HasMotionFlyEvent() const;     // shoots a projectile; also true without a motion
    bool CanCancelSkill() const { return _raceMotionData && _raceMotionData->IsCancelEnableSkill; }
    bool CanAttackMotion() const;    // the current motion is an attack
    bool CanNextComboAttack() const; // the current motion is an attack of a combo, but not the last one

    // ---- attacks: ActorCombat.cpp. Directions are degrees.
    bool InputComboAttackCommand(float direction); // the player wants to attack; returns whether an attack has begun
    bool IsPausingAfterCombo() const;              // still in the short pause after a combo
    void ComboProcess();                           // in each frame; starts queued attacks
    void ComboAttack(EnumAnimationName motion, float rotation, float blendTime);
    void ClearCombo();
    int32_t GetComboIndex() const { return _comboIndex; }    // attacks of the combo that have begun; 0 = no combo
    int32_t GetCurrentComboType() const;                     // 0 where there is only one series of attacks
    void SetComboType(int32_t level) { _comboType = level; } // each level has its own series of attacks
    bool IsComboAttacking() const { return _comboIndex != 0; }
    void InputNormalAttackCommand(float direction);
    bool CanInputNormalAttackCommand() const;
    bool NormalAttack(float direction, float blendTime); // false if the race has none
    bool IsBowMode() const { return _motionMode == MODE_BOW || _motionMode == MODE_HORSE_BOW; }
    bool IsAttacking() const;
    bool CanCheckAttacking() const { return IsAttacking(); }
    bool IsNormalAttacking() const;
    bool IsSplashAttacking() const { return _raceMotionData && _raceMotionData->HasSplashEvent; }
    bool IsLock() const; // in a motion that the player can't interrupt
    bool CanAct() const { return !_isDead && !_isStunned && !_isParalysed && !_isFainted && !_isAsleep; }
    bool CanAttack() const { return CanAct() && (!IsUsingSkill() || CanCancelSkill()); }
    bool CanUseSkill() const { return CanAttack(); }
    bool CanFishing() const;
    void SetAtkPixelPosition(glm::vec3 position) { _attackPosition = position; }
    // The actor's position at the start of the attack.
    const glm::vec3& GetAttackPixelPositionRef() const { return _attackPosition; }

    // ---- hits: ActorHits.cpp
    bool AttackingProcess();                            // in each frame of an attack; returns whether somebody was hit
    void PlayHitSound(std::string_view material) const; // of the victim: "flesh", "wood", "stone", "metal"
    bool IsInSplashTime() const;                        // its splash area hits now
    bool IsValidAttacking() const;                      // its weapon hits now
    bool IsInvisible() const;                           // can't be hit: dead, or protected for a moment after a hit
    bool IsInSafe() const;                              // in a zone without fights between players
    void InsertDelay(float seconds) { _hitStop = seconds; } // a hit stop; only delays _localTime
    void SetBattleAttachEffect(const std::string& name) { _battleAttachEffectName = name; } // attached to its victims
    const HitDataList& GetHitDataList() const { return _hitData; }
    const SplashArea& GetSplashArea() const { return _splashArea; }
    // Where the current attack has hit, and the positions of the weapon so far. Both are only shown to developers.
    std::span<const glm::vec3> GetHitPositionList() const { return _hitPositionList; }
    std::span<const DynamicSphereInstance> GetHitBoxList() const { return _hitBoxList; }

    // ---- pushes: ActorPush.cpp. "Blending" is sliding.
    void ResetBlendingPosition() { _physicsObject.Initialize(); } // ends a push
    glm::vec3 GetBlendingPosition() const; // where a push will end; otherwise the current position
    bool CanPushDestActor(const Actor& target) const;
    void PushCircle(Actor& target) const; // only sets the direction in which the next push moves the target
    void SetFallingDirection(glm::vec3 direction) { _physicsObject.SetDirection({direction.x, 0, direction.z}); }

    // ---- collisions: ActorCollisions.cpp
    std::span<const ColliderActor> GetActorCollisions() const; // actors that touch it
    bool TestActorCollision(const ColliderActor& contact) const;
    bool TestActorCollision() const;
    int32_t GetActorCollisionCount() const;
    static bool SkipActorCollision(const Actor& other); // true if actors can walk through `other`
    // While it is moved by the server, it walks through others.
    bool CanSkipCollision() const { return _skipCollision; }
    void EnableSkipCollision() { _skipCollision = true; }
    void DisableSkipCollision() { _skipCollision = false; }
    void AdjustCollisionMovement(Actor& other); // slides along the other actor
    void BlockMovement();                       // for this frame
    // Whether the target is within reach, measured from its body.
    bool IsClickableDistanceDestEntity(const Actor& target, float distance) const;
    Ref<Object> CreateItemPickerCollider(); // not used yet: ActorItemPicker has its own
    void UpdateAdvancingPoint();            // moves the body's spheres ahead to where it will be

    // ---- motion events: ActorMotionEvents.cpp
    void MotionEventProcess(const MotionEventData& event);
    // `type` and `name` are those of the motion.
    void ProcessMotionEventSound(const MotionEventData& event, EnumAnimationType type, EnumAnimationName name);

    // ---- position: ActorMovement.cpp
    void SetPixelPosition(glm::vec3 position);
    void SetDestPixelPosition(glm::vec3 position) { _destination = position; }
    void SetDestPixelPositionY(float height) { _destination.y = height; }
    glm::vec3 GetDestinationPixelPosition() const { return _destination; }
    void SetSrcPixelPosition(glm::vec3 position) { _startPosition = position; }
    glm::vec3 GetSourcePixelPosition() const { return _startPosition; }
    glm::vec3 GetPosition() const { return _shownPosition; } // as the scene shows it
    // Returns whether the straight path is free of walls.
    static bool GetNextPosition(const SectorGrids& sector, glm::vec3 source, glm::vec3 destination);
    void MoveTo(); // for developers: sends its entity to the position below
    static inline glm::vec2 DebugMove{-619.16f, 636.71f};
    static inline float DebugMoveRotation = 90;
    void AddMovement(glm::vec3 movement) { _movement += movement; }
    // The movement of this frame, which isn't a position in spite of the names. A rider has that of the horse.
    void SetMovementPosition(glm::vec3 movement) { _movement = movement; }
    glm::vec3 GetMovementPosition() const;
    // Length of this frame's movement if there are no obstacles.
    float GetStepLength() const { return glm::length((_horse ? *_horse : *this).GetMotionMovementPosition()); }
    bool IsMovement() const;                             // it moves in this frame
    void BlendRotation(float rotation, float blendTime); // in the next frame, whatever the time
    void SmoothTurns();                                  // for half a second, turns are shown gradually
    float GetAdvancingRotation() const { return _advancingRotation; }
    void LookAt(const IActor& other);
    void LookAt(float x, float z);
    void MountHorse(Ref<Actor> horse); // null = dismount
    Ref<Actor> GetHorse() const { return _horse; }
    static int32_t CalculateDuration(int32_t speed, int32_t duration); // the duration at that speed, in percent

    // ---- steps of a frame, as an entity calls them
    void UpdateTime();
    void PhysicsProcess();
    void RotationProcess();
    void AccumulationMovement(); // adds the movement caused by its motion
    void MotionProcess();
    void EntityTransform(); // applies the movement and shows the result
    void OnLateUpdate();    // after all poses are ready

    // ---- targets of its projectiles and skills: ActorState.cpp
    void ClearFlyTarget();
    bool IsSameFlyTarget(const Actor& victim) const;
    float GetFlyTargetDistance();
    void LookAtFlyTarget();
    bool CanChangeTarget() const { return !IsNeedFlyTargetMotion(); }
    void ClearFlyEventHandler() { _flyEventHandler = {}; }

    // ---- fishing: ActorFishing.cpp
    void SetFishingPosition(glm::vec3 position) { _fishingPosition = position; }
    glm::vec3 GetFishingPosition() const { return _fishingPosition; }
    void StartFishEffect(); // shows float and line
    void ReachFishing();    // a fish bites: pulls the float down
    void EndFishEffect();

    // ---- IActor
    uint32_t GetVID() const override { return _vid; }
    Ref<IGameEntity> GetEntity() const override { return _entity; }
    bool IsEnabled() const override { return IsActive(); }
    bool IsPC() const override { return _type == TYPE_PC; }
    bool IsNPC() const override { return _type == TYPE_NPC; }
    bool IsFadedOut() const override;
    bool IsEnemy() const override { return _type == TYPE_ENEMY; }
    bool IsStone() const override { return _type == TYPE_STONE; }
    bool IsDoor() const override { return _type == TYPE_DOOR; }
    bool IsStoneDoor() const override { return IsDoor() && _race == StoneDoorRace; }
    bool IsWall() const override;
    bool IsDead() const override { return _isDead; }
    bool IsClickable() const override { return true; }
    void SetMobData(const MobData* row) override { _mobData = row; }
    void SetPreview(bool isPreview) override { _isPreview = isPreview; }
    Transform& GetTransform() override { return *Host(); }
    Transform& GetLocalTransform() override { return *_localTransform; }
    glm::vec3 GetInternalPosition() const override { return _pixelPosition; }
    glm::vec3 GetLastPixelPosition() const override { return GetBlendingPosition() * glm::vec3(1, 0, 1); }
    float GetRotation() const override { return _currentRotation; }
    float GetTargetRotation() const override { return _targetRotation; }
    bool IsMountingHorse() const override { return bool(_horse); }
    bool IsPushing() const override { return _physicsObject.IsBlending(); }
    void SetCurrentPixelPosition(glm::vec3 position) override { SetPixelPosition(position); }
    void SetBlendingPosition(glm::vec3 position, float blendingTime) override;
    void SetRotation(float rotation) override;
    void SetAdvancingRotation(float rotation) override;
    void UpdateHeightPosition() override;
    void Push(float x, float z) override;
    bool AvoidObject() override;
    bool TestPhysicsBlendingCollision(IActor& other) override;
    const PointInstance& GetBodyPointInstance() const override { return *_bodySpheres; }
    const PointInstance& GetDefendingPointInstance() const override { return *_defendingSpheres; }
    void UpdateShopCollisions() override;
    EnumAnimationName GetMotionName() const override { return _motion.MotionKey.Name(); }
    float GetAttackingElapsedTime() const override;
    void SetMotionMode(EnumAnimationMode mode) override { _motionMode = IsPoly() ? MODE_GENERAL : mode; }
    void SetLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio = 1) override;
    bool InterceptOnceMotion(EnumAnimationName motion, float blendTime, uint32_t skill = 0,
                             float speedRatio = 1) override;
    bool InterceptLoopMotion(EnumAnimationName motion, float blendTime) override;
    bool PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio = 1) override;
    void DieEnd() override;
    bool IsFlyTargetObject() const override { return _flyTarget.IsObject(); }
    void SetFlyTarget(const FlyTarget& target) override { _flyTarget = target; }
    void AddFlyTarget(const FlyTarget& target) override;
    void SetFlyEventHandler(IFlyEventHandler* handler) override;
    uint32_t GetPart(EnumPart part) const override { return size_t(part) < _parts.size() ? _parts[size_t(part)] : 0; }
    std::span<const Ref<ActorModel>> GetModels() const override { return _models; }
    ActorBounds GetBounds() const override { return _bounds; }
    void SetLayerToModels(int32_t layer) override;
    void HideBlobShadow(bool hide) override;
    void OnQualityChanged(int32_t level) override;
    void SetBattleHitEffect(const std::string& name) override { _battleHitEffectName = name; }
    int32_t AttachEffect(const std::string& effect) override;
    int32_t AttachEffect(EnumPart part, const std::string& bone, const std::string& effect,
                         Ref<IParticleEffect>& instance, glm::vec3 position, glm::vec3 rotation, bool isSmoke) override;

    // ---- IFlyTargetableObject
    glm::vec3 OnGetFlyTargetPosition() const override { return _shownPosition + _bounds.Center; }

private:
    void RaiseStateEvent(void (IActorEvent::*event)(const IActorEvent::State&));
    void ForEachModel(auto visit);
    void AddSoundSource();
    void PlaySound(const Asset<Sound>& sound, float volume, float pitch = 1, bool isMovement = false) const;

    // parts
    Ref<Object> CreateModel(const std::string& address, Ref<Object> parent);
    void InstallModel(ActorModel& holder, Ref<Object> model);
    std::vector<EnumPart> PrepareWeaponChange(uint32_t itemId, EnumPart part);
    std::string FindWeaponBone(const ItemData& item, EnumPart part) const;
    void AttachWeaponModel(const ItemData& item, EnumPart parentPart, EnumPart part, Ref<Object> weapon);
    void AttachAccessoryModel(float specular);

    // motions
    MotionKey SetMotion(MotionKey key, float blendTime, bool isLoop, float speedRatio, uint32_t skill);
    bool CanStartMotion(EnumAnimationName motion) const;
    void ReportMotionChange(EnumAnimationName motion, uint32_t skill);
    void SetHorseMotion(const MotionKey& riderKey, float blendTime, int32_t loopCount, float speedRatio);
    MotionKey GetRandomMotionKey(const MotionKey& key) const; // one of its variants
    bool BindMotionData(const MotionKey& key, bool isHorse);
    void RefreshEvents();
    bool PushMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, float speedRatio);
    void SetCurrentMotion(EnumMotionPushType type, const MotionKey& key, double start, float blendTime,
                          float speedRatio, uint32_t skill);
    bool RepeatSection();
    void CurrentMotionStep();
    void ReservingMotionStep();
    bool HasEvent(std::initializer_list<EnumMotionEventType> types) const;

    // motion events
    void ShowMotionEffect(const MotionEventDataEffect& event);
    void ShakeScreen(const MotionEventDataScreenWaving& event) const;
    void Shoot(const MotionEventDataFly& event);
    void Warp();
    void ShowEffectAtTarget(const MotionEventDataEffectToTarget& event);

    // attacks
    bool CanBeginComboStep() const;
    void QueueComboStep();
    void RunNextComboStep();
    void ClearHitData();
    void OpenSplashArea(const MotionEventDataAttack& event);
    Ref<Actor> SplashAttackProcess();
    Ref<Actor> NormalAttackProcess();
    void PlayHitSoundFor(const Actor& victim) const;
    void ReserveHitBoxes(const MotionAttackData& attack);
    glm::vec3 FollowGround(glm::vec3 point) const;
    Ref<Actor> HitWithCapsule(const MotionAttackData& attack, const HitData& window, const HitDataCapsule& capsule);
    bool TryRegisterHit(const Ref<Actor>& victim, const MotionAttackData& attack, const HitData& window);
    Ref<Actor> FindVictim(const Collider& collider) const;

    // reactions to a hit
    void ProcessDataAttackSuccess(const AttackData& attack, Actor& victim, glm::vec3 hitPosition, uint32_t skill,
                                  bool isSendPacket);
    void ShowHitEffects(Actor& victim) const;
    void ReactToHit(const AttackData& attack, Actor& victim) const;
    bool IsFacing(const Actor& other) const;
    static void HitStone(Actor& victim);
    void HitGood(Actor& victim) const;
    void HitGreat(Actor& victim) const;
    void FlashHighlight();
    Ref<Outline> FindOrCreateOutline();

    // collisions
    void InitializeCollisionData();
    void CreateCollisionSpheres();
    void FindBone(CollisionPointInstance& group);
    void UpdateCollisionPoint();
    const PointInstance& ActiveSpheres() const;
    bool TestObjectCollision() const;
    bool SlidePastObjects();
    bool SlidePastObject(const Collider& obstacle, DynamicSphereInstance& sphere);
    void SlidePast(glm::vec3 obstacleCentre, DynamicSphereInstance& sphere);

    // movement
    glm::vec3 GetMotionMovementPosition() const;
    void AccumulationMovement(float rotation);
    void SetRotationInternal(float rotation);
    void ShowRotation();
    void TiltDeadBody();

    // fishing
    void UpdateFishing();
    Routine ShowFishingFloat();
    void PlayFloat(std::string_view swing);

    // effects
    void AddEffect(AttachingEffect effect);
    bool IsSignWithoutBody(const AttachingEffect& effect, glm::vec3 effectPosition) const;
    void UpdateEffectTransform(AttachingEffect& effect) const;
    void RemoveEffect(size_t index);

    // ---- kind and owner
    EnumActorType _type = TYPE_PC;
    uint32_t _vid = 0, _ownerVID = 0;
    double _ownerTime = 0; // time of SetOwner()
    Ref<IGameEntity> _entity;
    IActorEvent* _actorEvent = nullptr; // null for all but the local player's actor
    const MobData* _mobData = nullptr;
    bool _isPreview = false, _isSoul = false, _isMain = false, _isInitialized = false;

    // ---- models
    uint32_t _shape = 0, _hair = 0;
    std::array<uint32_t, PART_MAX_NUM> _parts{};      // item IDs
    uint32_t _weaponRequest = 0;                      // number of the newest change of the weapon
    std::map<std::string, AssetHandle> _assetHandles; // by address; released with the actor
    Ref<Actor> _horse;
    Colour _tint;
    Ref<BlobShadow> _blobShadow;
    Ref<Outline> _outline;
    std::vector<Ref<WeaponTraceComponent>> _weaponTraces;
    Ref<SoundSource> _soundSource; // null for all but the local player's actor

    // ---- state
    bool _isHiding = false, _isResistFallen = false, _isAsleep = false, _isStunned = false, _isDead = false,
         _isWalking = false;
    bool _isFainted = false, _isParalysed = false; // nothing sets them yet

    // ---- motion
    EnumAnimationMode _motionMode = MODE_GENERAL;
    CurrentMotionNode _motion;
    ActorMotionQueue _motionQueue;
    std::shared_ptr<const RaceMotionData> _raceMotionData; // of the current motion; null without one
    float _moveSpeed = 1, _attackSpeed = 1;                // 1 = normal
    double _localTime = 0;                                 // seconds without hit stops; nothing reads it yet
    float _hitStop = 0;                                    // remaining seconds

    // ---- attacks
    int32_t _comboIndex = 0, _comboType = 0; // see GetComboIndex() and SetComboType()
    double _comboEndTime = 0;
    bool _isNextStepQueued = false;  // the next attack of the combo follows as soon as possible
    bool _isNextComboQueued = false; // a new combo follows the current one; only with a bow
    float _attackDirection = 0;
    float _reachScale = 1;
    double _hitProtectionEnd = 0; // game time; nothing can hit it before
    SplashArea _splashArea;
    HitDataList _hitData;
    std::vector<DynamicSphereInstance> _hitBoxList;
    std::vector<glm::vec3> _hitPositionList;
    std::string _battleHitEffectName, _battleAttachEffectName;

    // ---- position and rotation
    glm::vec3 _pixelPosition{0};                     // where it is
    glm::vec3 _shownPosition{0};                     // where the scene shows it, since the last EntityTransform()
    glm::vec3 _movement{0};                          // of this frame
    glm::vec3 _startPosition{0}, _destination{0};    // of its current path
    glm::vec3 _attackPosition{0};                    // where it was when the attack began
    float _currentRotation = 0, _targetRotation = 0; // where it looks; degrees
    float _advancingRotation = 0;                    // where it moves; degrees
    double _smoothTurnEnd = 0;                       // game time until which turns are shown gradually
    ActorBounds _bounds;
    PhysicsObject _physicsObject; // the current push

    // ---- collisions
    Ref<PointInstance> _bodySpheres, _defendingSpheres;
    Ref<Object> _itemPicker;
    bool _skipCollision = false, _hasCollisionSpheres = false;

    // ---- effects and attachments
    bool _hasRaceEffects = false;
    Ref<Object> _attachedTransform; // that its models follow; null = they stay at the actor
    std::vector<AttachingEffect> _attachingEffects;

    // ---- fishing
    glm::vec3 _fishingPosition{0};
    Ref<IParticleEffect> _fishingEffect; // of the fishing motion
    Ref<IParticleEffect> _waterRings;
    Ref<Object> _fishingFloat, _fishingLine;
    RoutineHandle _fishingRoutine; // shows the float later

    // ---- targets
    Ref<IFlyEventHandler> _flyEventHandler;
    FlyTarget _flyTarget;
    std::deque<FlyTarget> _queuedFlyTargets; // a skill that repeats takes one after the other
    FlyTarget _originalFlyTarget;            // the first target, which comes back when that skill ends
};
}
