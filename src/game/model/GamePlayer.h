#pragma once
#include "core/Constants.h"
#include "core/Singleton.h"
#include "model/MallUrlParameters.h"
#include "model/PlayerRecords.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include <map>
#include <optional>
#include <set>

namespace Platform
{
enum class Key : uint8_t;
}

namespace GameMain
{
class IActorEvent;
class IFlyEventHandler;
class IGameEntity;
enum EnumEffect : uint32_t;
namespace MetaData
{
struct SkillData;
}

// What the server has told about the character that is being played. The session writes it, screens and the world read it.
// It lives as long as the application; a disconnect empties it. One source file for each feature.
//
// Numbers outside their range change nothing and read as 0, false or an empty entry.
class GamePlayer : public Singleton<GamePlayer>
{
public:
    GamePlayer();
    void Clear();             // before a map loads: nothing is held or pending
    void ClearPlayerStatus(); // after a disconnect: points, items, quick slots, skills, pets

    // ---- who it is (GamePlayer.cpp)
    uint32_t GetMainCharacterIndex() const { return _mainCharacterIndex; } // VID, 0 = none
    void SetMainCharacterIndex(uint32_t vid);
    bool IsMainCharacterIndex(uint32_t vid) const { return vid == _mainCharacterIndex; }
    Ref<IGameEntity> GetMainActor() const { return FindActor(_mainCharacterIndex); }
    static Ref<IGameEntity> FindActor(uint32_t vid);
    static Ref<IGameEntity> FindShop(uint32_t shopId);
    void NotifyDeletingCharacterInstance(uint32_t vid);

    const std::string& GetName() const { return _name; }
    void SetName(std::string_view name); // without white space around it
    uint32_t GetRace() const { return _race; }
    void SetRace(uint32_t race) { _race = race; }
    const MallUrlParameters& GetMallUrlParameters() const { return _mallUrlParameters; }
    void SetMallUrlParameters(MallUrlParameters parameters) { _mallUrlParameters = std::move(parameters); }
    bool IsHorseCalled() const { return _isHorseCalled; }
    void SetHorseCalled(bool isCalled) { _isHorseCalled = isCalled; }
    static bool IsObserverMode() { return false; }                            // nobody only watches yet
    uint32_t GetInGuildAreaId() const { return _inGuildAreaId; }              // 0xFFFFFFFF outside of any
    static bool RegisterEffect(EnumEffect type, const std::string& fileName); // so that it shows without a delay

    int32_t BlockMode = 0; // 1 exchange, 2 party, 4 guild, 8 whisper, 16 friend, 32 party request
    bool EnableTutorial = true, QuickbarLock = false;
    bool EnableQuickItemCompass = true, EnableQuickItemBraveryCape = true, EnableMiniChat = true; // preferences of the same names

    static inline IActorEvent* MainActorEvents = nullptr;            // hears what the main character's actor does
    static inline int32_t (*ViewRangeOfShops)() = [] { return 16; }; // 0: the player wants to see none
    static inline bool (*RegisterEffectCache)(const std::string& fileName) = [](const std::string&) { return false; };

    // ---- points (GamePlayerPoints.cpp)
    int32_t GetStatus(int32_t type) const; // EnumPointTypes
    void SetStatus(int32_t type, int32_t value);
    int64_t GetGoldAmount() const { return GetStatus(POINT_GOLD); }
    void SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower, int32_t addPower);
    int32_t GetEvadeRate() const;
    int32_t GetHitRate() const;
    int32_t GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const; // from these three
    int32_t GetLevelAtk() const { return int32_t(int64_t(GetStatus(POINT_LEVEL)) * 2); }
    int32_t GetStatAtk() const;
    static int32_t GetWeaponAtk(int32_t weaponPower) { return int32_t(int64_t(weaponPower) * 2); }
    int32_t GetRaceStat() const;

