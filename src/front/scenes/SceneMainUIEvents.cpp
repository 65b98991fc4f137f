#include "locale/TR.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "net/packets/GCItems.h"
#include "scenes/SceneMainUI.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
#define HEAR(Bus, Event) _windows->Subscribe(&Bus::Event, #Event)

void SceneMainUI::SubscribeFirst()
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

void SceneMainUI::SubscribeBehindTheSelectionRequest()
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

// What the scene itself does. All else belongs to the windows.
void SceneMainUI::AnswerEvents()
{
    MainWindows& main = *_windows;
    main.On(&GameEventToInGame::EventMyCharacterLogin, [this] { OnMyCharacterLogin(); });
    main.On(&GameEventToInGame::EventMyCharacterDataReceived, [this](const Ref<Object>& model) { OnMyCharacterDataReceived(model); });
    main.On(&GameEventToInGame::EventQualityChange, [this](int32_t level) { OnQualityChanged(level); });
    main.On(&GameEventUIToUI::EventOnLoading, [this] { Start(*this, SelectAgain()); });
    main.On(&GameEventToUI::EventPhaseChanged, [this](EnumPhaseNetwork phase) { OnEventPhaseChanged(phase); });
    main.On(&GameEventToUI::EventConnectFailure, [this] { GoBack(); });
    main.On(&GameEventToUI::EventDisconnect, [this](bool isRemote, bool) { OnEventDisconnect(isRemote); });
    main.On(&GameEventToUI::EventOnMapEnter, [this] { OnEventOnMapEnter(); });
    main.On(&GameEventToUI::EventLoadingShow, [this] { OnEventLoadingShow(); });
    main.On(&GameEventToUI::EventLoadingHide, [this] { OnEventLoadingHide(); });
    main.On(&GameEventToUI::EventWarp, [this] { OnEventWarp(); });
    main.On(&GameEventToUI::EventServerCommand, [&main](const std::string& line) { main.HearWords(line); });
    main.On(&GameEventUIToUI::EventVisibleMainUI, [this](bool isVisible) { ToggleMainUI(isVisible); });
    main.On(&GameEventToUI::EventHideMainUI, [this](bool isHidden) { ToggleMainUI(!isHidden); });
    main.On(&GameEventUIToUI::EventPopupOpen, [&main](EnumMainMenu menu, EnumSubMenu tab) { main.OpenPopup(menu, tab); });
    main.On(&GameEventUIToUI::EventPopupClose, [] {}); // the world goes on behind the large window: nothing comes back
    AnswerQuestions();
    LoginEvents::Instance().EventOnLoginFailure.Add(*this, [this](const auto&...) { OnEventDisconnect(true); }); // refused on a journey
}

// One dialog for all messages and one for all amounts: a new question takes the place of the one before.
void SceneMainUI::AnswerQuestions()
{
    using namespace UI::Dialogs;
    MainWindows& main = *_windows;
    main.Add<PopupDialogInfo>(MainCanvas::Canvas3);
    main.Add<PopupDialogMoney>(MainCanvas::Canvas3);
    main.On(&GameEventUIToUI::EventShowDialog,
            [this](const std::string& message, const ClickAction& ok, const ClickAction& cancel) { ShowInfo(message, ok, cancel); });
    main.On(&GameEventToUI::EventDialogMoneyOpen, [&main](const std::function<void(uint64_t)>& ok, const ClickAction& cancel, uint64_t amount, int64_t most) {
        PopupDialogMoney& dialog = main.Get<PopupDialogMoney>();
        dialog.Host()->SetActive(true); // the first time its widgets wake
        dialog.Initialize(ok, cancel, amount, most);
    });
    main.On(&GameEventToUI::EventDialogMoneyClose, [&main] {
        if (main.IsOpen<PopupDialogMoney>()) main.Get<PopupDialogMoney>().Host()->SetActive(false);
    });
}

void SceneMainUI::ShowInfo(const std::string& message, const ClickAction& ok, const ClickAction& cancel)
{ _windows->Get<UI::Dialogs::PopupDialogInfo>().ShowDialog(TR::LocalizeInterface("INFO"), message, "OK", ok, cancel ? "CANCEL" : "", cancel); }
}
