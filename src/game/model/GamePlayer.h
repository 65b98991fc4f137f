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

// The model of the local player's character, also called the main character, and its control: turns taps, keys and the
// quick bar into targets, movement, attacks and requests. The base classes hold the data from the server:
// PlayerCharacter, PlayerRelations, PlayerItems and PlayerSkills. The session writes it; screens and the world read it.
// The object lives as long as the application; a disconnect empties it. Each feature has its own source file.
//
// `mainEntity` is the character's body in the world. Slots and cells out of range are ignored and read as empty.
class GamePlayer : public Singleton<GamePlayer>, public PlayerSkills
{
public:
    GamePlayer();
    void Clear();             // called before a map loads; releases all keys, the target and the reserved action
    void ClearPlayerStatus(); // called after a disconnect; clears points, items, quick slots, skills and pets

    // ---- general state (GamePlayer.cpp)
    const MallUrlParameters& GetMallUrlParameters() const { return _mallUrlParameters; }
    void SetMallUrlParameters(MallUrlParameters parameters) { _mallUrlParameters = std::move(parameters); }
    bool IsHorseCalled() const { return _isHorseCalled; } // the horse follows the character
    void SetHorseCalled(bool isCalled) { _isHorseCalled = isCalled; }
    // Called when the player has asked the server to mount or dismount. Attacks and skills wait until that has
    // happened.
    void StartWaitingForMount();
    bool IsWaitingForMount() const;
    static bool IsObserverMode() { return false; }    // there is no observer mode yet
    static bool IsOpenPrivateShop() { return false; } // shops stay open without the player, see GameOfflineShop
    uint32_t GetInGuildAreaId() const { return _inGuildAreaId; } // guild that owns the land here; 0xFFFFFFFF = none
    // Preloads the effect. `type` is only for the log.
    static bool RegisterEffect(EnumEffect type, const std::string& fileName);

    // Requests from others that the server refuses, a sum of: 1 exchange, 2 party, 4 guild, 8 whisper, 16 friend, 32
    // party request.
    int32_t BlockMode = 0;
    bool EnableTutorial = true;
    bool QuickbarLock = false; // false = taps on the quick bar edit it
    // Stored in preferences of the same names.
    bool EnableQuickItemCompass = true, EnableQuickItemBraveryCape = true, EnableMiniChat = true;

    // Set by the application.
    static inline int32_t (*ViewRangeOfShops)() = [] { return 16; }; // 0 = shops are hidden
    static inline bool (*RegisterEffectCache)(const std::string& fileName) = [](const std::string&) { return false; };

    // ---- using quick slots (GamePlayerQuickSlots.cpp)
    bool RequestUseGlobalQuickSlot(int32_t index); // 0 to 31
    void RequestUseLocalQuickSlot(int32_t index);  // 0 to 7
    bool HandleQuickSlot(QuickSlot slot);

    // ---- updates (GamePlayerUpdate.cpp)
    void Update(); // called by the main screen each frame
    void StartStaminaConsume(int32_t consumePerSec, int32_t currentStamina);
    void StopStaminaConsume(int32_t currentStamina);
    void NotifyDeadMainCharacter() { ClearAutoAttackTargetActorID(); }
    bool IsMountingHorse() const;

    // ---- target (GamePlayerTarget.cpp)

    // Selects a target; 0 = none. Selecting the player's own character again releases it. Without `forceChange`, a
    // target that was selected a moment ago stays.
    void SetTarget(uint32_t vid, bool forceChange);
    void ClearTarget();
    bool ChangeTargetToPickedInstance(); // selects the character under the last tap; false if there is none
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

    // Act on the nearest enemy, ore vein, item or money in range. For `isAuto` see SetTouchState().
    bool PickCloseEnemy(bool isAuto, float range, bool isOnlyPC); // false if there is none
    void PickCloseMine(bool isAuto, float range);
    void PickCloseItem();
    void PickCloseMoney();
    float GetPickableDistance() const { return IsMountingHorse() ? 1.5f : 1; } // reach for items, in units
    static constexpr float MaxLootRange = 15; // units; the character doesn't run to items farther away
    // Units. Enemies this near have priority over the target, because they attack: monsters do so from up to 4.
    static constexpr float NearbyEnemyRange = 5;