    // ---- items (GamePlayerItems.cpp). A plain cell is one of the bag.
    void SetItemData(ItemPos pos, const GameItemData& item); // number 0 empties the cell
    void SetItemCount(ItemPos pos, uint8_t count);
    void SetItemRuvekSocket(ItemPos pos, int32_t socket, uint64_t ruvekNumber);
    void SetItemAttribute(ItemPos pos, int32_t index, uint8_t type, int16_t value);
    GameItemData* GetItemData(ItemPos pos);
    const GameItemData* GetItemData(ItemPos pos) const;
    const GameItemData* GetItemData(EnumWindow window, uint16_t cell) const { return GetItemData(ItemPos(window, cell)); }
    uint32_t GetItemIndex(ItemPos pos) const; // its number
    uint32_t GetItemIndex(int32_t cell) const { return GetItemIndex(ItemPos(cell)); }
    uint32_t GetItemFlags(ItemPos pos) const;
    uint32_t GetItemFlags(int32_t cell) const { return GetItemFlags(ItemPos(cell)); }
    uint32_t GetItemCount(ItemPos pos) const;
    uint32_t GetItemCount(int32_t cell) const { return GetItemCount(ItemPos(cell)); }
    bool IsEquipItemInSlot(ItemPos pos) const;
    std::span<const GameItemData> GetItems() const { return _status._items; } // the bag and all that is worn
    bool HasEmptyInventorySlot() const;                                       // also true for an empty cell of equipment
    uint32_t GetItemCountById(uint32_t itemId) const;                         // in the bag
    uint32_t GetInventoryItemCount(uint32_t itemId) const;                    // in the bag and worn

    // The first one in the bag: its cell and the item, or none.
    using FoundItem = std::pair<int32_t, const GameItemData*>;
    FoundItem GetItemById(uint32_t itemId) const;
    FoundItem GetItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const;
    bool IsAnyItemById(uint32_t itemId) const { return GetItemById(itemId).second; }
    bool IsAnyItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const { return GetItemByIdAndSocket0(itemId, socket0).second; }
    uint32_t GetCountItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const; // cells, not pieces

    static bool IsEquipmentSlot(ItemPos pos) { return pos.IsEquipCell(); }
    static bool IsEquipmentSlot(int32_t cell) { return IsEquipmentSlot(ItemPos(cell)); }
    static bool IsCostumeSlot(ItemPos pos) { return pos.Cell >= Costume_Slot_Start && pos.Cell <= Costume_Slot_End; }
    static bool IsBeltInventorySlot(ItemPos pos) { return pos.IsBeltInventoryCell(); }
    static bool IsInventorySlot(ItemPos pos) { return pos.IsValidCell() && !pos.IsEquipCell(); }

    // ---- whether an item can be used on another one (GamePlayerRefine.cpp). Only the server decides.
    uint32_t GetItemRuvekSocket(ItemPos pos, int32_t socket) const; // EnumRuvekSocketType, or the number of the stone in it
    uint32_t GetItemRuvekSocket(int32_t cell, int32_t socket) const { return GetItemRuvekSocket(ItemPos(cell), socket); }
    PlayerItemAttribute GetItemAttribute(ItemPos pos, int32_t index) const;
    PlayerItemAttribute GetItemAttribute(int32_t cell, int32_t index) const { return GetItemAttribute(ItemPos(cell), index); }
    EnumRefineStatus CanRefine(uint32_t scrollId, int32_t cell) const;
    EnumAttachRuvekStatus CanAttachRuvek(uint32_t stoneId, int32_t cell) const;
    bool CanDetach(uint32_t scrollId, int32_t cell) const;
    bool CanUnlock(uint32_t keyId, ItemPos pos) const;
    int64_t GetItemSellPrice(ItemPos pos, uint32_t count = 0) const; // 0 = all pieces
    int64_t GetItemSellPrice(int32_t cell) const { return GetItemSellPrice(ItemPos(cell)); }

