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

// A character as the scene shows it. Each feature has a source file of its own. An actor without an entity needs an
// ActorStepper.
class Actor final : public ActorGraphic, public IActor, public IFlyTargetableObject
{
public:
    static constexpr uint32_t HorseRace = 20106; // all horses share its motions
    static constexpr uint32_t MovingSkill = 137; // moves its user
    static constexpr uint32_t WeddingShape = 201;
    static constexpr size_t MaxColliders = 25; // found by one search for victims

    // Numbers of layers, valid after InitializeLayers().
    static inline int32_t Layer_Entity = 0, Layer_Entity_Shop = 0, Layer_Entity_Main = 0, Layer_Entity_Body = 0,
                          Layer_Entity_Defending = 0, Layer_Object_Collider = 0, Layer_Entity_BlobShadow = 0;
    // These don't exist: all layers.
    static constexpr int32_t Layer_Entity_Main_Body = -1, Layer_Entity_Main_Defending = -1;
    static void InitializeLayers();
    static float GetEntityCullRange(float range); // halved in the tower, which is crowded

    void Initialize() override;
    Signal<void(Ref<Actor>)> EventInitialized; // an actor below a hidden object is initialized when that is first shown
    void Destroyed() override;
    void Destroy(); // removes its objects elsewhere in the scene

    // ---- state: ActorState.cpp
    void SetType(EnumActorType type);
    EnumActorType GetType() const { return _type; }
    void SetVID(uint32_t vid);
    void SetEntity(Ref<IGameEntity> entity) { _entity = entity; }
    void SetEventHandler(IActorEvent* handler) { _actorEvent = handler; }
    IActorEvent* GetEventHandler() const { return _actorEvent; }
    void SetOwner(uint32_t vid);
    uint32_t GetOwnerVID() const { return _ownerVID; }
    double GetOwnerTime() const; // seconds since SetOwner()
    bool IsBuilding() const { return _type == TYPE_BUILDING; }
    bool IsWarp() const { return _type == TYPE_WARP; }
    bool IsGoto() const { return _type == TYPE_GOTO; }
    bool IsObject() const { return _type == TYPE_OBJECT; }
    bool IsBoss() const;
    void SetMainInstance();
    void SetIsMain(bool isMain);
    bool IsMain() const { return _isMain; }
    void SetIsSoul(bool isSoul) { _isSoul = isSoul; }
    void SetColor(Colour colour) { _variantColor = colour; } // for models that are added later
    bool IsShop() const { return _type == TYPE_SHOP; }
    bool IsPoly() const { return _type == TYPE_POLY || (_type == TYPE_PC && _race >= MAIN_RACE_MAX_NUM); }
    bool IsHandMode() const { return (_motionMode & ~8) == MODE_GENERAL; }
    bool IsTwoHandMode() const { return _motionMode == MODE_TWOHAND_SWORD; }
    bool IsWearingDress() const { return _shape == WeddingShape; }

    void Revive();
    void AppearDead(); // for an actor that was already dead when it appeared
    void Stun() { _isStun = true; }
    bool IsStun() const { return _isStun; }
    void SetSleep(bool isSleep);
    bool IsSleep() const { return _isSleep; }
    void SetResistFallen(bool resists) { _isResistFallen = resists; }
    bool IsResistFallen() const { return _isResistFallen; }
    bool IsFaint() const { return _isFaint; }
    bool IsParalysis() const { return _isParalysis; }
    bool IsWalking() const { return _isWalking; }
    bool IsHiding() const { return _isHiding; }
    void ShowEvent() { _isHiding = false; }
    void HideEvent() { _isHiding = true; }
    bool CanMove() const;
    bool IsSyncing() const { return _isRealDead || _isStun || _physicsObject.IsBlending(); }
    bool IsUsingMovingSkill() const { return _motion.Skill == MovingSkill; }
    void SetAttackSpeed(float speed) { _atkSpd = speed; }
    float GetAttackSpeed() const { return _atkSpd; }
    void SetMoveSpeed(float speed);
    void SetReachScale(float scale) { _reachScale = scale; }
    float GetReachScale() const { return std::max(_reachScale, 1.0f); }
    void SetHighlight(bool isShown); // outline, if the server's settings allow it