    // ---- taps (GamePlayerControl.cpp). They apply to what CharacterManager has picked last.

    // With `isAuto`, an attack is repeated until the enemy is dead, and a shop in reach opens at once.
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
    void OnPressScreen(IGameEntity&) { MoveToMouseScreenDirection(); }
    void SendClickShopPacket(const IGameEntity& shop);
    void SendClickItemPacket(uint32_t itemVid); // picks the item up, or tells the player that it belongs to another one

    // ---- the reserved action (GamePlayerReserved.cpp): what the character does as soon as it is near enough. Update()
    // runs there and carries it out.
    void ClearReservedAction(); // also ends a detour on the way to it
    void ReserveClickActor(uint32_t vid) { Reserve(TM_ACTOR, vid); }
    void ReserveClickShop(uint32_t vid) { Reserve(TM_SHOP, vid); }
    void ReserveClickItem(uint32_t itemVid) { Reserve(TM_ITEM, itemVid); }
    void ReserveClickGround() { Reserve(TM_POSITION, 0); } // until the next update
    // `skillRange`: any above 0 if `vid` is the main character itself.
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

    // Until then taps on characters send nothing, for example while the player leaves the game.
    void SetNextInteractionTime(float seconds) { _nextInteractionTime = Clock::RealTime() + seconds; }
    double GetNextInteractionTime() const { return _nextInteractionTime; }
    bool IsInteractionCooldown() const { return Clock::RealTime() < _nextInteractionTime; }

    // ---- emotions (GamePlayerEmotions.cpp)
    void HandleEmotion(uint32_t emotionId);
    void StartEmotionProcess(); // an emotion for two players; blocks other actions until it ends
    void EndEmotionProcess() { _isProcessingEmotion = false; }
    bool IsProcessingEmotion() const { return _isProcessingEmotion; }
    bool IsActingEmotion() const;

    // ---- movement (GamePlayerMovement.cpp). Screen directions in degrees: 0 = up, 90 = right.