    // ---- quick slots (GamePlayerQuickSlots.cpp). The server answers a request with a packet that changes them.
    void AddQuickSlot(int32_t index, EnumSlotType type, uint8_t position);
    void DeleteQuickSlot(int32_t index) { AddQuickSlot(index, SLOT_TYPE_NONE, 0); }
    void MoveQuickSlot(int32_t source, int32_t target); // the two change places
    int32_t GetQuickPageIndex() const { return _status._quickPageIndex; }
    int32_t LocalQuickSlotIndexToGlobalQuickSlotIndex(int32_t local) const { return local + GetQuickPageIndex() * QuickPageSize; }
    QuickSlot GetGlobalQuickSlotData(int32_t index) const;
    QuickSlot GetLocalQuickSlotData(int32_t index) const { return GetGlobalQuickSlotData(index); } // of the whole bar, in spite of its name
    bool RequestUseGlobalQuickSlot(int32_t index);                                                 // 0 to 31
    void RequestUseLocalQuickSlot(int32_t index);                                                  // 0 to 7
    void RequestAddLocalQuickSlot(int32_t local, EnumSlotType type, uint8_t position);
    void RequestAddToEmptyLocalQuickSlot(EnumSlotType type, uint8_t position);
    void RequestMoveGlobalQuickSlotToLocalQuickSlot(int32_t globalIndex, int32_t local);
    void RequestDeleteGlobalQuickSlot(int32_t index);
    bool HandleQuickSlot(QuickSlot slot);

    // ---- skills (GamePlayerSkills.cpp), slots 0 to 254
    void ClearSkillData(bool isAll);
    void SetSkill(int32_t slotIndex, int32_t skillIndex);
    void SetSkillLevel(int32_t skillIndex, uint8_t grade, uint8_t level); // the level as the server counts, through all grades
    std::optional<int32_t> GetSkillSlotIndex(int32_t skillIndex) const;
    const SkillInstance& GetSkill(uint32_t slot) const;
    int32_t GetSkillIndex(uint32_t slot) const { return GetSkill(slot).Index; }
    int32_t GetSkillGrade(uint32_t slot) const { return GetSkill(slot).Grade; }
    int32_t GetSkillLevel(uint32_t slot) const { return GetSkill(slot).Level; }
    bool IsSkillActive(uint32_t slot) const { return GetSkill(slot).IsActive; } // a toggle skill that is switched on
    float GetSkillCurrentEfficientPercentage(uint32_t slot) const { return GetSkill(slot).CurEfficientPercentage; }
    float GetSkillNextEfficientPercentage(uint32_t slot) const { return GetSkill(slot).NextEfficientPercentage; }
    static EnumSkillType GetSkillType(int32_t skillIndex);
    static int32_t GetSkillPower(uint8_t level); // percent
    static float GetSkillPowerByLevel(int32_t level);
    void RefreshQuickSlotSkills(int32_t slot) const;
    void ActivateSkillSlot(int32_t slot);
    void DeactivateSkillSlot(int32_t slot);
    void SetComboSkillFlag(bool flag);
    void RunCoolTime(uint32_t slot);
    bool IsSkillCoolTime(uint32_t slot) const;
    float GetSkillCoolTime(uint32_t slot) const { return GetSkill(slot).CoolTime; }
    float GetSkillElapsedCoolTime(uint32_t slot) const;
    void SetAffect(EnumAffect affect);
    void ResetAffect(EnumAffect affect);
    void ClearAffects();
    static std::optional<int32_t> AffectIndexToSkillIndex(EnumAffect affect);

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
    void NotifyCharacterUpdate(uint32_t vid);
    void NotifyCharacterDead(uint32_t vid);
    void NotifyChangePKMode();

    // The nearest one, if there is one in reach.
    void PickCloseEnemy(bool isAuto, float range, bool isOnlyPC);
    void PickCloseMine(bool isAuto, float range);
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
    void OnPressGround(IGameEntity& mainEntity, glm::vec3 position);
    void OnClickGround(IGameEntity& mainEntity, glm::vec3 position);
    void SendClickShopPacket(const IGameEntity& shop);
    void SendClickItemPacket(uint32_t itemVid);

