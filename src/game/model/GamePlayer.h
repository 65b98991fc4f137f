#pragma once
#include "core/Angles.h"
#include "core/Singleton.h"
#include "model/HuntingDetour.h"
#include "model/MallUrlParameters.h"
#include "model/PlayerSkills.h"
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

// The character that is being played, and its control: taps, keys and the quick bar become targets, walks, blows and requests. What
// the server has told about it stands in the classes below: PlayerCharacter, PlayerCompany, PlayerItems, PlayerSkills. The session writes
// it, screens and the world read it. It lives as long as the application; a disconnect empties it. One source file for each feature.
//
// Numbers outside their range change nothing and read as 0, false or an empty entry.
class GamePlayer : public Singleton<GamePlayer>, public PlayerSkills
{
public:
    GamePlayer();
    void Clear();             // before a map loads: nothing is held or pending
    void ClearPlayerStatus(); // after a disconnect: points, items, quick slots, skills, pets

    // ---- about it (GamePlayer.cpp)
    const MallUrlParameters& GetMallUrlParameters() const { return _mallUrlParameters; }
    void SetMallUrlParameters(MallUrlParameters parameters) { _mallUrlParameters = std::move(parameters); }
    bool IsHorseCalled() const { return _isHorseCalled; }
    void SetHorseCalled(bool isCalled) { _isHorseCalled = isCalled; }
    void AwaitHorse() { _horse = {Clock::Time() + 1.5, IsMountingHorse(), {}}; } // he has pressed its button, and can't again before
    bool AwaitsHorse() const { return Clock::Time() < _horse.Until && IsMountingHorse() == _horse.Rode; }
    static bool IsObserverMode() { return false; }                            // nobody only watches yet
    static bool IsOpenPrivateShop() { return false; }                         // shops are open without him, see GameOfflineShop
    uint32_t GetInGuildAreaId() const { return _inGuildAreaId; }              // 0xFFFFFFFF outside of any
    static bool RegisterEffect(EnumEffect type, const std::string& fileName); // so that it shows without a delay

    int32_t BlockMode = 0; // 1 exchange, 2 party, 4 guild, 8 whisper, 16 friend, 32 party request
    bool EnableTutorial = true, QuickbarLock = false;
    bool EnableQuickItemCompass = true, EnableQuickItemBraveryCape = true, EnableMiniChat = true; // preferences of the same names

    static inline int32_t (*ViewRangeOfShops)() = [] { return 16; }; // 0: the player wants to see none
    static inline bool (*RegisterEffectCache)(const std::string& fileName) = [](const std::string&) { return false; };

    // ---- what a quick slot does (GamePlayerQuickSlots.cpp)
    bool RequestUseGlobalQuickSlot(int32_t index); // 0 to 31
    void RequestUseLocalQuickSlot(int32_t index);  // 0 to 7
    bool HandleQuickSlot(QuickSlot slot);

    // ---- each frame (GamePlayerUpdate.cpp); the main screen calls it
    void Update();
    void StartStaminaConsume(int32_t consumePerSec, int32_t currentStamina);
    void StopStaminaConsume(int32_t currentStamina);
    void NotifyDeadMainCharacter() { ClearAutoAttackTargetActorID(); }
    bool IsMountingHorse() const;

    // ---- target (GamePlayerTarget.cpp)
    void SetTarget(uint32_t vid, bool forceChange); // the current one again releases the player's own character only
    void ClearTarget();
    bool ChangeTargetToPickedInstance(); // false: nobody has been picked
    bool IsTarget() const { return _targetVID != 0; }
    bool IsSameTargetVID(uint32_t vid) const { return vid == _targetVID; }
    uint32_t GetTargetVID() const { return _targetVID; }
    Ref<IGameEntity> GetTargetEntity() const { return FindActor(_targetVID); }
    Ref<IGameEntity> GetDeadTargetEntity() const { return GetTargetEntity(true); }
    Ref<IGameEntity> GetAliveTargetEntity() const { return GetTargetEntity(false); }
    void SetTargetVID(uint32_t vid) { _targetVID = vid; } // tells nobody
    // He has another body: he has mounted, or put on a mask.
    void NotifyCharacterAnew(uint32_t vid);
    void NotifyCharacterUpdate(uint32_t vid);
    void NotifyCharacterDead(uint32_t vid);
    void NotifyChangePKMode();

    // The nearest one, if there is one in reach.
    bool PickCloseEnemy(bool isAuto, float range, bool isOnlyPC);
    void PickCloseMine(bool isAuto, float range);
    static constexpr float FetchRange = 15; // what lies farther away stays there
    static constexpr float BiteRange = 5;   // monsters bite from up to 4: whoever is as near comes before those farther off
    void PickCloseItem();
    void PickCloseMoney();
    float GetPickableDistance() const { return IsMountingHorse() ? 1.5f : 1; }