    // The stick, set by the controls. Angles are radians, counter-clockwise from the right; exactly 0 = no direction.
    bool JoystickDown = false, JoystickDragging = false;
    float JoystickAngle = 0;
    // Also set by the controls, but nothing uses them yet. The last two are those of the attack button.
    bool JoystickWalk = false, JoystickAttacking = false;
    float JoystickAttackAngle = 0;
    void SetJoystickDragging(bool dragging);
    bool JoyStickMovement(); // moves as the stick points; false if it can't move or auto-hunt runs
    void SetSingleDIKKeyState(Key key, bool isPress);
    void SetSingleDirKeyState(EnumDirection direction, bool isPress);
    void SetMultiDirKeyState(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMultiKeyDirRotation(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMouseDirRotation(float screenX, float screenY); // 0 to 1, from the lower left corner
    // Degrees counter-clockwise from up: 90 is left.
    static float GetDegreeFromDirection(EnumKeyboard_UD upDown, EnumKeyboard_LR leftRight);
    static float GetDegreeFromPosition2(float startX, float startY, float endX, float endY)
    {
        return GetDegreeFromPosition(endX - startX, endY - startY);
    }
    // Takes two positions, despite its name. Returns the rotation with which the character runs away from the camera:
    // models face backwards, see Rotation.h.
    static float CameraRotationToCharacterRotation(glm::vec3 character, glm::vec3 camera);
    void OnSteeringChanged(); // called when steering by stick or keys begins or ends
    bool MoveToDirection(float screenRotation);
    bool MoveToMouseScreenDirection();
    void Stop();
    bool CanMove() const;

    // ---- attacking (GamePlayerAttack.cpp)
    void SetAttackKeyState(bool isPress);          // each update attacks while the key or button is held
    static void SetAttackKeyPressed(bool isPress); // tells the session whether the attack button's action is running
    void Attack();
    bool CanAttack() const;
    bool CanShot(const IGameEntity& mainEntity, const IGameEntity& target) const; // tells the player why not
    bool HasEnoughArrow() const;                                                  // tells the player if not
    bool CheckShortArrow(const MetaData::SkillData& skill) const;                 // true = arrows are missing
    static bool IsUnarmedRider(const IGameEntity& mainEntity);                    // can't attack

    // ---- using skills (GamePlayerSkillUse.cpp)
    bool ClickSkillSlot(uint32_t slotIndex); // false if the skill isn't used now, but true if it waits for a mount
    // Also false if it switches a toggle skill off, or reserves the skill until its target is in range.
    bool UseSkill(uint32_t slotIndex);
    bool UseCurrentSkill() { return UseSkill(0); } // no other skill can be selected yet
    bool CanUseSkill() const;
    bool CheckSpecialSkill(int32_t skillIndex); // true if the skill was handled here
    bool CheckSkillUsable(uint32_t slotIndex);  // tells the player why not
    // True = not enough HP or SP for the skill.
    bool CheckShortLife(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool CheckShortMana(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool HasItem(uint32_t itemId) const;                              // in the bag, worn or among the dragon souls
    float GetSkillTargetRange(const MetaData::SkillData& data) const; // units; 0 or less = any distance
    bool ProcessEnemySkillTargetRange(IGameEntity& mainEntity, const IGameEntity& target,
                                      const MetaData::SkillData& data, uint32_t slotIndex);
    void SendUseSkill(uint32_t slotIndex, uint32_t targetVid); // also starts the cooldown

    // ---- auto-hunt (GamePlayerAutoHunt.cpp), fishing (GamePlayerFishing.cpp)
    bool IsAutoPlay() const { return _isAutoPlay; }
    void SetAutoPlay(bool isAutoPlay);
    bool IsAutoHuntNearGate() const; // auto-hunt is about to run through a gate to another map
    void AutoPlay();
    void Fishing();       // casts the line or pulls it in
    bool CancelFishing(); // false if the character isn't fishing
    bool UseFishBait();   // false if the player has none

private:
    void ReadPreferences();
    static void AimAt(IGameEntity& mainActor, IGameEntity& target);
    void ReleaseTarget(IGameEntity& mainActor);
    Ref<IGameEntity> GetTargetEntity(bool isDead) const; // null if the target is alive instead, or the reverse

    void ConsumeStamina();
    void UpdateAutoAttack();
    void UpdateGuildArea();
    void UpdatePetPicking();

    void OnClick(IGameEntity& mainEntity);
    void OnDoubleClick(IGameEntity& mainEntity, bool isAuto);
    void OnDoubleClickShop(IGameEntity& mainEntity, uint32_t vid, bool isAuto);
    bool TryKeepReservedSkill(const IGameEntity& mainEntity, uint32_t vid);
    bool TryStartClickCooldown(); // false while it runs; limits clicks to one a second
    void SendClickActorPacket(const IGameEntity& mainEntity, const IGameEntity& entity);

    void Reserve(EnumTouchMode mode, uint32_t vid);
    void RefreshTouch(); // carries out the reserved action and the input of stick and attack button
    void ProcessReservedSkill(IGameEntity& mainEntity);
    void ApproachSkillTarget(IGameEntity& mainEntity, const IGameEntity& target);
    bool IsWaitingForDash(const IGameEntity& mainEntity) const;
    void ProcessReservedItem(IGameEntity& mainEntity);
    void ProcessReservedActor(IGameEntity& mainEntity);
    void AttackReservedActor(IGameEntity& mainEntity, IGameEntity& victim);
    void ProcessReservedShop(IGameEntity& mainEntity);
    void StopAndCancelActions(IGameEntity& mainEntity);
    bool TryDetour(IGameEntity& mainEntity, glm::vec3 goal);

    static float GetRotationInScene(const IGameEntity& mainEntity, float screenRotation);
    float GetStickRotation() const;
    bool IsSteeredByKeys() const { return _isUp || _isDown || _isLeft || _isRight; }
    void ProcessAttackInput();
    static Ref<IGameEntity> GetIfAttackable(const IGameEntity& mainEntity, const Ref<IGameEntity>& entity); // or null
    void AttackWithBow(IGameEntity& mainEntity);
    void JoyStickAttack(IGameEntity& mainEntity);
    void AttackWithoutDirection(IGameEntity& mainEntity);
    void RunToVictim(const IGameEntity& victim);

    bool HasRidingLevel(int32_t level) const; // true also for higher grades, whose levels begin at 1 again
    void ReserveSkillAfterCurrent(IGameEntity& mainEntity, uint32_t slotIndex);
    bool UseSkillOn(IGameEntity& mainEntity, const Ref<IGameEntity>& target, const MetaData::SkillData& data,
                    uint32_t slotIndex);
    bool FindSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot,
                         Ref<IGameEntity>& target);
    bool CheckSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot,
                          Ref<IGameEntity>& target);
    void TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const;
    void AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill,
                         const MetaData::SkillData& data) const;

    void AutoAttack(IGameEntity& mainEntity);
    bool CanHunt(const IGameEntity& mainEntity, const IGameEntity& entity) const;
    Ref<IGameEntity> FindVictimToHunt(const IGameEntity& mainEntity, float range) const;
    void HuntTowards(IGameEntity& mainEntity, glm::vec3 goal, const Ref<IGameEntity>& victim, float ignoreRadius);
    void AutoAttackSkill(IGameEntity& mainEntity);
    bool EnsureSkillsLearned(IGameEntity& mainEntity, std::span<const int32_t> slots);
    void AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs);
    void AutoPick(const IGameEntity& mainEntity);
    void StopAutoPlay(IGameEntity& mainEntity, std::string_view reason);
    void AutoFish(const IGameEntity& mainEntity);