    // ---- the pending action (GamePlayerReserved.cpp), carried out by Update
    void ClearReservedAction() { _reserved.Mode = TM_NONE, _reserved.VID = 0; }
    void ReserveClickActor(uint32_t vid) { Reserve(TM_ACTOR, vid); }
    void ReserveClickShop(uint32_t vid) { Reserve(TM_SHOP, vid); }
    void ReserveClickItem(uint32_t itemVid) { Reserve(TM_ITEM, itemVid); }
    void ReserveClickGround() { Reserve(TM_POSITION, 0); } // the next update drops it
    void ReserveUseSkill(uint32_t vid, uint32_t slotIndex, float skillRange);
    bool IsReservedUseSkill(uint32_t slotIndex) const { return GetReservedMode() == TM_USE_SKILL && _reserved.SkillSlotIndex == slotIndex; }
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
    static float GetMouseDirRotation(float screenX, float screenY); // from 0 to 1, from the lower left
    static float CameraRotationToCharacterRotation(glm::vec3 character, glm::vec3 camera);
    bool MoveToDirection(float screenRotation);
    bool MoveToMouseScreenDirection();
    void Stop();
    bool CanMove() const;

    // ---- attacking (GamePlayerAttack.cpp)
    void SetAttackKeyState(bool isPress) { _isAtkKey = isPress; } // while it is held, each update attacks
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
    void AutoPlay();
    void Fishing(); // casts the line, or pulls it
    bool CancelFishing();
    bool UseFishBait();

    // ---- party, kept through a disconnect (GamePlayerParty.cpp)
    void AppendPartyMember(uint32_t pid, std::string name);
    void LinkPartyMember(uint32_t pid, uint32_t vid);
    void UnlinkPartyMember(uint32_t pid);
    void UpdatePartyMemberInfo(uint32_t pid, EnumPartyRole state, uint8_t hpPercentage);
    void UpdatePartyMemberAffect(uint32_t pid, uint8_t affectSlotIndex, int16_t affectNumber);
    void RemovePartyMember(uint32_t pid);
    void ExitParty();
    const std::map<uint32_t, PartyMemberInfo>& GetPartyMembers() const { return _partyMemberMap; } // by PID
    const PartyMemberInfo* GetPartyMember(uint32_t pid) const { return FindIn(_partyMemberMap, pid); }
    bool IsPartyMemberByVID(uint32_t vid) const { return PartyMemberVIDToPID(vid).has_value(); }
    bool IsPartyMemberByName(std::string_view name) const;
    bool IsSamePartyMember(uint32_t vid1, uint32_t vid2) const { return IsPartyMemberByVID(vid1) && IsPartyMemberByVID(vid2); }
    std::optional<uint32_t> PartyMemberPIDToVID(uint32_t pid) const;
    std::optional<uint32_t> PartyMemberVIDToPID(uint32_t vid) const;

    // ---- others, seen from the player (GamePlayerRelations.cpp)
    void RememberChallengeEntity(uint32_t vid);
    void RememberRevengeEntity(uint32_t vid);
    void RememberCantFightEntity(uint32_t vid) { _listCantFightEntity.insert(vid); }
    void ForgetEntity(uint32_t vid);
    bool IsChallengeEntity(uint32_t vid) const { return _listChallengeEntity.contains(vid); }
    bool IsRevengeEntity(uint32_t vid) const { return _listRevengeEntity.contains(vid); }
    bool IsCantFightEntity(uint32_t vid) const { return _listCantFightEntity.contains(vid); }

    void AddPet(PetInfo pet) { _pets.push_back(std::move(pet)); }
    void RemovePet(uint32_t vid); // the first with this VID
    void ClearPet() { _pets.clear(); }
    bool HasPet() const { return !_pets.empty(); }
    bool HasPickPet() const { return FindPickPet(); }
    const PetInfo* FindPickPet() const;
    Ref<IGameEntity> FindPickPetActor() const;

    bool IsPVPEntity(uint32_t vid) const;
    bool IsSameEmpire(uint32_t vid) const;
    float GetCharacterDistance(uint32_t vid) const; // -1 without one of the two
    EnumPkMode GetPkMode() const;
    std::pair<uint8_t, int16_t> GetAlignmentData() const; // grade and alignment
    uint32_t GetGuildId() const;                          // 0xFFFFFFFF without a main character
    std::string GetGuildName() const;                     // empty while unknown

private:
    struct PlayerStatus
    {
        std::array<GameItemData, Inventory_Count> _items;
        std::array<GameItemData, DragonSoul_Inventory_Count> _dragonSoulItems;
        std::array<QuickSlot, QuickSlotCount> _quickSlots;
        std::array<SkillInstance, SKILL_MAX_NUM> _skills;
        std::array<int32_t, POINT_MAX_NUM> _points{};
        int32_t _quickPageIndex = 0; // nothing turns the page yet
    };