    // ---- taps, and what follows from them (GamePlayerControl.cpp). They mean what CharacterManager has picked last.
    void SetTouchState(EnumTouchState state, bool isAuto);
    bool SetMouseState(EnumMouseButtonType type, EnumMouseButtonState state); // false: there is no such button
    bool SetMouseFunc(EnumMouseButtonType type, EnumMouseButtonFunction function);
    EnumMouseButtonFunction GetMouseFunc(EnumMouseButtonType type) const { return type < MBT_NUM ? _mouseButtonFunctions[type] : MBF_SMART; }
    void OnClickActor(IGameEntity& mainEntity, uint32_t vid);
    void OnDoubleClickActor(IGameEntity& mainEntity, uint32_t vid, bool isAuto);
    void OnDoubleClickItem(IGameEntity& mainEntity, uint32_t itemVid);
    static bool GetPickedItemId(uint32_t& id); // of the ground item under the pointer
    void OnPressGround(IGameEntity& mainEntity, glm::vec3 position);
    void OnClickGround(IGameEntity& mainEntity, glm::vec3 position);
    void OnPressScreen(IGameEntity&) { MoveToMouseScreenDirection(); } // and nothing is pending any more
    void SendClickShopPacket(const IGameEntity& shop);
    void SendClickItemPacket(uint32_t itemVid);

    // ---- the pending action (GamePlayerReserved.cpp), carried out by Update
    void ClearReservedAction() { _reserved = {}; }
    void ReserveClickActor(uint32_t vid) { Reserve(TM_ACTOR, vid); }
    void ReserveClickShop(uint32_t vid) { Reserve(TM_SHOP, vid); }
    void ReserveClickItem(uint32_t itemVid) { Reserve(TM_ITEM, itemVid); }
    void ReserveClickGround() { Reserve(TM_POSITION, 0); } // the next update drops it
    void ReserveUseSkill(uint32_t vid, uint32_t slotIndex, float skillRange);
    bool IsReservedUseSkill(uint32_t slotIndex) const { return GetReservedMode() == TM_USE_SKILL && _reserved.SkillSlotIndex == slotIndex; }
    void ReserveProcess_DoubleClickActor(); // only chooses him
    uint32_t GetReservedVID() const { return _reserved.VID; }
    EnumTouchMode GetReservedMode() const { return _reserved.Mode; }
    void SetAutoAttackTargetActorID(uint32_t vid) { _autoAttackTargetVID = vid; } // fought until it is dead
    void ClearAutoAttackTargetActorID() { _autoAttackTargetVID = 0; }

    void SetNextInteractionTime(float seconds) { _nextInteractionTime = Clock::RealTime() + seconds; }
    double GetNextInteractionTime() const { return _nextInteractionTime; }
    bool IsInteractionCooldown() const { return Clock::RealTime() < _nextInteractionTime; } // no characters may be addressed

    // ---- emotions (GamePlayerEmotions.cpp)
    void HandleEmotion(uint32_t emotionId);
    void StartEmotionProcess(); // one for two, until it ends
    void EndEmotionProcess() { _isProcessingEmotion = false; }
    bool IsProcessingEmotion() const { return _isProcessingEmotion; }
    bool IsActingEmotion() const;