    // ---- events
    void OnWaiting() { Tell(&IActorEvent::OnWaiting); }
    void OnMoving(glm::vec3 way);
    void OnMove() { Tell(&IActorEvent::OnMove); }
    void OnStop() { Tell(&IActorEvent::OnStop); }
    void OnWarp() { Tell(&IActorEvent::OnWarp); }
    void OnUseSkill(uint32_t motion, uint32_t loopCount);
    void OnAttack(EnumAnimationName motion);
    void OnHit(uint32_t skill, IActor& victim, bool isSendPacket);
    void OnChangeShape();

    // ---- race and shape: ActorShape.cpp
    bool SetRace(uint32_t race); // removes its models
    Routine SetRaceAsync(uint32_t race);
    void SetShape(uint32_t shapeId, float specularPower);
    Routine SetShapeAsync(uint32_t shapeId, float specularPower);
    uint32_t GetRace() const { return _race; }
    const Asset<RaceData>& GetRaceData() const { return _raceData; }

    // ---- parts: ActorParts.cpp. The newest request for a part wins.
    Ref<Object> RegisterModel(EnumPart part, const std::string& address); // null if the part stays empty
    Routine RegisterModelAsync(EnumPart part, std::string address, std::function<void(Ref<Object>)> onSuccess);
    void AttachModel(EnumPart parentPart, std::string_view bone, EnumPart part);
    void RestoreModel(EnumPart part); // detaches it from its bone and moves it to the origin
    void AttachWeapon(uint32_t item, EnumPart parentPart, EnumPart part);
    Routine AttachWeaponAsync(uint32_t item, EnumPart parentPart, EnumPart part);
    void SetModelSkeleton(EnumPart sourcePart, EnumPart destinationPart);
    void SetHair(uint32_t hairId);
    Routine SetHairAsync(uint32_t hairId);
    void AttachAcce(const ItemData* item, float specular); // null takes it off
    Routine AttachAcceAsync(const ItemData* item, float specular);
    void RefreshActor(); // creates the spheres and effects of the race
    void SetPart(EnumPart part, uint32_t item) { _parts.at(size_t(part)) = item; }
    const ItemData* GetPartItemData(EnumPart part) const;
    bool IsLeftHandWeapon(EnumWeaponSubTypes type) const;
    static bool IsRightHandWeapon(EnumWeaponSubTypes type) { return type != WEAPON_BOW; }
    static bool IsWeaponTrace(EnumWeaponSubTypes type)
    {
        return type != WEAPON_BOW && type != WEAPON_BELL && type != WEAPON_FAN;
    }

    // ---- look: ActorLook.cpp. A soul keeps its look.
    void SetSpawning(bool isSpawning);
    void SetHiding(bool isHiding);
    void SetDissolving(bool isDissolving);
    void SetMaterialData(EnumPart part, const std::string& source, const std::string& destination, float specular,
                         bool isWeapon);
    Routine SetMaterialDataAsync(EnumPart part, std::string source, std::string destination, float specular,
                                 bool isWeapon);
    void UpdateBlobShadow();
    void SetBounds(ActorBounds bounds) { _bounds = bounds; }
    void CreateWeaponTrace(Ref<Object> weapon, EnumPart part);
    void DestroyWeaponTrace();
    void HideWeaponTrace();
    void ShowWeaponTrace();

    // ---- attachments: ActorAttachments.cpp
    void Attach(Ref<Object> transform); // its models follow the object; null brings them back
    void Detach() { Attach({}); }
    bool IsAttached() const { return bool(_attachedTransform); }
    void AttachActor(const std::string& bone, Actor& target, EnumPart targetPart); // attaches a rider to the saddle
    void DetachActor() { Detach(); }
    void UpdateAttach();
    int32_t AttachEffect(EnumPart part, const std::string& bone, const std::string& effect, glm::vec3 position);
    Routine AttachEffectAsync(EnumPart part, std::string bone, std::string effect, glm::vec3 position,
                              std::function<void(int32_t)> onEnd);
    Ref<IParticleEffect> AttachSmokeEffect(uint8_t index);
    void UpdateAttachingInstances();
    void DetachEffect(int32_t index);
    void DetachEffect(Ref<IParticleEffect> effect);
    void ClearAttachingEffect();
    void HideAllAttachingEffect();
    void ShowAllAttachingEffect();
    std::span<const AttachingEffect> GetAttachingEffects() const { return _attachingEffects; }

