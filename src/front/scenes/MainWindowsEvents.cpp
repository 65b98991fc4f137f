#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "net/packets/GCItems.h"
#include "scenes/MainWindows.h"

// The events that the scene listens to, in the order of subscription.
namespace GameMain
{
#define SUBSCRIBE(Bus, Event) Subscribe(&Bus::Event, #Event)

void MainWindows::SubscribeEarlyEvents() // NOLINT(readability-function-size): a list
{
    SUBSCRIBE(GameEventToInGame, EventMyCharacterLogin);
    SUBSCRIBE(GameEventToInGame, EventMyCharacterDataReceived);
    SUBSCRIBE(GameEventUIToUI, EventOnLoading);
    SUBSCRIBE(GameEventToUI, EventPhaseChanged);
    SUBSCRIBE(GameEventToUI, EventConnectFailure);
    SUBSCRIBE(GameEventToUI, EventDisconnect);
    SUBSCRIBE(GameEventToUI, EventOnMapEnter);
    SUBSCRIBE(GameEventToUI, EventLoadingShow);
    SUBSCRIBE(GameEventToUI, EventLoadingHide);
    SUBSCRIBE(GameEventToUI, EventGameOver);

    SUBSCRIBE(GameEventToUI, EventServerCommand);
    SUBSCRIBE(GameEventToUI, EventSafeBoxOpen);
    SUBSCRIBE(GameEventToUI, EventSafeBoxError);
    SUBSCRIBE(GameEventToUI, EventMallOpen);

    SUBSCRIBE(GameEventUIToUI, EventVisibleMainUI);
    SUBSCRIBE(GameEventUIToUI, EventPopupOpen);
    SUBSCRIBE(GameEventUIToUI, EventPopupClose);
    SUBSCRIBE(GameEventUIToUI, EventAddAffect);
    SUBSCRIBE(GameEventUIToUI, EventOpenQuestWindow);
    SUBSCRIBE(GameEventUIToUI, EventOpenRuvekAttachDialog);
    SUBSCRIBE(GameEventUIToUI, EventQuickbarEdit);
    SUBSCRIBE(GameEventUIToUI, EventShowUpgrade);
    SUBSCRIBE(GameEventUIToUI, EventShowUpgradeRefine);
    SUBSCRIBE(GameEventUIToUI, EventShowUpgradeStone);
    SUBSCRIBE(GameEventUIToUI, EventShowUpgradeEnchant);
    SUBSCRIBE(GameEventUIToUI, EventShowRewardView);
    SUBSCRIBE(GameEventUIToUI, EventShowItemView);
    SUBSCRIBE(GameEventToUI, EventSetHPTargetBoard);
    SUBSCRIBE(GameEventToUI, EventPCTargetBoard);
    SUBSCRIBE(GameEventToUI, EventCloseTargetBoard);
    SUBSCRIBE(GameEventToUI, EventCloseTargetBoardIfDifferent);
    SUBSCRIBE(GameEventToUI, EventRefreshTargetBoardByVID);
    SUBSCRIBE(GameEventToUI, EventRemoveAffect);
    SUBSCRIBE(GameEventToUI, EventResetAffect);
    SUBSCRIBE(GameEventToUI, EventHideMainUI);
    SUBSCRIBE(GameEventToUI, EventSetAffect);
    SUBSCRIBE(GameEventToUI, EventShopStart);
    SUBSCRIBE(GameEventToUI, EventRefineInformation);
    SUBSCRIBE(GameEventToUI, EventReceiveItem);
    SUBSCRIBE(GameEventToUI, EventCubeOpen);
    SUBSCRIBE(GameEventToUI, EventCubeClose);
    SUBSCRIBE(GameEventToUI, EventGuildAreaEnter);
    SUBSCRIBE(GameEventToUI, EventGuildAreaExit);
    SUBSCRIBE(GameEventToUI, EventGuildBuildingClose);
    SUBSCRIBE(GameEventToUI, EventSelectRuvekStone);
    SUBSCRIBE(GameEventToUI, EventAddPet);
    SUBSCRIBE(GameEventToUI, EventRemovePet);
    SUBSCRIBE(GameEventToUI, EventSelectReward);
    SUBSCRIBE(GameEventToUI, EventViewEquip);

    SUBSCRIBE(GameEventUIToUI, EventShowDialog);
    SUBSCRIBE(GameEventUIToUI, EventNotify);
    SUBSCRIBE(GameEventToUI, EventMessengerAddFriendQuestion);
    SUBSCRIBE(GameEventToUI, EventWhisper);
    SUBSCRIBE(GameEventToUI, EventWhisperRequest);
    SUBSCRIBE(GameEventToUI, EventGuildInvite);
    SUBSCRIBE(GameEventToUI, EventGuildCreateRequest);

    SUBSCRIBE(GameEventToUI, EventCubeFailed);
    SUBSCRIBE(GameEventToUI, EventCubeInfo);
    SUBSCRIBE(GameEventToUI, EventCubeResult);
    SUBSCRIBE(GameEventToUI, EventCubeSuccess);
    SUBSCRIBE(GameEventToUI, EventCubeMaterialInfo);
}

void MainWindows::SubscribeLateEvents()
{
    SUBSCRIBE(GameEventUIToUI, EventShowChatAction);
    SUBSCRIBE(GameEventUIToUI, EventReportRequestGeneral);
    SUBSCRIBE(GameEventUIToUI, EventReportRequestWhisper);
    SUBSCRIBE(GameEventUIToUI, EventMiniChatEnableChanged);
    SUBSCRIBE(GameEventToUI, EventExchangeStart);
    SUBSCRIBE(GameEventToUI, EventExchangeEnd);
    SUBSCRIBE(GameEventToUI, EventDialogMoneyOpen);
    SUBSCRIBE(GameEventToUI, EventDialogMoneyClose);
    SUBSCRIBE(GameEventToUI, EventPartyInvite);
    SUBSCRIBE(GameEventToUI, EventPrivateShopOpen);
    SUBSCRIBE(GameEventToUI, EventShowOfflineShop);
    SUBSCRIBE(GameEventToUI, EventGuildWarStart);
    SUBSCRIBE(GameEventToUI, EventGuildWarEnd);
    SUBSCRIBE(GameEventToUI, EventGuildWarPoint);
    SUBSCRIBE(GameEventToUI, EventGuildWarRecvDeclare);
    SUBSCRIBE(GameEventToUI, EventGuildWarSendDeclare);
    SUBSCRIBE(GameEventToUI, EventGuildWarUpdateMemberCount);
    SUBSCRIBE(GameEventToUI, EventLovePointUpdate);
    SUBSCRIBE(GameEventToUI, EventLoveInfo);
    SUBSCRIBE(GameEventToUI, EventQuestConfirm);
    SUBSCRIBE(GameEventToUI, EventCloseRestartWindow);
    SUBSCRIBE(GameEventToUI, EventShowCostumeTransfer);
    SUBSCRIBE(GameEventToUI, EventWarp);
    SUBSCRIBE(GameEventToUI, EventShowAutoPotionUI);
    SUBSCRIBE(GameEventToInGame, EventQualityChange);
}

#undef SUBSCRIBE
}
