#pragma once
#include "core/Angles.h"
#include "core/Singleton.h"
#include "model/MallUrlParameters.h"
#include "model/PlayerSkills.h"
#include "model/StuckRecovery.h"
#include "runtime/Clock.h"
#include <optional>

namespace Platform
{
enum class Key : uint8_t;
}

namespace GameMain
{
class IFlyEventHandler;
enum EnumEffect : uint32_t;
namespace MetaData
{
struct SkillData;
}

// The player's character and its control: turns taps, keys and the quick bar into targets, movement, attacks and
// requests. The base classes hold the data from the server: PlayerCharacter, PlayerRelations, PlayerItems and
// PlayerSkills. The session writes it; screens and the world read it. The object lives as long as the application; a
// disconnect empties it. Each feature has its own source file.
//
// Setters ignore indices out of range; getters return 0, false or an empty entry for them.
class GamePlayer : public Singleton<GamePlayer>, public PlayerSkills
{
public:
    GamePlayer();
    void Clear();             // called before a map loads; releases all keys and drops the target and pending actions
    void ClearPlayerStatus(); // called after a disconnect; clears points, items, quick slots, skills and pets

    // ---- general state (GamePlayer.cpp)
    const MallUrlParameters& GetMallUrlParameters() const { return _mallUrlParameters; }
    void SetMallUrlParameters(MallUrlParameters parameters) { _mallUrlParameters = std::move(parameters); }
    bool IsHorseCalled() const { return _isHorseCalled; }
    void SetHorseCalled(bool isCalled) { _isHorseCalled = isCalled; }
    // The mount button was pressed; wait for the change, at most 1.5 s.
    void StartWaitingForMount() { _horse = {Clock::Time() + 1.5, IsMountingHorse(), {}}; }
    bool IsWaitingForMount() const { return Clock::Time() < _horse.Until && IsMountingHorse() == _horse.Rode; }
    static bool IsObserverMode() { return false; }    // there is no observer mode yet
    static bool IsOpenPrivateShop() { return false; } // shops stay open without the player, see GameOfflineShop
    uint32_t GetInGuildAreaId() const { return _inGuildAreaId; }              // 0xFFFFFFFF outside of any
    static bool RegisterEffect(EnumEffect type, const std::string& fileName); // preloads the effect

    int32_t BlockMode = 0; // 1 exchange, 2 party, 4 guild, 8 whisper, 16 friend, 32 party request
    bool EnableTutorial = true, QuickbarLock = false;
    // Stored in preferences of the same names.
    bool EnableQuickItemCompass = true, EnableQuickItemBraveryCape = true, EnableMiniChat = true;

    static inline int32_t (*ViewRangeOfShops)() = [] { return 16; }; // 0 = shops are hidden
    static inline bool (*RegisterEffectCache)(const std::string& fileName) = [](const std::string&) { return false; };

    // ---- using quick slots (GamePlayerQuickSlots.cpp)
    bool RequestUseGlobalQuickSlot(int32_t index); // 0 to 31
    void RequestUseLocalQuickSlot(int32_t index);  // 0 to 7
    bool HandleQuickSlot(QuickSlot slot);

    // ---- updates (GamePlayerUpdate.cpp), called by the main screen each frame
    void Update();
    void StartStaminaConsume(int32_t consumePerSec, int32_t currentStamina);
    void StopStaminaConsume(int32_t currentStamina);
    void NotifyDeadMainCharacter() { ClearAutoAttackTargetActorID(); }
    bool IsMountingHorse() const;

    // ---- target (GamePlayerTarget.cpp)

