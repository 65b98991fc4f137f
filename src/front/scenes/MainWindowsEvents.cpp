#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "net/packets/GCItems.h"
#include "scenes/MainWindows.h"

// The events that the HUD listens to, in this order.
namespace GameMain
{
#define HEAR(Bus, Event) Subscribe(&Bus::Event, #Event)

void MainWindows::HearFirst()
{
    HEAR(GameEventToInGame, EventMyCharacterLogin);
    HEAR(GameEventToInGame, EventMyCharacterDataReceived);
    HEAR(GameEventUIToUI, EventOnLoading);
    HEAR(GameEventToUI, EventPhaseChanged);
    HEAR(GameEventToUI, EventConnectFailure);
    HEAR(GameEventToUI, EventDisconnect);
    HEAR(GameEventToUI, EventOnMapEnter);
    HEAR(GameEventToUI, EventLoadingShow);
    HEAR(GameEventToUI, EventLoadingHide);
    HEAR(GameEventToUI, EventGameOver);

    HEAR(GameEventToUI, EventServerCommand);
    HEAR(GameEventToUI, EventSafeBoxOpen);
    HEAR(GameEventToUI, EventSafeBoxError);
    HEAR(GameEventToUI, EventMallOpen);

    HEAR(GameEventUIToUI, EventVisibleMainUI);
    HEAR(GameEventUIToUI, EventPopupOpen);
    HEAR(GameEventUIToUI, EventPopupClose);
    HEAR(GameEventUIToUI, EventAddAffect);
    HEAR(GameEventUIToUI, EventOpenQuestWindow);
    HEAR(GameEventUIToUI, EventOpenRuvekAttachDialog);
    HEAR(GameEventUIToUI, EventQuickbarEdit);
    HEAR(GameEventUIToUI, EventShowUpgrade);
    HEAR(GameEventUIToUI, EventShowUpgradeRefine);
    HEAR(GameEventUIToUI, EventShowUpgradeStone);
    HEAR(GameEventUIToUI, EventShowUpgradeEnchant);
    HEAR(GameEventUIToUI, EventShowRewardView);
    HEAR(GameEventUIToUI, EventShowItemView);
    HEAR(GameEventToUI, EventSetHPTargetBoard);
    HEAR(GameEventToUI, EventPCTargetBoard);
    HEAR(GameEventToUI, EventCloseTargetBoard);
    HEAR(GameEventToUI, EventCloseTargetBoardIfDifferent);
    HEAR(GameEventToUI, EventRefreshTargetBoardByVID);
    HEAR(GameEventToUI, EventRemoveAffect);
    HEAR(GameEventToUI, EventResetAffect);
    HEAR(GameEventToUI, EventHideMainUI);
    HEAR(GameEventToUI, EventSetAffect);
    HEAR(GameEventToUI, EventShopStart);
    HEAR(GameEventToUI, EventRefineInformation);
    HEAR(GameEventToUI, EventReceiveItem);
    HEAR(GameEventToUI, EventCubeOpen);
    HEAR(GameEventToUI, EventCubeClose);
    HEAR(GameEventToUI, EventGuildAreaEnter);
    HEAR(GameEventToUI, EventGuildAreaExit);
    HEAR(GameEventToUI, EventGuildBuildingClose);
    HEAR(GameEventToUI, EventSelectRuvekStone);
    HEAR(GameEventToUI, EventAddPet);
    HEAR(GameEventToUI, EventRemovePet);
    HEAR(GameEventToUI, EventSelectReward);
    HEAR(GameEventToUI, EventViewEquip);

    HEAR(GameEventUIToUI, EventShowDialog);
    HEAR(GameEventUIToUI, EventNotify);
    HEAR(GameEventToUI, EventMessengerAddFriendQuestion);
    HEAR(GameEventToUI, EventWhisper);
    HEAR(GameEventToUI, EventWhisperRequest);
    HEAR(GameEventToUI, EventGuildInvite);
    HEAR(GameEventToUI, EventGuildCreateRequest);

    HEAR(GameEventToUI, EventCubeFailed);
    HEAR(GameEventToUI, EventCubeInfo);
    HEAR(GameEventToUI, EventCubeResult);
    HEAR(GameEventToUI, EventCubeSuccess);
    HEAR(GameEventToUI, EventCubeMaterialInfo);
}

void MainWindows::HearRest()
{
    HEAR(GameEventUIToUI, EventShowChatAction);
    HEAR(GameEventUIToUI, EventReportRequestGeneral);
    HEAR(GameEventUIToUI, EventReportRequestWhisper);
    HEAR(GameEventUIToUI, EventMiniChatEnableChanged);
    HEAR(GameEventToUI, EventExchangeStart);
    HEAR(GameEventToUI, EventExchangeEnd);
    HEAR(GameEventToUI, EventDialogMoneyOpen);
    HEAR(GameEventToUI, EventDialogMoneyClose);
    HEAR(GameEventToUI, EventPartyInvite);
    HEAR(GameEventToUI, EventPrivateShopOpen);
    HEAR(GameEventToUI, EventShowOfflineShop);
    HEAR(GameEventToUI, EventGuildWarStart);
    HEAR(GameEventToUI, EventGuildWarEnd);
    HEAR(GameEventToUI, EventGuildWarPoint);
    HEAR(GameEventToUI, EventGuildWarRecvDeclare);
    HEAR(GameEventToUI, EventGuildWarSendDeclare);
    HEAR(GameEventToUI, EventGuildWarUpdateMemberCount);
    HEAR(GameEventToUI, EventLovePointUpdate);
    HEAR(GameEventToUI, EventLoveInfo);
    HEAR(GameEventToUI, EventQuestConfirm);
    HEAR(GameEventToUI, EventCloseRestartWindow);
    HEAR(GameEventToUI, EventShowCostumeTransfer);
    HEAR(GameEventToUI, EventWarp);
    HEAR(GameEventToUI, EventShowAutoPotionUI);
    HEAR(GameEventToInGame, EventQualityChange);
}

#undef HEAR
}