    // ---- moving (GamePlayerMovement.cpp). Directions of the screen: degrees, 0 up, 90 to the right.
    bool JoystickDown = false, JoystickWalk = false, JoystickDragging = false, JoystickAttacking = false;
    float JoystickAngle = 0, JoystickAttackAngle = 0; // radians, 0 to the right, counter-clockwise; an angle of exactly 0 is none
    void SetJoystickDragging(bool dragging);
    bool JoyStickMovement();
    void SetSingleDIKKeyState(Key key, bool isPress);
    void SetSingleDirKeyState(EnumDirection direction, bool isPress);
    void SetMultiDirKeyState(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMultiKeyDirRotation(bool isLeft, bool isRight, bool isUp, bool isDown);
    static float GetMouseDirRotation(float screenX, float screenY);                         // from 0 to 1, from the lower left
    static float GetDegreeFromDirection(EnumKeyboard_UD upDown, EnumKeyboard_LR leftRight); // these turn the other way: 90 is left
    static float GetDegreeFromPosition2(float startX, float startY, float endX, float endY) { return GetDegreeFromPosition(endX - startX, endY - startY); }
    static float CameraRotationToCharacterRotation(glm::vec3 character, glm::vec3 camera);
    void ChangeLead(); // the thumb comes to the stick or leaves it
    bool MoveToDirection(float screenRotation);
    bool MoveToMouseScreenDirection();
    void Stop();
    bool CanMove() const;

    // ---- attacking (GamePlayerAttack.cpp)
    void SetAttackKeyState(bool isPress);          // while it is held, each update attacks
    static void SetAttackKeyPressed(bool isPress); // during what a press or its end does; the connection knows
    void Attack();
    bool CanAttack() const;
    bool CanShot(const IGameEntity& mainEntity, const IGameEntity& target) const; // tells why not
    bool HasEnoughArrow() const;                                                  // tells when not
    bool CheckShortArrow(const MetaData::SkillData& skill) const;

    // ---- using skills (GamePlayerSkillUse.cpp)
    bool ClickSkillSlot(uint32_t slotIndex);
    bool UseSkill(uint32_t slotIndex);             // false also when it is switched off, or has to wait until the player is near enough
    bool UseCurrentSkill() { return UseSkill(0); } // nobody chooses another one yet
    bool CanUseSkill() const;
    bool CheckSpecialSkill(int32_t skillIndex); // true: it isn't used like others
    bool CheckSkillUsable(uint32_t slotIndex);  // tells why not
    bool CheckShortLife(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool CheckShortMana(const SkillInstance& skill, const MetaData::SkillData& data) const;
    bool HasItem(uint32_t itemId) const;                              // anywhere
    float GetSkillTargetRange(const MetaData::SkillData& data) const; // 0 or less: any distance
    bool ProcessEnemySkillTargetRange(IGameEntity& mainEntity, const IGameEntity& target, const MetaData::SkillData& data, uint32_t slotIndex);
    void SendUseSkill(uint32_t slotIndex, uint32_t targetVid);

    // ---- hunting by itself (GamePlayerAutoHunt.cpp), fishing (GamePlayerFishing.cpp)
    bool IsAutoPlay() const { return _isAutoPlay; }
    void SetAutoPlay(bool isAutoPlay);
    bool HuntsThroughGate() const; // it has led him into one
    void AutoPlay();
    void Fishing(); // casts the line, or pulls it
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
    bool MayClick(); // once a second
    void SendClickActorPacket(const IGameEntity& mainEntity, const IGameEntity& entity);

    void Reserve(EnumTouchMode mode, uint32_t vid);
    void RefreshTouch();
    void ProcessReservedSkill(IGameEntity& mainEntity);
    void ProcessReservedItem(IGameEntity& mainEntity);
    void ProcessReservedActor(IGameEntity& mainEntity);
    void ProcessReservedShop(IGameEntity& mainEntity);
    void GiveUp(IGameEntity& mainEntity);
    bool GoesAround(IGameEntity& mainEntity, glm::vec3 goal); // false: straight on

    static float GetRotationInScene(const IGameEntity& mainEntity, float screenRotation);
    float GetStickRotation() const;
    bool IsLedByKeys() const { return _isUp || _isDown || _isLeft || _isRight; }
    void AttackAsAsked();
    static Ref<IGameEntity> VictimOf(const IGameEntity& mainEntity, const Ref<IGameEntity>& chosen); // none if it is a friend or a smith
    void AttackWithBow(IGameEntity& mainEntity);
    void JoyStickAttack(IGameEntity& mainEntity);

    bool FindSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot, Ref<IGameEntity>& target);
    bool CheckSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot, Ref<IGameEntity>& target);
    void TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const;
    void AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill, const MetaData::SkillData& data) const;

    void AutoAttack(IGameEntity& mainEntity);
    void HuntTowards(IGameEntity& mainEntity, glm::vec3 goal, const Ref<IGameEntity>& victim, float near);
    void AutoAttackSkill(IGameEntity& mainEntity);
    bool KnowsSkills(IGameEntity& mainEntity, std::span<const int32_t> slots);
    void AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs);
    void StopAutoPlay(IGameEntity& mainEntity, std::string_view reason);
    void AutoFish(const IGameEntity& mainEntity);

    uint32_t _targetVID = 0, _inGuildAreaId = 0;
    double _targetEndTime = 0; // client's clock; before it only a forced change of the target is taken
    bool _isAutoPlay = false;
    HuntingDetour _detour;
    bool _runsOn = false; // hunting, in a direction, until somebody stops him

    ReservedAction _reserved;
    uint32_t _autoAttackTargetVID = 0;
    bool _isSmtMov = false; // the last tap was one that acts
    bool _isProcessingEmotion = false;
    std::array<EnumMouseButtonFunction, MBT_NUM> _mouseButtonFunctions{MBF_SMART, MBF_CAMERA, MBF_CAMERA};
    bool _isUp = false, _isDown = false, _isLeft = false, _isRight = false, _isAtkKey = false;
    bool _owesBlow = false;                                                 // the attack button has been pressed since the last update
    double _awaitsWeaponUntil = 0;                                          // it has been pressed with a pickaxe in hand, far from any vein
    double _clickActorNextTCPTime = 0, _lastCancelTime = 0;                 // client's clock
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
        std::optional<uint32_t> SkillSlot; // tapped meanwhile
    };
    AwaitedHorse _horse;
};
}