    uint32_t _targetVID = 0;           // 0 = none
    double _targetEndTime = 0;         // ElapsedTimer seconds; until then only a forced target change is accepted
    uint32_t _autoAttackTargetVID = 0; // attacked until it is dead; 0 = none
    ReservedAction _reserved;
    StuckRecovery _stuckRecovery;
    bool _isOnDetour = false; // around an obstacle, on the way to the reserved action
    // "Smart move": the last tap was a double tap. Only then the character runs to a reserved character or shop and
    // acts; after a single tap they are only selected.
    bool _isSmtMov = false;

    bool _isAutoPlay = false;
    bool _hasAutoHuntDirection = false; // auto-hunt has set a running direction, which lasts until it is stopped

    std::array<EnumMouseButtonFunction, MBT_NUM> _mouseButtonFunctions{MBF_SMART, MBF_CAMERA, MBF_CAMERA};
    bool _isUp = false, _isDown = false, _isLeft = false, _isRight = false; // held direction keys
    bool _isAtkKey = false;                                                 // the attack key or button is held
    bool _hasPendingAttack = false;   // it was pressed, but the attack hasn't followed yet
    double _weaponChangeDeadline = 0; // game time; if a weapon replaces the pickaxe before, the character attacks

    // ElapsedTimer seconds:
    double _clickActorNextTCPTime = 0; // the next click on a character or shop is sent then at the earliest
    double _lastCancelTime = 0;        // of CancelFishing()
    // Real time in seconds since the start of the program:
    double _nextInteractionTime = 0;
    double _guildAreaNotifyTimer = 0; // last update of `_inGuildAreaId`
    // Game time:
    double _lastPetPickCheck = 0;
    double _lastClickTime = 0; // last automatic pickup
    double _nextFishingTime = 0;

    bool _isProcessingEmotion = false; // see StartEmotionProcess()
    bool _isConsumingStamina = false;
    float _currentStamina = 0, _consumeStaminaPerSec = 0;
    uint32_t _inGuildAreaId = 0; // 0 = not checked yet
    MallUrlParameters _mallUrlParameters;

    bool _isHorseCalled = false;
    struct MountWait
    {
        double EndTime = -1; // game time; the server may refuse to mount
        bool WasRiding = false;
        std::optional<uint32_t> SkillSlot; // skill to use afterwards
    };
    MountWait _mountWait;
};
}