    // ---- motions: ActorMotions.cpp, ActorMotionStates.cpp
    bool InterceptMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, uint32_t skill,
                         float speedRatio);
    bool PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio);
    void ClearMotion();
    void Stop(float blendingTime);
    void Move();
    void SetRunMode();
    void SetWalkMode();
    void SetMotionLoopCount(int32_t loopCount) { _motion.LoopCount = loopCount; }
    double GetLastMotionTime(float blendTime) const; // game time when the next motion can follow
    static Asset<RaceData> GetStaticHorseData();
    const CurrentMotionNode& GetMotion() const { return _motion; }
    const ActorMotionQueue& GetMotionQueue() const { return _motionQueue; }
    EnumAnimationMode GetMotionMode() const { return _motionMode; }
    const RaceMotionData* GetMotionData() const { return _raceMotionData.get(); }
    float GetMotionDuration() const { return _raceMotionData ? _raceMotionData->MotionDuration : 0; }
    int32_t GetLoopCount() const;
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
    bool IsFishing() const;
    bool IsActEmotion() const;
    bool IsUsingSkill() const;
    bool IsNeedFlyTargetMotion() const;
    bool HasMotionFlyEvent() const;
    bool CanCancelSkill() const { return _raceMotionData && _raceMotionData->IsCancelEnableSkill; }
    bool CanAttackMotion() const;
    bool CanNextComboAttack() const;

    // ---- attacks: ActorCombat.cpp. Directions are degrees.
    bool InputComboAttackCommand(float direction); // true if an attack has begun
    bool RestsAfterCombo() const;                  // still in the pause after a combo
    void ComboProcess();
    void ComboAttack(EnumAnimationName motion, float rotation, float blendTime);
    void ClearCombo();
    int32_t GetComboIndex() const { return _comboIndex; } // attacks begun; 0 = no combo
    int32_t GetCurrentComboType() const;
    void SetComboType(int32_t level) { _comboType = level; }
    bool IsComboAttacking() const { return _comboIndex != 0; }
    void InputNormalAttackCommand(float direction);
    bool CanInputNormalAttackCommand() const;
    bool NormalAttack(float direction, float blendTime); // false if the race has none
    bool IsBowMode() const { return _motionMode == MODE_BOW || _motionMode == MODE_HORSE_BOW; }
    bool IsAttacking() const;
    bool CanCheckAttacking() const { return IsAttacking(); }
    bool IsNormalAttacking() const;
    bool IsSplashAttacking() const { return _raceMotionData && _raceMotionData->HasSplashEvent; }
    bool IsLock() const; // in an action that can't be interrupted
    bool CanAct() const { return !_isRealDead && !_isStun && !_isParalysis && !_isFaint && !_isSleep; }
    bool CanAttack() const { return CanAct() && (!IsUsingSkill() || CanCancelSkill()); }
    bool CanUseSkill() const { return CanAttack(); }
    bool CanFishing() const;
    void SetAtkPixelPosition(glm::vec3 position) { _atkPixelPosition = position; }
    // Its position at the start of the attack.
    const glm::vec3& GetAttackPixelPositionRef() const { return _atkPixelPosition; }

    // ---- hits: ActorHits.cpp
    bool AttackingProcess();                          // true if somebody was hit in this frame
    void PlayHitSound(std::string_view matter) const; // material of the victim: "flesh", "wood", "stone", "metal"
    bool IsInSplashTime() const;
    bool IsValidAttacking() const; // the attack can hit now
    bool IsInvisible() const;      // nothing can hit it
    bool IsInSafe() const;         // in a safe zone
    void InsertDelay(float seconds) { _delay = seconds; }
    void SetBattleAttachEffect(const std::string& name) { _battleAttachEffectName = name; }
    const HitDataList& GetHitDataList() const { return _hitData; }
    const SplashArea& GetSplashArea() const { return _splashArea; }
    std::span<const glm::vec3> GetHitPositionList() const { return _hitPositionList; }
    // Earlier positions of the weapon.
    std::span<const DynamicSphereInstance> GetHitBoxList() const { return _hitBoxList; }

    // ---- pushes: ActorPush.cpp
    void ResetBlendingPosition() { _physicsObject.Initialize(); }
    glm::vec3 GetBlendingPosition() const; // where a push moves it to
    bool CanPushDestActor(const Actor& target) const;
    void PushCircle(Actor& target) const;
    void SetFallingDirection(glm::vec3 direction) { _physicsObject.SetDirection({direction.x, 0, direction.z}); }

    // ---- collisions: ActorCollisions.cpp
    std::span<const ColliderActor> GetActorCollisions() const; // actors that touch it
    bool TestActorCollision(const ColliderActor& contact) const;
    bool TestActorCollision() const;
    int32_t GetActorCollisionCount() const;
    static bool SkipActorCollision(const Actor& other); // true if actors can walk through `other`
    bool CanSkipCollision() const { return _skipCollision; }
    void EnableSkipCollision() { _skipCollision = true; }
    void DisableSkipCollision() { _skipCollision = false; }
    void AdjustCollisionMovement(Actor& other); // slides along the other actor
    void BlockMovement();
    bool IsClickableDistanceDestEntity(const Actor& target, float distance) const;
    Ref<Object> CreateItemPickerCollider(); // for an ActorItemPicker; null if there already is one
    void UpdateAdvancingPoint();

    // ---- motion events: ActorMotionEvents.cpp
    void MotionEventProcess(const MotionEventData& event);
    void ProcessMotionEventSound(const MotionEventData& event, EnumAnimationType type, EnumAnimationName name);

    // ---- position: ActorPlace.cpp
    void SetPixelPosition(glm::vec3 position);
    void SetDestPixelPosition(glm::vec3 position) { _dstPixelPosition = position; }
    void SetDestPixelPositionY(float height) { _dstPixelPosition.y = height; }
    glm::vec3 GetDestinationPixelPosition() const { return _dstPixelPosition; }
    void SetSrcPixelPosition(glm::vec3 position) { _srcPixelPosition = position; }
    glm::vec3 GetSourcePixelPosition() const { return _srcPixelPosition; }
    glm::vec3 GetPosition() const { return _position; } // as the scene shows it
    // False if a wall is in the way.
    static bool GetNextPosition(const SectorGrids& sector, glm::vec3 source, glm::vec3 destination);
    void MoveTo(); // for developers: sends its entity to the position below
    static inline glm::vec2 DebugMove{-619.16f, 636.71f};
    static inline float DebugMoveRotation = 90;
    void AddMovement(glm::vec3 movement) { _movement += movement; }
    void SetMovementPosition(glm::vec3 movement) { _movement = movement; }
    glm::vec3 GetMovementPosition() const; // of the horse, if it rides
    // Of this frame, without obstacles.
    float GetStepLength() const { return glm::length((_horse ? *_horse : *this).GetMotionMovementPosition()); }
    bool IsMovement() const;
    void BlendRotation(float rotation, float blendTime);
    void SmoothTurns(); // shows turns gradually for a moment
    float GetAdvancingRotation() const { return _advancingRotation; }
    void LookAt(const IActor& other);
    void LookAt(float x, float z);
    void MountHorse(Ref<Actor> horse); // null = dismount
    Ref<Actor> GetHorse() const { return _horse; }
    static int32_t CalculateDuration(int32_t speed, int32_t duration); // speed in percent

    // ---- steps of a frame, as an entity calls them
    void UpdateTime();
    void PhysicsProcess();
    void RotationProcess();
    void LieOnGround();
    void AccumulationMovement();
    void MotionProcess();
    void EntityTransform();
    void OnLateUpdate(); // called once the poses are ready

    // ---- targets of projectiles: ActorState.cpp
    void ClearFlyTarget();
    bool IsSameFlyTarget(const Actor& victim) const;
    float GetFlyTargetDistance();
    void LookAtFlyTarget();
    bool CanChangeTarget() const { return !IsNeedFlyTargetMotion(); }
    void ClearFlyEventHandler() { _flyEventHandler = {}; }

    // ---- fishing: ActorFishing.cpp
    void SetFishingPosition(glm::vec3 position) { _fishingPosition = position; }
    glm::vec3 GetFishingPosition() const { return _fishingPosition; }
    void StartFishEffect();
    void ReachFishing();
    void EndFishEffect();

    // ---- IActor
    uint32_t GetVID() const override { return _selfVID; }
    Ref<IGameEntity> GetEntity() const override { return _entity; }
    bool IsEnabled() const override { return IsActive(); }
    bool IsPC() const override { return _type == TYPE_PC; }
    bool IsNPC() const override { return _type == TYPE_NPC; }
    bool IsFadedOut() const override;
    bool IsEnemy() const override { return _type == TYPE_ENEMY; }
    bool IsStone() const override { return _type == TYPE_STONE; }
    bool IsDoor() const override { return _type == TYPE_DOOR; }
    bool IsStoneDoor() const override { return IsDoor() && _race == 13001; }
    bool IsWall() const override;
    bool IsDead() const override { return _isRealDead; }
    bool IsClickable() const override { return true; }
    void SetMobData(const MobData* row) override { _mobData = row; }
    void SetPreview(bool isPreview) override { _isPreview = isPreview; }
    Transform& GetTransform() override { return *Host(); }
    Transform& GetLocalTransform() override { return *_localTransform; }
    glm::vec3 GetInternalPosition() const override { return _pixelPosition; }
    glm::vec3 GetLastPixelPosition() const override { return GetBlendingPosition() * glm::vec3(1, 0, 1); }
    float GetRotation() const override { return _curRotation; }
    float GetTargetRotation() const override { return _rotEnd; }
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
    const PointInstance& GetBodyPointInstance() const override { return *_bodyPointInstance; }
    const PointInstance& GetDefendingPointInstance() const override { return *_defendingPointInstance; }
    void UpdateShopCollisions() override;
    EnumAnimationName GetMotionName() const override { return _motion.MotionKey.Name(); }
    float GetAttackingElapsedTime() const override;
    void SetMotionMode(EnumAnimationMode mode) override { _motionMode = IsPoly() ? MODE_GENERAL : mode; }
    void SetLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio) override;
    bool InterceptOnceMotion(EnumAnimationName motion, float blendTime, uint32_t skill, float speedRatio) override;
    bool InterceptLoopMotion(EnumAnimationName motion, float blendTime) override;
    bool PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio) override;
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
    glm::vec3 OnGetFlyTargetPosition() const override { return _position + _bounds.Center; }