    // Selecting the own character again releases it; any other target stays.
    void SetTarget(uint32_t vid, bool forceChange);
    void ClearTarget();
    bool ChangeTargetToPickedInstance(); // false if no character was picked
    bool IsTarget() const { return _targetVID != 0; }
    bool IsSameTargetVID(uint32_t vid) const { return vid == _targetVID; }
    uint32_t GetTargetVID() const { return _targetVID; }
    Ref<IGameEntity> GetTargetEntity() const { return FindActor(_targetVID); }
    Ref<IGameEntity> GetDeadTargetEntity() const { return GetTargetEntity(true); }
    Ref<IGameEntity> GetAliveTargetEntity() const { return GetTargetEntity(false); }
    void SetTargetVID(uint32_t vid) { _targetVID = vid; } // raises no event and sends nothing
    // Called when the character has a new actor, for example after mounting or putting on a mask.
    void NotifyCharacterRecreated(uint32_t vid);
    void NotifyCharacterUpdate(uint32_t vid);
    void NotifyCharacterDead(uint32_t vid);
    void NotifyChangePKMode();

    // Act on the nearest one in range.
    bool PickCloseEnemy(bool isAuto, float range, bool isOnlyPC);
    void PickCloseMine(bool isAuto, float range);
    static constexpr float MaxLootRange = 15; // units; pickup ignores items farther away
    static constexpr float NearbyEnemyRange =
        5; // units; monsters attack from up to 4, so enemies this near have priority
    void PickCloseItem();
    void PickCloseMoney();
    float GetPickableDistance() const { return IsMountingHorse() ? 1.5f : 1; }

    // ---- taps (GamePlayerControl.cpp). They apply to what CharacterManager has picked last.
    void SetTouchState(EnumTouchState state, bool isAuto);
    bool SetMouseState(EnumMouseButtonType type, EnumMouseButtonState state); // false for an unknown button
    bool SetMouseFunc(EnumMouseButtonType type, EnumMouseButtonFunction function);
    EnumMouseButtonFunction GetMouseFunc(EnumMouseButtonType type) const
    {
        return type < MBT_NUM ? _mouseButtonFunctions[type] : MBF_SMART;
    }
    void OnClickActor(IGameEntity& mainEntity, uint32_t vid);
    void OnDoubleClickActor(IGameEntity& mainEntity, uint32_t vid, bool isAuto);
    void OnDoubleClickItem(IGameEntity& mainEntity, uint32_t itemVid);
    static bool GetPickedItemId(uint32_t& id); // always false, see GameItem
    void OnPressGround(IGameEntity& mainEntity, glm::vec3 position);
    void OnClickGround(IGameEntity& mainEntity, glm::vec3 position);
    void OnPressScreen(IGameEntity&) { MoveToMouseScreenDirection(); } // also drops a pending action, except a skill
    void SendClickShopPacket(const IGameEntity& shop);
    void SendClickItemPacket(uint32_t itemVid);

    // ---- the pending action (GamePlayerReserved.cpp), carried out by Update
    void ClearReservedAction() { _reserved = {}; }
    void ReserveClickActor(uint32_t vid) { Reserve(TM_ACTOR, vid); }
    void ReserveClickShop(uint32_t vid) { Reserve(TM_SHOP, vid); }
    void ReserveClickItem(uint32_t itemVid) { Reserve(TM_ITEM, itemVid); }
    void ReserveClickGround() { Reserve(TM_POSITION, 0); } // the next update drops it
    void ReserveUseSkill(uint32_t vid, uint32_t slotIndex, float skillRange);
    bool IsReservedUseSkill(uint32_t slotIndex) const
    {
        return GetReservedMode() == TM_USE_SKILL && _reserved.SkillSlotIndex == slotIndex;
    }
    void ReserveProcess_DoubleClickActor(); // only selects the reserved character
    uint32_t GetReservedVID() const { return _reserved.VID; }
    EnumTouchMode GetReservedMode() const { return _reserved.Mode; }
    void SetAutoAttackTargetActorID(uint32_t vid) { _autoAttackTargetVID = vid; } // attacked until it is dead
    void ClearAutoAttackTargetActorID() { _autoAttackTargetVID = 0; }

    void SetNextInteractionTime(float seconds) { _nextInteractionTime = Clock::RealTime() + seconds; }
    double GetNextInteractionTime() const { return _nextInteractionTime; }
    // Taps on characters aren't sent meanwhile.
    bool IsInteractionCooldown() const { return Clock::RealTime() < _nextInteractionTime; }

