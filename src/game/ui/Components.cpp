#include "ui/Components.h"
#include "core/TextureManager.h"
#include "ui/PanelMenu.h"
#include "ui/PanelModal.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/UIDialog.h"
#include "ui/UIQuestionDialog.h"
#include "ui/controls/ActionButtons.h"
#include "ui/controls/ButtonAutoAttack.h"
#include "ui/controls/ScreenEffects.h"
#include "ui/controls/StatusBoards.h"
#include "ui/logic/UILogicButton.h"
#include "ui/logic/UILogicHelper.h"
#include "ui/logic/UILogicProgressBar.h"
#include "ui/logic/UILogicRuvekSocket.h"
#include "ui/logic/UILogicSlotList.h"
#include "ui/logic/WindowManager.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/DragThreshold.h"
#include "ui/slots/MouseController.h"
#include "ui/slots/UIGridSlotList.h"
#include "ui/toolkit/GridSlots.h"
#include "ui/toolkit/SmallWidgets.h"

namespace GameMain
{
void RegisterDialogs()
{
    using namespace UI::Dialogs;
    RegisterComponent<PanelMenu>("PanelMenu");
    RegisterComponent<PanelModal>("PanelModal");
    RegisterComponent<PopupMain>("PopupMain");
    RegisterComponent<UIQuestionDialog>("UIQuestionDialog");
    RegisterComponent<UIDialog>("UIDialog");
    RegisterComponent<PopupDialogInfo>("PopupDialogInfo");
    RegisterComponent<PopupDialogMoney>("PopupDialogMoney");
    RegisterComponent<PopupDialogPassword>("PopupDialogPassword");
    RegisterComponent<PopupDialogChangePassword>("PopupDialogChangePassword");
    RegisterComponent<PopupDialogGuildDeclareWar>("PopupDialogGuildDeclareWar");
    RegisterComponent<PopupDialogSelectGrade>("PopupDialogSelectGrade");
}

void RegisterControls()
{
    RegisterComponent<ButtonAutoAttack>("ButtonAutoAttack");
    RegisterComponent<ButtonAutoTarget>("ButtonAutoTarget");
    RegisterComponent<ButtonPickCloseItem>("ButtonPickCloseItem");
    RegisterComponent<ButtonEmoticon>("ButtonEmoticon");
    RegisterComponent<ButtonQuickbarLock>("ButtonQuickbarLock");
    RegisterComponent<ButtonRide>("ButtonRide");
    RegisterComponent<UICharacterBoard>("UICharacterBoard");
    RegisterComponent<UICharacterXPBar>("UICharacterXPBar");
    RegisterComponent<PanelTimer>("PanelTimer");
    RegisterComponent<PanelScreenEffect>("PanelScreenEffect");
    RegisterComponent<PanelPrimaryNotification>("PanelPrimaryNotification");
    RegisterComponent<TextScrollingEffect>("TextScrollingEffect");
    RegisterComponent<TextScrollAdapter>("TextScrollAdapter");
    RegisterComponent<UIShaderShineEffect>("UIShaderShineEffect");
    RegisterComponent<LoadingScreen>("LoadingScreen");
    RegisterComponent<SplashScreen>("SplashScreen");
}

void RegisterSlots()
{
    RegisterComponent<UILogicText>("UILogicText");
    RegisterComponent<UILogicImage>("UILogicImage");
    RegisterComponent<UILogicRuvekSocket>("UILogicRuvekSocket");
    RegisterComponent<UILogicButton>("UILogicButton");
    RegisterComponent<UILogicSlotButton>("UILogicSlotButton");
    RegisterComponent<UILogicCoverButton>("UILogicCoverButton");
    RegisterComponent<UILogicAnimatedImage>("UILogicAnimatedImage");
    RegisterComponent<UILogicProgressBar>("UILogicProgressBar");
    RegisterComponent<UILogicInput>("UILogicInput");
    RegisterComponent<UILogicQuestItem>("UILogicQuestItem");
    RegisterComponent<UILogicSlot>("UILogicSlot");
    RegisterComponent<UILogicSlotList>("UILogicSlotList");
    RegisterComponent<UILogicGridSlotList>("UILogicGridSlotList");
    RegisterComponent<SlotFace>("SlotFace");
    RegisterComponent<UISlot>("UISlot");
    RegisterComponent<UISlotTouchHandler>("UISlotTouchHandler");
    RegisterComponent<UISlotList>("UISlotList");
    RegisterComponent<UIGridSlotList>("UIGridSlotList");
    RegisterComponent<DragThreshold>("DragThreshold");
}

void RegisterToolkit()
{
    RegisterComponent<UI::UIScaleAspectSwitcher>("UIScaleAspectSwitcher");
    RegisterComponent<UI::LocalizedTooltipStringViewer>("LocalizedTooltipStringViewer");
    RegisterComponent<UI::UIAutoClick>("UIAutoClick");
    RegisterComponent<UI::UIImageSpinner>("UIImageSpinner");
    RegisterComponent<UI::TogglePanel>("TogglePanel");
    RegisterComponent<UI::OnGameobjectDisabled>("OnGameobjectDisabled");
    RegisterComponent<GridSlots>("GridSlots");
    RegisterComponent<Slot>("Slot");
    RegisterComponent<SlotBase>("SlotBase");
}

void OpenWindowSystems()
{
    static TextureManager textures;
    if (!TextureManager::Instantiated()) TextureManager::Create(textures);
    if (!Singleton<UpdateManager>::Instantiated()) Object::Create("UpdateManager")->Add<UpdateManager>();
    if (!WindowManager::Instantiated()) Object::Create("WindowManager")->Add<WindowManager>();
    if (!MouseController::Instantiated()) Object::Create("MouseController")->Add<MouseController>();
}
}
