#pragma once
#include "actors/Actor.h"
#include "entities/FifoQueue.h"
#include "entities/Horse.h"
#include "entities/IGameEntity.h"
#include <functional>
#include <set>
#include <unordered_map>

namespace GameMain
{
class EntityHUD;

// An action that the server has announced for an entity, and its time.
struct Command
{
    int64_t ChkTime = 0;      // server time in milliseconds when it is due
    float DstRot = 0;         // rotation at PosDst
    uint8_t Func = FUNC_WAIT; // EnumFunc; FUNC_SKILL is combined with the number of a skill motion
    uint32_t Arg = 0;         // depends on Func, see GameEntity::StartAction()
    uint32_t TargetVID = 0;   // the partner of an emotion for two
    glm::vec3 PosDst{0};      // where the entity performs the action
};

// The action that an entity starts at the end of its walk.
struct MoveAfterFunc
{
    EnumFunc Func = FUNC_WAIT;
    uint32_t Arg = 0, ArgExpanded = 0; // ArgExpanded is the partner's VID
};

// A hit whose number is still to be shown.
struct EffectDamage
{
    bool Self = false, Target = false; // the victim is the player, or the player's target; nothing reads Target yet
    int32_t Damage = 0;                // no number is shown for a negative one
    EnumDamageFlag Flag{};
};

// The only implementation of IGameEntity, with a source file for each feature. CharacterManager creates, updates
// and releases it; other modules use the interface.
class GameEntity final : public IGameEntity
{
public:
    GameEntity(Ref<Object> parent, uint32_t vid);
    ~GameEntity() override { Dispose(); }
    GameEntity(const GameEntity&) = delete;
    GameEntity& operator=(const GameEntity&) = delete;

    // ---- lifetime (GameEntity.cpp). After the constructor, one of the four OnCreated functions must set the entity
    // up.
    void OnCreated(const EntityCreateData& data);
    Routine OnCreatedAsync(EntityCreateData data);
    void OnCreatedIntro(const EntityCreateData& data);  // for the character selection
    void OnCreatedTarget(const EntityCreateData& data); // for a preview on a screen
    void Dispose();
    void OnUpdate() override;
    void OnLateUpdate() override;
    bool UpdateDeleting() override;
    void ShowFade();
    void FadeHide(); // the entity stays in the world, but invisible
    void FadeDestroy() override;

    // ---- kind (GameEntityKind.cpp). Some kinds are known by their races, which are numbers of the game database.
    static constexpr uint32_t StandOnRace = 61001; // players use it from its own position, so it doesn't block them
    static Ref<IGameEntity> GetMainEntity();       // the local player's; while the player is dead, the soul
    static Ref<IGameEntity> GetMainBody();         // the same, but never the soul, which has no empire, guild or duel
    static bool IsWall(uint32_t race) { return race >= 14201 && race <= 14204; }
    uint32_t GetVID() const override { return _vid; }
    uint32_t GetRace() const override { return _race; }
    uint32_t GetLevel() const override { return _level; }
    EnumActorType GetActorType() const override { return _raceType; }
    Ref<IActor> GetActor() const override { return _actor; }
    Ref<Actor> GetActorBody() const { return _actor; }
    bool IsMain() const override;
    bool IsPC() const override;
    bool IsNPC() const override;
    bool IsEnemy() const override;
    bool IsStone() const override;
    bool IsBuilding() const override;
    bool IsGuildWall() const override { return IsWall(_race); }
    bool IsWoodenDoor() const override;
    bool IsResource() const override;
    bool IsShop() const override;
    bool IsWarp() const;
    bool IsDoor() const;
    bool IsStoneDoor() const;
    bool IsObject() const;
    bool IsPoly() const;
    bool IsFlag() const { return _race >= 20035 && _race <= 20037; }
    bool IsPet() const { return (_race >= 34001 && _race <= 34134) || _race == 61004; }
    bool IsBoss() const { return _isBoss; }
    bool IsSoul() const override { return _isSoul; }
    bool IsSleep() const override;
    bool IsForceVisible() const override;
    void SetRaceType(EnumActorType type) { _raceType = type; }
    bool FindRaceType(uint32_t race, EnumActorType& type);              // also finds out whether it is a boss
    void SetVirtualNumber(uint32_t number) { _virtualNumber = number; } // race as sent by the server
    void SetIsSoul(bool isSoul);
    void SetIsMain(bool isMain) override; // marks only its actor as the local player's
    void SetMainInstance();               // makes it the local player's entity, also for CharacterManager
    void SetLevel(int32_t level) override { _level = uint32_t(level); }
    void SetOwner(uint32_t vid) override;
    void SetMoveSpeed(uint32_t percent) override;
    void SetAttackSpeed(uint32_t percent) override;
    void SetEventHandler(IActorEvent* handler) override;

