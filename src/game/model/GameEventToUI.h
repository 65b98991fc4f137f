#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "core/ItemPos.h"
#include "core/Singleton.h"
#include "session/Phases.h"
#include <functional>
#include <glm/vec2.hpp>

namespace VuriZaz
{
struct RefineTable;
struct EquipmentItemSet;
enum EnumWhisperType : uint8_t;
}

namespace GameMain
{
class IGameEntity;
class GroundItem;
class EntityHUD;
enum class EnumMessengerGroup : uint8_t;

// What the model tells the screens. A screen subscribes with itself as owner and redraws when it is told; to change
// something it sends a request to the server.
class GameEventToUI : public Singleton<GameEventToUI>
{
public:
    Delegate<> EventJoystickStartAutoMove; // nobody raises it
    Delegate<> EventJoystickReset;         // nobody raises it
    BUS_EVENT(EventSceneLoadComplete, SceneLoadComplete, bool /*result*/)
    BUS_EVENT(EventGuildBuildingClose, OnGuildBuildingClose)
    BUS_EVENT(EventChangeResolution, OnEventChangeResolution)
    BUS_EVENT(EventFishingWrongPlace, OnFishingWrongPlace)
    BUS_EVENT(EventClearAffects, ClearAffects)
    BUS_EVENT(EventSetAffect, SetAffect, EnumAffect /*affect*/)
    BUS_EVENT(EventResetAffect, ResetAffect, EnumAffect /*affect*/)
    BUS_EVENT(EventActivateSkillSlot, ActivateSkillSlot, int32_t /*slotIndex*/)
    BUS_EVENT(EventDeactivateSkillSlot, DeactivateSkillSlot, int32_t /*slotIndex*/)
    DelegateR<Ref<EntityHUD>, Ref<IGameEntity>> EventCreateEntityHUD;
    Ref<EntityHUD> CreateEntityHUD(Ref<IGameEntity> entity) const { return EventCreateEntityHUD(entity); }
    BUS_EVENT(EventDeleteEntityHUD, DeleteEntityHUD, int32_t /*vid*/)
    BUS_EVENT(EventCloseTargetBoardIfDifferent, CloseTargetBoardIfDifferent, uint32_t /*vid*/)
    BUS_EVENT(EventSetHPTargetBoard, SetHPTargetBoard, uint32_t /*vid*/, uint8_t /*percent*/)
    BUS_EVENT(EventCloseTargetBoard, CloseTargetBoard)
    BUS_EVENT(EventRefreshTargetBoardByVID, RefreshTargetBoardByVID, uint32_t /*vid*/)
    BUS_EVENT(EventRefreshTargetBoardByName, RefreshTargetBoardByName, std::string /*name*/)
    BUS_EVENT(EventGameOver, GameOver)
    BUS_EVENT(EventServerCommand, ServerCommand, std::string /*command*/)
    BUS_EVENT(EventCloseRestartWindow, CloseRestartWindow)
    BUS_EVENT(EventShowCostumeTransfer, ShowCostumeTransfer)
    BUS_EVENT(EventHideMainUI, OnEventHideMainUI, bool /*isVisible*/)
    BUS_EVENT(EventReceiveInfoMessage, OnReceiveInfoMessage, std::string /*message*/)
    BUS_EVENT(EventReceiveNoticeMessagee, OnReceiveNoticeMessage, std::string /*message*/)
    BUS_EVENT(EventReceiveBigNoticeMessage, OnReceiveBigNoticeMessage, std::string /*message*/)
    BUS_EVENT(EventChangePkMode, OnChangePkMode)
    BUS_EVENT(EventRefreshStamina, RefreshStamina)
    BUS_EVENT(EventRefreshHp, RefreshHp)
    BUS_EVENT(EventRefreshSp, RefreshSp)
    BUS_EVENT(EventRefreshLevel, RefreshLevel)
    BUS_EVENT(EventRefreshStatus, RefreshStatus)
    BUS_EVENT(EventOnAddGroundItem, OnAddGroundItem, Ref<GroundItem> /*item*/)
    BUS_EVENT(EventOnRemoveGroundItem, OnRemoveGroundItem, uint32_t /*item*/)
    BUS_EVENT(EventOnChangeOwnershipGroundItem, OnChangeOwnershipGroundItem, uint32_t /*itemId*/, std::string /*ownerName*/)
    BUS_EVENT(EventOnMinimapTargetCreate, OnMinimapTargetCreate, uint32_t /*id*/, std::string /*targetName*/, uint32_t /*vid*/)
    BUS_EVENT(EventOnMinimapTargetDelete, OnMinimapTargetDelete, uint32_t /*id*/)
    BUS_EVENT(EventOnMinimapTargetUpdate, OnMinimapTargetUpdate, uint32_t /*id*/, glm::vec2 /*position*/)
    BUS_EVENT(EventOnEntityCreate, OnEntityCreate, Ref<IGameEntity> /*entity*/)
    BUS_EVENT(EventOnEntityDestroy, OnEntityDestroy, Ref<IGameEntity> /*entity*/)
    BUS_EVENT(EventOnMapLeave, OnMapLeave)
    BUS_EVENT(EventOnMapEnter, OnMapEnter)
    BUS_EVENT(EventOnCullChange, OnCullChange)
    BUS_EVENT(EventOnPointChange, OnPointChange, uint32_t /*vid*/, EnumPointTypes /*type*/, int32_t /*value*/, int32_t /*amount*/)
    BUS_EVENT(EventOnUpdateStatus, OnUpdateStatus)
    BUS_EVENT(EventOnUpdateAlignment, OnUpdateAlignment)
    BUS_EVENT(EventShopStart, OnShopStart, uint32_t /*vid*/)
    BUS_EVENT(EventShopEnd, OnShopEnd)
    BUS_EVENT(EventShopRefresh, OnShopRefresh)
    BUS_EVENT(EventShopError, OnShopError, std::string /*errorKey*/)
    BUS_EVENT(EventRefreshInventory, OnRefreshInventory)
    BUS_EVENT(EventHighlightItem, OnHighlightItem, EnumWindow /*window*/, uint16_t /*cell*/)
    BUS_EVENT(EventQuestReceive, OnQuestReceive, int32_t /*idx*/, std::string /*name*/, std::string /*iconType*/, std::string /*iconFile*/)
    BUS_EVENT(EventQuestClear, OnQuestClear, int32_t /*idx*/)
    BUS_EVENT(EventRefineInformation, OnRefineInformation, uint8_t /*type*/, uint8_t /*pos*/, RefineTable /*table*/)
    BUS_EVENT(EventReceiveItem, OnReceiveItem, ItemPos /*itemPos*/)
    BUS_EVENT(EventUpdateItem, OnUpdateItem, ItemPos /*itemPos*/)
    BUS_EVENT(EventLovePointUpdate, OnLovePointUpdate, uint8_t /*parserLovePoint*/)
    BUS_EVENT(EventLoveInfo, OnLoverInfo, std::string /*parserName*/, uint8_t /*parserLovePoint*/)
    BUS_EVENT(EventRemoveAffect, RemoveAffect, EnumAffect /*parserType*/, uint8_t /*parserApplyOn*/)
    BUS_EVENT(EventMallOpen, MallOpen, uint8_t /*size*/)
    BUS_EVENT(EventSafeBoxOpen, SafeBoxOpen, uint8_t /*size*/)
    BUS_EVENT(EventSafeBoxError, SafeBoxError)
    BUS_EVENT(EventSafeBoxMoneyUpdate, SafeBoxMoneyUpdate)
    BUS_EVENT(EventFishingFailure, OnFishingFailure)
    BUS_EVENT(EventFishingNotifyUnknown, OnFishingNotifyUnknown)
    BUS_EVENT(EventFishingNotify, OnFishingNotify, bool /*isFish*/, std::string /*itemName*/)
    BUS_EVENT(EventFishingSuccess, OnFishingSuccess, bool /*isFish*/, std::string /*itemName*/)
    BUS_EVENT(EventFishingStart, OnFishingStart)
    BUS_EVENT(EventPhaseChanged, OnPhaseChanged, EnumPhaseNetwork /*phase*/)
    BUS_EVENT(EventEmpireChanged, OnEmpireChange, EnumEmpire /*empireId*/)
    BUS_EVENT(EventConnectFailure, OnConnectFailure)
    BUS_EVENT(EventDisconnect, OnDisconnect, bool /*isRemote*/, bool /*force*/)
    BUS_EVENT(EventAtlasMarkRegister, OnAtlasMarkRegister, uint8_t /*type*/, uint32_t /*id*/, float /*x*/, float /*y*/)
    BUS_EVENT(EventAtlasMarkClear, OnAtlasMarkClear)
    BUS_EVENT(EventNPCListReceived, OnNPCListReceived)
    BUS_EVENT(EventExchangeStart, OnExchangeStart)
    BUS_EVENT(EventExchangeItemAdd, OnExchangeItemAdd, uint32_t /*slotIndex*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeItemDel, OnExchangeItemDel, uint32_t /*slotIndex*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeGoldAdd, OnExchangeGoldAdd, uint32_t /*goldAmount*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeAccept, OnExchangeAccept, bool /*accept*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeEnd, OnExchangeEnd)
    BUS_EVENT(EventDialogMoneyOpen, OnDialogMoneyOpen, std::function<void(uint64_t)> /*ok*/, std::function<void()> /*cancel*/, uint64_t /*cur*/,
              int64_t /*max*/)
    BUS_EVENT(EventDialogMoneyClose, OnDialogMoneyClose)
    BUS_EVENT(EventPCTargetBoard, SetPCTargetBoard, uint32_t /*vid*/, std::string /*name*/)
    BUS_EVENT(EventPartyParameter, OnPartyParameter, EnumPartyExpDistributionType /*distributeMode*/)
    BUS_EVENT(EventPartyUnlinkAllMember, OnPartyUnlinkAllMember)
    BUS_EVENT(EventPartyUnlinkMember, OnPartyUnlinkMember, uint32_t /*vid*/)
    BUS_EVENT(EventPartyLinkMember, OnPartyLinkMember, uint32_t /*pid*/, uint32_t /*vid*/)
    BUS_EVENT(EventPartyRemoveMember, OnPartyRemoveMember, uint32_t /*pid*/)
    BUS_EVENT(EventPartyUpdateMemberInfo, OnPartyUpdateMemberInfo, uint32_t /*pid*/)
    BUS_EVENT(EventPartyAddMember, OnPartyAddMember, uint32_t /*pid*/, std::string /*name*/)
    BUS_EVENT(EventPartyInvite, OnPartyInvite, uint32_t /*pid*/, std::string /*name*/)
    BUS_EVENT(EventPrivateShopOpen, PrivateShopOpen)
    BUS_EVENT(EventShowOfflineShop, ShowOfflineShop, bool /*isOwner*/, bool /*isNoShop*/)
    BUS_EVENT(EventOfflineShopRefresh, OfflineShopRefresh, bool /*isMyShop*/)
    BUS_EVENT(EventCloseOfflineShop, CloseOfflineShop)
    BUS_EVENT(EventRefreshSafeboxOfflineShop, RefreshSafeboxOfflineShop)
    BUS_EVENT(EventRefreshFilterResultOfflineShop, RefreshFilterResultOfflineShop)
    BUS_EVENT(EventRefreshQuest, RefreshQuest)
    BUS_EVENT(EventCubeOpen, CubeOpen, uint32_t /*npcId*/)
    BUS_EVENT(EventCubeClose, CubeClose)
    BUS_EVENT(EventCubeInfo, CubeInfo, uint32_t /*gold*/, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    BUS_EVENT(EventCubeSuccess, CubeSuccess, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    BUS_EVENT(EventCubeFailed, CubeFailed)
    BUS_EVENT(EventCubeResult, CubeResult, uint32_t /*npcId*/, std::string /*result*/)
    BUS_EVENT(EventCubeMaterialInfo, CubeMaterialInfo, uint32_t /*requestStartIndex*/, uint32_t /*resultCount*/, std::string /*result*/)
    BUS_EVENT(EventMessengerAdd, MessengerAdd, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerRemove, MessengerRemove, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerLogin, MessengerLogin, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerLogout, MessengerLogout, EnumMessengerGroup /*type*/, std::string /*name*/)
    BUS_EVENT(EventMessengerRefresh, MessengerRefresh, EnumMessengerGroup /*type*/)
    BUS_EVENT(EventMessengerAddFriendQuestion, MessengerAddFriendQuestion, std::string /*characterName*/)
    BUS_EVENT(EventWhisperRequest, WhisperRequest, std::string /*characterName*/)
    BUS_EVENT(EventWhisper, Whisper)
    BUS_EVENT(EventReceiveWhisper, OnReceiveWhisper, EnumWhisperType /*type*/, std::string /*from*/, std::string /*message*/)
    BUS_EVENT(EventGuildBoardCommentRefresh, OnGuildBoardCommentRefresh)
    BUS_EVENT(EventGuildInvite, OnGuildInvite, uint32_t /*guildId*/, std::string /*guildName*/)
    BUS_EVENT(EventGuildCreateRequest, OnGuildCreateRequest)
    BUS_EVENT(EventGuildWarSendDeclare, OnGuildWarSendDeclare, uint32_t /*guildId*/)
    BUS_EVENT(EventGuildWarRecvDeclare, OnGuildWarRecvDeclare, uint32_t /*guildId*/, uint32_t /*type*/)
    BUS_EVENT(EventGuildWarStart, OnGuildWarStart, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    BUS_EVENT(EventGuildWarEnd, OnGuildWarEnd, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    BUS_EVENT(EventGuildWarPoint, OnGuildWarPoint, uint32_t /*gainGuildId*/, uint32_t /*opponentGuildId*/, int32_t /*point*/)
    BUS_EVENT(EventGuildWarUpdateMemberCount, OnGuildWarUpdateMemberCount, uint32_t /*guildId1*/, int32_t /*memberCount1*/, uint32_t /*guildId2*/,
              int32_t /*memberCount2*/, int32_t /*observerCount*/)
    BUS_EVENT(EventQuestConfirm, OnQuestConfirm, uint32_t /*pid*/, std::string /*message*/, int32_t /*timeout*/)
    BUS_EVENT(EventGuildAreaEnter, OnGuildAreaEnter, uint32_t /*areaId*/)
    BUS_EVENT(EventGuildAreaExit, OnGuildAreaExit, uint32_t /*areaId*/)
    BUS_EVENT(EventLandListReceive, OnLandListReceive)
    BUS_EVENT(EventWarp, OnEventWarp, int32_t /*x*/, int32_t /*y*/)
    BUS_EVENT(EventSelectRuvekStone, OnEventSelectRuvekStone)
    BUS_EVENT(EventRemovePet, OnRemovePet)
    BUS_EVENT(EventAddPet, OnAddPet)
    BUS_EVENT(EventSelectReward, OnEventSelectReward)
    BUS_EVENT(EventAccountPhaseChanged, OnAccountPhaseChanged, uint8_t /*phase*/)
    BUS_EVENT(EventShowAutoPotionUI, ShowAutoPotionUI)
    BUS_EVENT(EventViewEquip, OnViewEquip, uint32_t /*vid*/, std::vector<EquipmentItemSet> /*equips*/)
    BUS_EVENT(EventLoadingShow, OnLoadingShow)
    BUS_EVENT(EventLoadingHide, OnLoadingHide)
};
}
