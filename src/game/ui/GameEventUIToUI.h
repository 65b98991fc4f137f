#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "core/Items.h"
#include "core/Singleton.h"
#include "locale/Languages.h"
#include "runtime/Clock.h"
#include <functional>

namespace GameMain
{
struct ChatLine;
enum class EnumMainMenu : int32_t;
enum class EnumSubMenu : int32_t;
enum EnumUpgradeStoneType : int32_t;
enum EnumUpgradeEnchantType : int32_t;

// What concerns only the screens among themselves, told by one of them, the session or the player's model.
class GameEventUIToUI : public Singleton<GameEventUIToUI>
{
public:
    GameEventUIToUI()
    {
        LanguageChange = [] { return Instantiated() ? &Instance().EventLanguageChange : nullptr; };
    }

    BUS_EVENT(EventOnConnectFailure, OnConnectFailure)
    BUS_EVENT(EventNotify, OnNotify, std::string /*message*/)
    BUS_EVENT(EventLanguageChange, OnLanguageChange)
    BUS_EVENT(EventOnExit, OnExit)
    BUS_EVENT(EventOnLoginFailure, OnLoginFailure, std::string /*errorCode*/, bool /*isBlocked*/, std::string /*reason*/, uint32_t /*time*/)
    BUS_EVENT(EventOnLoginSuccess, OnLoginSuccess)
    BUS_EVENT(EventOnLoginStart, OnLoginStart)
    BUS_EVENT(EventOnCreateFailure, OnCreateFailure, int32_t /*errorCode*/)
    BUS_EVENT(EventOnChangeName, OnChangeName, uint32_t /*pid*/, std::string /*name*/)
    BUS_EVENT(EventOnDeleteSuccess, OnDeleteSuccess, uint8_t /*index*/, uint32_t /*vid*/)
    BUS_EVENT(EventOnDeleteFailure, OnDeleteFailure)
    BUS_EVENT(EventOnCreateSuccess, OnCreateSuccess)
    BUS_EVENT(EventOnCharacterSelect, OnCharacterSelect)
    BUS_EVENT(EventOnEmpireSelect, OnEmpireSelect)
    BUS_EVENT(EventOnLoading, OnLoading)
    BUS_EVENT(EventOnHandShake, OnHandShake)
    BUS_EVENT(EventAddAffect, AddAffect, EnumAffect /*elementType*/, EnumPointTypes /*elementPointIdxApplyOn*/, int32_t /*elementApplyValue*/,
              int32_t /*elementDuration*/)
    BUS_EVENT(EventOpenQuestWindow, OpenQuestWindow, EnumQuestSkin /*skin*/, int32_t /*index*/, uint32_t /*vid*/)
    Delegate<bool /*bEnable*/> EventDisplayJoystickEffect; // nobody raises it
    BUS_EVENT(EventRefreshQuickSlot, OnRefreshQuickSlot, int32_t /*quickSlotIndex*/)
    Delegate<std::string /*message*/> EventCannotUseSkill;
    void OnCannotUseSkill(int32_t /*characterIndex*/, const std::string& message) const { EventCannotUseSkill(message); }
    BUS_EVENT(EventUseSkill, OnUseSkill, uint32_t /*skillSlotIndex*/, float /*coolTime*/)
    BUS_EVENT(EventVisibleMainUI, OnEventVisibleMainUI, bool /*isVisible*/)
    BUS_EVENT(EventCloseAllPopup, OnEventCloseAllPopup)
    BUS_EVENT(EventShowMapName, OnEventShowMapName, std::string /*mapName*/, float /*x*/, float /*y*/)
    BUS_EVENT(EventInfoMessage, OnInfoMessage, std::string /*message*/)
    BUS_EVENT(EventErrorMessage, OnErrorMessage, std::string /*message*/)
    BUS_EVENT(EventPopupOpen, OnEventPopupOpen, EnumMainMenu /*mainMenu*/, EnumSubMenu /*subMenu*/)
    BUS_EVENT(EventPopupClose, OnEventPopupClose)
    BUS_EVENT(EventChattingMessageReceived, OnEventChattingMessageReceived, ChatLine /*chatLine*/, bool /*isSilent*/)
    BUS_EVENT(EventTouchUp, OnTouchUp)
    BUS_EVENT(EventOpenRuvekAttachDialog, OpenRuvekAttachDialog, int32_t /*srcItemSlotPos*/, int32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventQuickbarLock, QuickbarLock)
    BUS_EVENT(EventQuickbarEdit, QuickbarEdit, uint8_t /*quickSlotId*/)
    Delegate<std::string /*message*/> EventCannotAttack;
    void OnCannotAttack(int32_t /*characterIndex*/, const std::string& message) const { EventCannotAttack(message); }
    Delegate<std::string /*message*/> EventCannotShot;
    void OnCannotShot(int32_t /*characterIndex*/, const std::string& message) const { EventCannotShot(message); }
    BUS_EVENT(EventCannotMining, OnCannotMining)
    BUS_EVENT(EventSetSkill, OnSetSkill, int32_t /*skillIndex*/)
    BUS_EVENT(EventPartySelectMember, OnPartySelectMember, uint32_t /*pid*/)
    BUS_EVENT(EventPartyUnSelectMember, OnPartyUnSelectMember)
    BUS_EVENT(EventShowDialog, OnShowDialog, std::string /*message*/, std::function<void()> /*okAction*/, std::function<void()> /*cancelAction*/)
    BUS_EVENT(EventReceiveGold, OnReceiveGold, int32_t /*goldAmount*/)
    BUS_EVENT(EventShowUpgradeRefine, OnShowUpgradeRefine, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeStone, OnShowUpgradeStone, EnumUpgradeStoneType /*stoneType*/, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeEnchant, OnShowUpgradeEnchant, EnumUpgradeEnchantType /*enchantType*/, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgrade, OnShowUpgrade, uint32_t /*srcItemSlotPos*/)
    BUS_EVENT(EventEventTradeItemSelected, OnEventTradeItemSelected)
    BUS_EVENT(EventShowChatAction, ShowChatAction, std::string /*characterName*/, EnumChatType /*type*/, std::string /*message*/, UtcTime /*time*/,
              uint32_t /*hash*/)
    BUS_EVENT(EventReportRequestGeneral, ReportRequestGeneral, std::string /*characterName*/, EnumChatType /*type*/, std::string /*message*/, UtcTime /*time*/,
              uint32_t /*hash*/)
    BUS_EVENT(EventReportRequestWhisper, ReportRequestWhisper, std::string /*characterName*/)
    BUS_EVENT(EventServerInfo_ReceivedItem, OnServerInfo_ReceivedItem, uint32_t /*itemId*/, uint32_t /*itemCount*/, uint32_t /*socket0*/)
    BUS_EVENT(EventMiniChatEnableChanged, OnMiniChatEnableChanged, bool /*enabled*/)
    BUS_EVENT(EventShowRewardView, ShowRewardView, std::string /*title*/, std::vector<GameItemData> /*rewards*/, bool /*rewardEffect*/, std::string /*message*/)
    BUS_EVENT(EventShowItemView, ShowItemView, GameItemData /*item*/)

    // Left by the intro scene for the main scene, which runs it once its views stand.
    std::function<void()> ActionMainSceneLoaded;

    // Called by the session at these moments; no screen needs them.
    void RefreshStatus() const {}
    void Refresh() const {}
    void OnEnterGame() const {}
    void OnEventLoadingSliderComplete() const {}
};
}