private:
    void Tell(void (IActorEvent::*event)(const IActorEvent::State&));
    void EachModel(auto visit); // including those of its horse
    void AddSoundSource();
    void PlaySound(const Asset<Sound>& sound, float volume, float pitch, bool isMovement) const;

    // parts
    Ref<Object> MakeModel(const std::string& address, Ref<Object> holder);
    void PutModel(ActorModel& holder, Ref<Object> model);
    std::vector<EnumPart> ChangeWeapon(uint32_t item, EnumPart part);
    std::string WeaponBone(const ItemData& item, EnumPart part) const;
    void PutWeapon(const ItemData& item, EnumPart parentPart, EnumPart part, Ref<Object> weapon);
    void PutAccessory(float specular);

    // motions
    MotionKey SetMotion(MotionKey key, float blendTime, bool isLoop, float speedRatio, uint32_t skill);
    bool IsRefused(EnumAnimationName motion, uint32_t skill);
    void SetHorseMotion(const MotionKey& key, float blendTime, int32_t loopCount, float speedRatio);
    MotionKey GetRandomMotionKey(const MotionKey& key) const;
    bool BindMotionData(const MotionKey& key, bool isHorse);
    void RefreshEvents();
    bool PushMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, float speedRatio);
    void SetNode(EnumMotionPushType type, const MotionKey& key, double start, float blendTime, float speedRatio,
                 uint32_t skill);
    bool RepeatSection();
    void CurrentMotionStep();
    void ReservingMotionStep();
    bool HasEvent(std::initializer_list<EnumMotionEventType> types) const;

    // events
    void ShowEffectOf(const MotionEventDataEffect& event);
    void ShakeScreen(const MotionEventDataScreenWaving& event) const;
    void Shoot(const MotionEventDataFly& event);
    void Warp();
    void ShowEffectAtTarget(const MotionEventDataEffectToTarget& event);

    // attacks
    void RunNextCombo();
    void ClearHitData();
    void OpenSplashArea(const MotionEventDataAttack& event);
    Ref<Actor> SplashAttackProcess(); // returns a victim, or null
    Ref<Actor> NormalAttackProcess();
    bool PlayHitSoundFor(const Ref<Actor>& victim) const; // false without a victim
    glm::vec3 OverGround(glm::vec3 place) const;
    Ref<Actor> HitWithCapsule(const MotionAttackData& attack, const HitData& window, const HitDataCapsule& capsule);
    Ref<Actor> VictimOf(const Collider& collider) const;
    void ProcessDataAttackSuccess(const AttackData& attack, Actor& victim, glm::vec3 hitPosition, uint32_t skill,
                                  bool isSendPacket);
    void ShowHitEffects(Actor& victim) const;
    bool IsFacing(const Actor& victim) const;
    static void HitStone(Actor& victim);
    void HitGood(Actor& victim) const;
    void HitGreate(Actor& victim) const;
    void FlashHighlight();
    Ref<Outline> Highlight();

    // collisions
    void InitializeCollisionData();
    void CreateCollisionInstances(); // creates the spheres of its race
    void FindBone(CollisionPointInstance& piece);
    void UpdateCollisionPoint();
    const PointInstance& CurrentPoint() const;
    bool TestObjectCollision() const;
    bool AdjustCollisionMovement();
    void SlidePast(glm::vec3 centre, DynamicSphereInstance& sphere);
    bool RunsInto(const Collider& obstacle, DynamicSphereInstance& sphere);

    glm::vec3 GetMotionMovementPosition() const;
    void AccumulationMovement(float rotation);
    void SetRotationInternal(float rotation);
    void ShowRotation();
    void UpdateFishing();
    Routine ShowFishingFloat();
    void PlayFloat(std::string_view animation);
    void AddEffect(AttachingEffect effect);
    bool IsLostSign(const AttachingEffect& effect, glm::vec3 place) const;
    void PlaceEffect(AttachingEffect& effect) const;
    void RemoveEffect(size_t i);

    EnumActorType _type = TYPE_PC;
    uint32_t _selfVID = 0, _ownerVID = 0;
    double _ownerTime = 0;
    Ref<IGameEntity> _entity;
    IActorEvent* _actorEvent = nullptr;
    const MobData* _mobData = nullptr;
    bool _isPreview = false, _isSoul = false, _initialized = false;

    uint32_t _shape = 0, _hair = 0;
    std::array<uint32_t, PART_MAX_NUM> _parts{};
    uint32_t _weaponRequest = 0; // number of the newest request
    std::map<std::string, AssetHandle> _operationHandles;
    Ref<Actor> _horse;
    Colour _variantColor;

    bool _isHiding = false, _isResistFallen = false, _isSleep = false, _isFaint = false, _isParalysis = false,
         _isStun = false, _isRealDead = false, _isWalking = false, _isMain = false;

    EnumAnimationMode _motionMode = MODE_GENERAL;
    CurrentMotionNode _motion;
    ActorMotionQueue _motionQueue;
    std::shared_ptr<const RaceMotionData> _raceMotionData; // of the current motion
    float _reachScale = 1, _movSpd = 1, _atkSpd = 1;
    double _localTime = 0;
    float _secondElapsed = 0, _delay = 0;
    int32_t _comboIndex = 0, _comboType = 0;
    double _comboEndTime = 0;
    bool _isPreInput = false, _isNextPreInput = false; // the next attack has been requested
    float _atkDirRot = 0;
    double _invisibleTime = 0; // game time; nothing can hit it before
    SplashArea _splashArea;
    HitDataList _hitData;
    std::vector<DynamicSphereInstance> _hitBoxList;
    std::vector<glm::vec3> _hitPositionList;

    glm::vec3 _pixelPosition{0}; // where it stands
    glm::vec3 _position{0};      // where the scene shows it
    glm::vec3 _movement{0};      // of this frame
    glm::vec3 _dstPixelPosition{0}, _srcPixelPosition{0}, _atkPixelPosition{0};
    float _curRotation = 0, _rotEnd = 0, _advancingRotation = 0; // degrees
    double _softUntil = 0;                                       // game time until which turns are shown gradually
    ActorBounds _bounds;
    PhysicsObject _physicsObject;
    Ref<PointInstance> _bodyPointInstance, _defendingPointInstance;
    Ref<Object> _itemPicker;
    bool _skipCollision = false, _collisionInitialized = false;

    bool _effectInitialized = false;
    Ref<Object> _attachedTransform;
    std::vector<AttachingEffect> _attachingEffects;
    std::string _battleHitEffectName, _battleAttachEffectName;

    glm::vec3 _fishingPosition{0};
    Ref<IParticleEffect> _fishingEffect, _fishEffect;
    Ref<Object> _goFishingFloat, _goFishingLine;
    RoutineHandle _fishingFloat;

    Ref<IFlyEventHandler> _flyEventHandler;
    FlyTarget _flyTarget, _backupFlyTarget;
    std::deque<FlyTarget> _queueFlyTarget;

    Ref<BlobShadow> _blobShadow;
    Ref<SoundSource> _audioSource;
    Ref<Outline> _highlightEffect;
    std::vector<Ref<WeaponTraceComponent>> _weaponTraceComponents;
};
}