    // ---- actions from the server (GameEntityCommands.cpp)
    void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg) override;
    void PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                      uint32_t vid) override;
    void EnableChangingTCPState() override { _enableTCPState = true; }
    void DisableChangingTCPState() override { _enableTCPState = false; }

    // ---- position and movement (GameEntityMovement.cpp)
    glm::vec3 GetPixelPosition() const override;
    glm::vec3 GetBlendingPosition() const override;
    float GetRotation() const override;
    float GetAdvancingRotation() const override;
    float GetDistance(const IGameEntity& other) const override;
    float GetDistanceFromDestPixelPosition(glm::vec3 position) const override;
    // Looks in all directions, despite its name.
    Ref<IGameEntity> GetFrontInstance(float range) const override { return GetClosestEntity(range, false); }
    Ref<IGameEntity> GetClosestEntity(float range, bool isOnlyPC) const override;
    Ref<IGameEntity> GetClosestMine(float range) const override;
    bool IsInDustRange() const; // near enough to the player to show dust
    glm::vec3 GetRandomPositionInFanRange(const IGameEntity& other) const override;
    bool CanMove() const override;
    bool IsMoving() const override;
    bool IsGoing() const { return _isGoing; } // walks to a destination
    void SetIsGoing(bool isGoing) { _isGoing = isGoing; }
    bool IsWaiting() const override;
    bool IsLock() const override;
    void SetPixelPosition(glm::vec3 position, bool forceSetY) override;
    void SyncPixelPosition(float x, float z) override;
    bool TryEscapeBlockedArea() override;
    void SetRunMode() override;
    void SetWalkMode() override;
    void Stop() override;
    void StartMoving();
    void EndMoving(float blendingTime) override;
    void EndGoing();
    bool Goto(glm::vec3 destination, float rotation);
    bool CanMoveToDestPixelPosition(glm::vec3 position) const; // false if the entity is already there
    void MoveToDirection(float rotation) override;
    void MoveToCameraDirection(float rotation, const Transform& camera) override;
    bool MoveToDestPixelPositionDirection(glm::vec3 position) override;
    void MoveToDestEntityDirection(const IGameEntity& other) override;
    void LookAtDestPixelPosition(glm::vec3 position) override;
    void LookAtDestEntity(const IGameEntity& other) override;
    void BlendRotation(float rotation, float blendTime) override;
    void SetRotation(float rotation);
    void SetAdvancingRotation(float rotation);
    bool SetAdvancingRotationFromDestPixelPosition(glm::vec3 position);         // false if the entity is already there
    static float GetAdvancingRotationFromDirPixelPosition(glm::vec3 direction); // as in Rotation.h, 0 to 360
    static float GetSignedDegreeFromDirPixelPosition(glm::vec3 direction); // angle from +z; negative for negative x
    // The direction itself, not the rotation of a character that looks there: that is the opposite, see Rotation.h.
    static float GetRotationFromDirPixelPosition(glm::vec3 direction)
    {
        return GetSignedDegreeFromDirPixelPosition(direction);
    }
    // The rotation, as in Rotation.h, with which the entity looks at the position; 180 to 540.
    float GetRotationFromDestPixelPosition(glm::vec3 position) const;
    // Here `rotation` is the direction itself, not the opposite as in Rotation.h: 0 leads to +z, 90 to +x.
    static glm::vec3 PlainCoord_GetRotatedPixelPosition(float centerX, float centerZ, float distance, float rotation);

    // ---- fighting (GameEntityFight.cpp)
    bool CanAct() const override;
    bool CanAttack() const override;
    bool CanAttackHorseLevel() const override { return _horse.IsMounting() && _horse.CanAttack(); }
    bool CanUseSkill() const override;
    bool IsDead() const override;
    bool IsInSafe() const override;
    bool IsAttacking() const override;
    bool IsUsingSkill() const override;
    bool IsUsingMovingSkill() const override;
    bool IsHandMode() const override;
    bool IsBowMode() const override;
    bool IsHoldingPickAxe() const override;
    EnumWeaponSubTypes GetWeaponType() const override;
    float GetBowRange() const override;
    int32_t GetComboIndex() const override;
    bool IsPausingAfterCombo() const override;
    float GetAttackingElapsedTime() const override;
    void SetComboType(int32_t type) override;
    void Attack(float rotation) override;
    void AttackToDestEntityDirection(IGameEntity& victim, IFlyEventHandler* handler) override;
    void AttackToDestPixelPositionDirection(glm::vec3 position);
    static bool IntersectDefendingSphere() { return false; } // Actor tests hits
    bool UseSkill(uint32_t skill, uint32_t motion, uint32_t loopCount, bool isMovingSkill) override;
    void AddDamageEffect(int32_t damage, EnumDamageFlag flag, bool isSelf, bool isTarget) override;
    void Stun() override;
    void Die() override;
    void Revive();
    bool IsFlyTargetObject() const override;
    void SetFlyTargetInstance(IGameEntity& other) override;
    void ClearFlyTargetInstance() override;
    void AddFlyTarget(IActor& victim) override;
    void AddFlyTargetPosition(glm::vec3 position) override;
    void LookAtFlyTarget() override;

    // ---- relations: who may attack, see and pick whom (GameEntityRelations.cpp)
    uint8_t GetEmpireId() const override { return _empireId; }
    uint32_t GetGuildID() const override { return _guildId; }
    int16_t GetAlignment() const override { return _alignment; }
    uint8_t GetAlignmentGrade() const override { return GetAlignmentGrade(_alignment); }
    static uint8_t GetAlignmentGrade(int16_t points);
    EnumAlignmentType GetAlignmentType() const override;
    EnumPkMode GetPKMode() const override { return _pkMode; }
    EnumDuelMode GetDuelMode() const override { return _duelMode; }
    bool IsKiller() const override { return _isKiller; }
    bool IsPartyMember() const override { return _isPartyMember; }
    bool IsGameMaster() const override { return IsAffect(AFFECT_DALVENN); }
    bool IsSameEmpire(const IGameEntity& other) const override;
    bool IsPVPEntity(const IGameEntity& other) const override;
    bool IsAttackable(const IGameEntity& victim) const override;
    void ChangeGuild(uint32_t guildId) override;
    void SetAlignment(int16_t alignment) override;
    void SetPKMode(EnumPkMode mode) override;
    void SetDuelMode(EnumDuelMode mode) override { _duelMode = mode; }
    void SetStateFlags(EnumEntityStateFlag flags) override;
    bool IsClickable() const override;
    bool CanPickInstance() const override;
    bool CanSee() const override;
    bool MainCanSeeHiddenThing() const override;
    bool CanChangeTarget() const override;
    bool CanViewTargetHP(const IGameEntity& other) const override;
    bool IsTargetableInstance(const IGameEntity& other) const override { return other.CanPickInstance(); }
    bool IsClickableDistanceDestEntity(const IGameEntity& other) const override;
    bool IsClickableDistanceDestPixelPosition(glm::vec3 position) const override;
    bool IsSelected() const override;
    bool IsTargeted() const override;
    void OnSelected() override;
    void OnUnselected() override;
    void OnTargeted() override;
    void OnUntargeted() override;

    // Pairs that may fight each other regardless of other rules. The order within a pair doesn't matter.
    // Nothing fills _keyPvpReady and _keyDuel yet.
    static uint64_t GetPVPKey(uint64_t a, uint64_t b);
    static inline std::set<uint64_t> _keyPvp, _keyPvpReady, _keyGvg, _keyDuel; // _keyGvg has pairs of guilds

    // ---- name (GameEntityName.cpp)
    const std::string& GetName() const override { return _name; }
    const std::string& GetVisibleName() const override { return _visibleName; }
    Colour GetNameColor() const override { return GetNameColor(GetNameColorIndex()); }
    EnumNameColor GetNameColorIndex() const;
    static Colour GetNameColor(uint32_t index);          // by EnumNameColor; white from NAMECOLOR_NUM on
    static std::string GetNameColorCode(uint32_t index); // "FFD74C"; empty for an unused index
    static bool StaticRegisterNameColor(uint32_t index, Colour colour);
    static bool StaticRegisterTitleColor(uint32_t grade, Colour colour);
    void AttachTextTail() override;
    void DetachTextTail() override;
    void RefreshTextTail() override;
    void UpdateTextTailLevel(int32_t level) override;
    void ChatMessage(const std::string& message) override;

    // ---- look (GameEntityLook.cpp)
    bool SetRace(uint32_t race);
    Routine SetRaceAsync(uint32_t race);
    void SetShape(uint32_t shape, float specularPower);
    void SetArmor(uint32_t item) override;
    Routine SetArmorAsync(uint32_t item);
    bool SetWeapon(uint32_t item);
    Routine SetWeaponAsync(uint32_t item, std::function<void()> onSuccess);
    void SetHair(uint32_t hair);
    Routine SetHairAsync(uint32_t hair);
    void SetAcce(uint32_t acce);
    Routine SetAcceAsync(uint32_t acce);
    bool ChangeArmor(uint32_t item) override;
    void ChangeWeapon(uint32_t item) override;
    void ChangeHair(uint32_t item) override;
    void ChangeAcce(uint32_t item) override;
    Routine ChangeArmorAsync(uint32_t item) override;
    Routine ChangeWeaponAsync(uint32_t item) override;
    Routine ChangeHairAsync(uint32_t item) override;
    Routine ChangeAcceAsync(uint32_t item) override;
    uint32_t GetShape() const { return _shape; }
    // Chooses the motions that fit weapon and mount, starts one of them, and updates the bounds.
    void RefreshState(EnumAnimationName motion, bool isLoop);
    const Horse& GetHorse() const override { return _horse; }

    // ---- mount (Horse.cpp)
    void MountHorse(uint32_t race);
    bool IsMountingHorse() const override { return _horse.IsMounting(); }
    bool IsNewMount() const override { return _horse.IsNewMount(); }
    void AttachHorseSaddle() override;
    void DetachHorseSaddle();

    // ---- affects and effects (GameEntityEffects.cpp)
    bool IsAffect(EnumAffect affect) const override { return _affectFlagContainer.IsSet(affect); }
    void SetAffect(EnumAffect affect, bool isVisible) override;
    void SetAffectFlagContainer(const AffectFlagContainer& affects) override;
    // Raised each time that the affects of a game master arrive, so also when one appears. From then on, the player can
    // open the log.
    static inline Signal<void()> GameMasterAppeared;
    void ClearAffects();
    int32_t AttachEffect(EnumEffect effect) override;
    // Returns the effect, or 0 if it isn't shown.
    int32_t AttachEffect(uint32_t effect, Ref<IParticleEffect>& instance, glm::vec3 offset = {0, 0, 0});
    void DetachEffect(EnumEffect effect) override;
    void DetachEffect(Ref<IParticleEffect>& effect);
    void AttachSpecialEffect(int32_t effect) override;
    void CreateSpecialEffect(int32_t effect) override;
    void EffectContainer_AttachEffect(uint32_t effect);
    void EffectContainer_DetachEffect(uint32_t effect);
    void AttachEmpireEffect(uint8_t empire);
    void LevelUp() override;
    void SkillUp() override;

    // ---- fishing and emotions (GameEntityEmotions.cpp)
    bool IsFishingMode() const override;
    bool IsHoldingFishingRod() const override { return IsFishingMode(); }
    bool CanFishing() const override;
    bool IsFishing() const override;
    std::optional<int32_t> GetFishingRot() const override;
    void StartFishing(float rotation) override;
    void StopFishing() override;
    void SetFishEmoticon() override;
    void ReactFishing() override;
    void CatchSuccess() override;
    void CatchFail() override;
    bool PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio) override;
    bool PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio) override;
    bool IsActingEmotion() const override;
    void ActEmotion(EnumAnimationName motion) override;
    void ActDualEmotion(IGameEntity& partner, EnumAnimationName partnersMotion, EnumAnimationName ownMotion) override;
    void SetEmoticon(EnumEmoticon emoticon) override;