    void ReadPreferences();
    void UpdateBattleStatus();
    void ReleaseTarget(IGameEntity& mainActor);
    Ref<IGameEntity> GetTargetEntity(bool isDead) const;
    std::optional<int32_t> FindToggleSlot(EnumAffect affect) const;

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

    void Reserve(EnumTouchMode mode, uint32_t vid) { _reserved.Mode = mode, _reserved.VID = vid; }
    void RefreshTouch();
    void ProcessReservedSkill(IGameEntity& mainEntity);
    void ProcessReservedItem(IGameEntity& mainEntity);
    void ProcessReservedActor(IGameEntity& mainEntity);
    void ProcessReservedShop(IGameEntity& mainEntity);
    void GiveUp(IGameEntity& mainEntity);
    bool IsUsingChargeSkill(const IGameEntity& mainEntity) const;

    static float GetRotationInScene(const IGameEntity& mainEntity, float screenRotation);
    float GetStickRotation() const;
    void AttackWithBow(IGameEntity& mainEntity);
    void JoyStickAttack(IGameEntity& mainEntity);

    bool FindSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot, Ref<IGameEntity>& target);
    bool CheckSkillTarget(IGameEntity& mainEntity, const MetaData::SkillData& data, uint32_t slot, Ref<IGameEntity>& target);
    void TurnToSkillTarget(IGameEntity& mainEntity, Ref<IGameEntity> target, uint32_t slot) const;
    void AddSkillTargets(IGameEntity& mainEntity, const IGameEntity& target, const SkillInstance& skill, const MetaData::SkillData& data) const;

    void AutoAttack(IGameEntity& mainEntity);
    void AutoAttackSkill(IGameEntity& mainEntity);
    bool KnowsSkills(IGameEntity& mainEntity, std::span<const int32_t> slots);
    void AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs);
    void StopAutoPlay(IGameEntity& mainEntity, std::string_view reason);
    void AutoFish(const IGameEntity& mainEntity);

    PlayerStatus _status;
    int32_t _weaponMinPower = 0, _weaponMaxPower = 0, _weaponMinMagicPower = 0, _weaponMaxMagicPower = 0, _weaponAddPower = 0;
    uint32_t _mainCharacterIndex = 0, _race = 0, _targetVID = 0, _inGuildAreaId = 0;
    double _targetEndTime = 0; // client's clock; before it only a forced change of the target is taken
    bool _isAutoPlay = false;

    ReservedAction _reserved;
    uint32_t _autoAttackTargetVID = 0;
    bool _isSmtMov = false; // the last tap was one that acts
    bool _isProcessingEmotion = false;
    std::array<EnumMouseButtonFunction, MBT_NUM> _mouseButtonFunctions{MBF_SMART, MBF_CAMERA, MBF_CAMERA};
    bool _isUp = false, _isDown = false, _isLeft = false, _isRight = false, _isAtkKey = false;
    double _clickActorNextTCPTime = 0, _lastCancelTime = 0;                 // client's clock
    double _nextInteractionTime = 0, _guildAreaNotifyTimer = 0;             // seconds since start
    double _lastPetPickCheck = 0, _lastClickTime = 0, _nextFishingTime = 0; // game time
    bool _isConsumingStamina = false;
    float _currentStamina = 0, _consumeStaminaPerSec = 0;

    std::string _name;
    MallUrlParameters _mallUrlParameters;
    bool _isHorseCalled = false;
    std::map<int32_t, int32_t> _skillSlots; // by skill
    std::map<uint32_t, PartyMemberInfo> _partyMemberMap;
    std::set<uint32_t> _listChallengeEntity, _listRevengeEntity, _listCantFightEntity;
    std::vector<PetInfo> _pets;
};
}