    // ---- emotions (GamePlayerEmotions.cpp)
    void HandleEmotion(uint32_t emotionId);
    void StartEmotionProcess(); // an emotion for two players; blocks other actions until it ends
    void EndEmotionProcess() { _isProcessingEmotion = false; }
    bool IsProcessingEmotion() const { return _isProcessingEmotion; }
    bool IsActingEmotion() const;

    // ---- movement (GamePlayerMovement.cpp). Screen directions in degrees: 0 = up, 90 = right.
    bool JoystickDown = false, JoystickWalk = false, JoystickDragging = false, JoystickAttacking = false;
    // Radians, counter-clockwise from the right; exactly 0 = no direction.
    float JoystickAngle = 0, JoystickAttackAngle = 0;
    void SetJoystickDragging(bool dragging);
    bool JoyStickMovement();
    void SetSingleDIKKeyState(Key key, bool isPress);
    void SetSingleDirKeyState(EnumDirection direction, bool isPress);
    void SetMultiDirKeyState(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMultiKeyDirRotation(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMouseDirRotation(float screenX, float screenY); // 0 to 1, from the lower left corner
    // counter-clockwise: 90 is left.
    static float GetDegreeFromDirection(EnumKeyboard_UD upDown, EnumKeyboard_LR leftRight);
    static float GetDegreeFromPosition2(float startX, float startY, float endX, float endY)
    {
        return GetDegreeFromPosition(endX - startX, endY - startY);
    }
    static float CameraRotationToCharacterRotation(glm::vec3 character, glm::vec3 camera);
    void OnSteeringChanged(); // called when steering by stick or keys begins or ends
    bool MoveToDirection(float screenRotation);
    bool MoveToMouseScreenDirection();
    void Stop();
    bool CanMove() const;

    // ---- attacking (GamePlayerAttack.cpp)
    void SetAttackKeyState(bool isPress);          // each update attacks while it is held
    static void SetAttackKeyPressed(bool isPress); // tells the session while the attack button acts
    void Attack();
    bool CanAttack() const;
    bool CanShot(const IGameEntity& mainEntity, const IGameEntity& target) const; // tells the player why not
    bool HasEnoughArrow() const;                                                  // tells the player if not
    bool CheckShortArrow(const MetaData::SkillData& skill) const;

    // ---- using skills (GamePlayerSkillUse.cpp)
    bool ClickSkillSlot(uint32_t slotIndex);
    // Also false if it switches a toggle skill off, or waits until the player is near enough.
    bool UseSkill(uint32_t slotIndex);
    bool UseCurrentSkill() { return UseSkill(0); } // no other skill can be selected yet
    bool CanUseSkill() const;
    bool CheckSpecialSkill(int32_t skillIndex); // true if the skill was handled here
    bool CheckSkillUsable(uint32_t slotIndex);  // tells the player why not
    bool CheckShortLife(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool CheckShortMana(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool HasItem(uint32_t itemId) const;                              // in the bag, worn or among the dragon souls
    float GetSkillTargetRange(const MetaData::SkillData& data) const; // 0 or less = any distance
    bool ProcessEnemySkillTargetRange(IGameEntity& mainEntity, const IGameEntity& target,
                                      const MetaData::SkillData& data, uint32_t slotIndex);
    void SendUseSkill(uint32_t slotIndex, uint32_t targetVid);

    // ---- auto-hunt (GamePlayerAutoHunt.cpp), fishing (GamePlayerFishing.cpp)
    bool IsAutoPlay() const { return _isAutoPlay; }
    void SetAutoPlay(bool isAutoPlay);
    bool IsAutoHuntNearGate() const; // auto-hunt is leading the player into a gate
    void AutoPlay();
    void Fishing(); // casts the line or pulls it in
    bool CancelFishing();
    bool UseFishBait();

private:
    void ReadPreferences();
    static void AimAt(IGameEntity& mainActor, IGameEntity& target);
    void ReleaseTarget(IGameEntity& mainActor);
    Ref<IGameEntity> GetTargetEntity(bool isDead) const;

    void ConsumeStamina();
    void UpdateAutoAttack();
    void UpdateGuildArea();
    void UpdatePetPicking();

    void OnClick(IGameEntity& mainEntity);
    void OnDoubleClick(IGameEntity& mainEntity, bool isAuto);
    void OnDoubleClickShop(IGameEntity& mainEntity, uint32_t vid, bool isAuto);
    bool KeepsReservedSkill(const IGameEntity& mainEntity, uint32_t vid);
    bool MayClick(); // true at most once a second
    void SendClickActorPacket(const IGameEntity& mainEntity, const IGameEntity& entity);

    void Reserve(EnumTouchMode mode, uint32_t vid);
    void RefreshTouch();
    void ProcessReservedSkill(IGameEntity& mainEntity);
    void ProcessReservedItem(IGameEntity& mainEntity);
    void ProcessReservedActor(IGameEntity& mainEntity);
    void ProcessReservedShop(IGameEntity& mainEntity);
    void GiveUp(IGameEntity& mainEntity);
    bool GoesAround(IGameEntity& mainEntity, glm::vec3 goal); // false = go straight on

    static float GetRotationInScene(const IGameEntity& mainEntity, float screenRotation);
    float GetStickRotation() const;
    bool IsSteeredByKeys() const { return _isUp || _isDown || _isLeft || _isRight; }
    void AttackAsAsked();
    // Null if it can't be attacked.
    static Ref<IGameEntity> VictimOf(const IGameEntity& mainEntity, const Ref<IGameEntity>& chosen);
    void AttackWithBow(IGameEntity& mainEntity);
    void JoyStickAttack(IGameEntity& mainEntity);

    bool FindSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot,
                         Ref<IGameEntity>& target);
    bool CheckSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot,
                          Ref<IGameEntity>& target);
    void TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const;
    void AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill,
                         const MetaData::SkillData& data) const;

    void AutoAttack(IGameEntity& mainEntity);
    void HuntTowards(IGameEntity& mainEntity, glm::vec3 goal, const Ref<IGameEntity>& victim, float near);
    void AutoAttackSkill(IGameEntity& mainEntity);
    bool KnowsSkills(IGameEntity& mainEntity, std::span<const int32_t> slots);
    void AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs);
    void StopAutoPlay(IGameEntity& mainEntity, std::string_view reason);
    void AutoFish(const IGameEntity& mainEntity);