private:
    static constexpr float MotionBlendTime = 0.1f, StopBlendTime = 0.15f; // seconds

    // lifetime
    void PutOnEquipment(const EntityCreateData& data);
    void InitActor(const EntityCreateData& data, bool isPreview);
    void FinishCreation(const EntityCreateData& data, bool hasLabel);
    bool UpdateFade();
    void UpdateSelf();
    void UpdateTransform();

    // commands from the server
    void StateProcess();
    bool CanProcessNetworkStatePacket() const;
    bool IsEnableTCPProcess(uint8_t func) const;
    bool MustWaitForSkill(const Command& command) const;
    void ExecuteCommand(const Command& command);
    void MakeUpForMissedStop();
    void WalkToCommand(const Command& command);
    void StartAction(uint8_t func, uint32_t arg, float rotation);

    // movement
    bool CanWalk() const;
    void TurnDuringMovingSkill(float rotation);
    void WalkInDirection(float rotation, glm::vec3 direction);
    float GetLookAhead() const;
    Actor& GetMovingActor() const; // the mount, or the entity's own actor
    void MovementProcess();
    bool UpdateOwnWalk();
    void RedirectMovement(glm::vec3 offset);
    bool SteerAroundObstacle(glm::vec3 destination);
    void UpdateCommandedWalk();
    void FinishCommandedWalk(glm::vec3 destination);
    void CheckMovement();
    void CheckAdvancing();
    bool StepPastCorner();
    void GiveUpBlockedWalk();
    bool StopAtOthers();
    void StopRunnerAtPlayer();
    void KeepArmsLength();
    void AvoidObjects();
    void BlockMovement();
    void EnableSkipCollision();
    void ShowDust();
    template<class Condition> Ref<IGameEntity> FindClosest(float range, Condition isWanted) const;

    // fighting
    bool IsAttackableArea() const;
    void AttackProcess();
    void ProcessDamage();
    void RunNormalAttack(float rotation);
    void RunComboAttack(float rotation, uint32_t motionIndex);

    // relations
    bool IsAttackablePlayer(const IGameEntity& victim) const;
    bool IsConflictAlignmentEntity(const IGameEntity& other) const;
    uint32_t GetSelectEffect() const;
    uint32_t GetTargetEffect() const;
    void ShowRing(uint32_t effect); // on the ground, with an outline of the entity
    void HideRing(uint32_t effect);

    // emotions
    void EndFishing(EnumAnimationName motion);
    void StartWaitingGesture();
    void UpdateDualEmotion();
    void CancelDualEmotion();
    void ProcessFunctionEmotion(uint32_t motions, uint32_t partnerVid);

    // look
    struct StateBeforeBodyChange // what has to be restored on the new body
    {
        uint32_t Hair, Weapon, Acce;
        float Rotation, AdvancingRotation;
    };
    StateBeforeBodyChange BeginBodyChange();
    void EndBodyChange(const StateBeforeBodyChange& before);
    bool ChangeSkins(uint32_t armor);
    Routine SetShapeAsync(uint32_t shape, float specularPower);
    void SetPart(EnumPart part, uint32_t item);
    void PositionAccessory();
    bool IsChangeableWeapon(uint32_t item) const;
    uint32_t ShownWeapon(uint32_t item) const; // 0 if the entity can't hold it
    // An animal costume, with which no weapon is shown.
    bool IsShapeAnimalWear() const { return _shape >= 100 && _shape <= 103; }
    bool IsWearingDress() const { return _shape == Actor::WeddingShape; }
    EnumAnimationMode ChooseMotionMode() const;  // for the weapon and the mount
    void UpdateArmorGlow(const ItemData* armor); // null = no armour
    void ShowRefineEffect(const ItemData& item);
    void ShowWeaponGlow(const ItemData& item);
    void ShowArmourGlow(const ItemData& item);
    void ShowWeaponRefineEffect(uint32_t item);
    void ClearWeaponRefineEffect();
    void ClearArmorRefineEffect();

    // affects
    void PlayLevelUp(EnumEffect effect, const char* analyticsType);
    void SetHasteEffect(EnumAffect affect, bool isShown);
    void UpdateHasteEffects(bool isMoving);
    void SetStoneSmoke(const AffectFlagContainer& affects);
    void SetExtendedReach(bool isExtended);
    void SetHidden(EnumAffect affect, bool isHidden);
    void HideNewParts();
    bool IsHidden() const { return _hidingAffects != AffectFlagContainer(); }

    // name
    void SetName(const EntityCreateData& data);
    void RefreshName();
    std::string MakeVisibleName(const MobData* mob) const;
    bool IsNameHidden() const;

    const uint32_t _vid;
    Ref<Actor> _actor;
    EnumActorType _raceType = TYPE_ENEMY;
    uint32_t _race = 0, _level = 0;
    uint32_t _virtualNumber = 0; // the race that the server has announced; SetRace() changes only _race
    uint32_t _guildId = 0;       // 0 = none
    uint8_t _empireId = 0;       // 0 = none
    int16_t _alignment = 0;
    EnumPkMode _pkMode = PK_MODE_PEACE;
    EnumDuelMode _duelMode = DUEL_NONE;
    bool _isKiller = false, _isPartyMember = false, _isBoss = false, _isSoul = false;
    bool _isHorse = false; // a player's horse that nobody rides
    std::string _name;
    std::string _visibleName; // with level, title and colours, as rich text
    Ref<EntityHUD> _hud;      // the label above the entity; null = none
    bool _isTextTail = false; // the label has been attached

    // Commands from the server.
    FifoQueue<Command> _commandQueue;
    std::optional<Command> _missedStop; // came last, while the entity couldn't act: it was thrown down, for example
    double _lastFallTime = -1;          // game time when the entity last lay or got up
    int64_t _averageNetworkGap = 0;     // milliseconds from sending to arrival
    bool _enableTCPState = true;

    // Movement. The actor knows where a walk begins and ends.
    bool _isGoing = false; // to a destination, not in a direction
    float _destRot = 0;    // rotation on arrival
    MoveAfterFunc _moveAfterFunc;
    glm::vec3 _avoidanceDirection{0}; // the way past an obstacle; 0 = no obstacle
    double _lastFreeStepTime = 0;     // when the local player last took a step that no wall stopped
    glm::vec3 _lastDustPosition{0};
    double _lastHeightUpdateTime = 0; // game time
    double _lastChargeTime = -1;      // game time of the last attack out of a run

    FifoQueue<EffectDamage> _damageQueue;

    // Look.
    uint32_t _shape = 0;
    std::array<uint32_t, PART_MAX_NUM> _parts{}; // item IDs by EnumPart
    Horse _horse;
    int32_t _swordRefineEffectRight = 0, _swordRefineEffectLeft = 0, _armorRefineEffect = 0; // 0 = none
    bool _isFading = false;     // in, or out to stay hidden
    bool _isDestroying = false; // fading out before its removal
    double _fadeStartTime = 0;  // game time

    // Affects and effects.
    AffectFlagContainer _affectFlagContainer, _hidingAffects;
    uint32_t _revealedInFrame = UINT32_MAX; // the last frame in which the entity stopped hiding
    std::array<Ref<IParticleEffect>, AFFECT_NUM> _affectEffects;
    std::unordered_map<uint32_t, Ref<IParticleEffect>> _effectContainer; // one of each, by EnumEffect
    Ref<IParticleEffect> _effectStoneSmoke, _effectProtect, _effectReach, _emoticon;
    double _emoticonTime = 0; // ElapsedTimer seconds
    struct WaitingGesture
    {
        EnumAnimationName motion;
        double endTime; // game time when it is given up
    };
    std::optional<WaitingGesture> _waitingGesture; // until the entity has arrived
    struct
    {
        bool IsPending = false; // until the two have met
        bool InvolvesLocalPlayer = false;
        uint32_t PartnerVID = 0;
        double EndTime = 0; // game time when the entity gives up
    } _dualEmotion;
};
}