    uint32_t _targetVID = 0, _inGuildAreaId = 0;
    double _targetEndTime = 0; // ElapsedTimer seconds; until then only a forced target change is accepted
    bool _isAutoPlay = false;
    StuckRecovery _stuckRecovery;
    bool _runsOn = false; // auto-hunt runs in a direction, until it is told to stop

    ReservedAction _reserved;
    uint32_t _autoAttackTargetVID = 0;
    bool _isSmtMov = false; // the last tap acts; a single tap only selects
    bool _isProcessingEmotion = false;
    std::array<EnumMouseButtonFunction, MBT_NUM> _mouseButtonFunctions{MBF_SMART, MBF_CAMERA, MBF_CAMERA};
    bool _isUp = false, _isDown = false, _isLeft = false, _isRight = false, _isAtkKey = false;
    bool _owesBlow = false;        // the button was pressed, but the attack hasn't followed yet
    double _awaitsWeaponUntil = 0; // game time; attack if a weapon replaces the pickaxe before
    double _clickActorNextTCPTime = 0, _lastCancelTime = 0;                 // ElapsedTimer seconds
    double _nextInteractionTime = 0, _guildAreaNotifyTimer = 0;             // seconds since start
    double _lastPetPickCheck = 0, _lastClickTime = 0, _nextFishingTime = 0; // game time
    bool _isConsumingStamina = false;
    float _currentStamina = 0, _consumeStaminaPerSec = 0;

    MallUrlParameters _mallUrlParameters;
    bool _isHorseCalled = false;
    struct AwaitedHorse
    {
        double Until = -1; // game time
        bool Rode = false;
        std::optional<uint32_t> SkillSlot; // skill tapped while waiting
    };
    AwaitedHorse _horse;
};
}
