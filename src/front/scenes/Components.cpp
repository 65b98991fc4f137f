#include "scenes/Components.h"
#include "app/Components.h"
#include "controls/TouchInputController.h"
#include "controls/WorldTouch.h"
#include "locale/LocalizedLabel.h"
#include "scenes/CharacterCreatePanel.h"
#include "scenes/CharacterInfoUI.h"
#include "scenes/CharacterSelectPanel.h"
#include "scenes/CharacterStage.h"
#include "scenes/EmpireSelectPanel.h"
#include "scenes/GameInterface.h"
#include "scenes/LanguageSelect.h"
#include "scenes/MainWindows.h"
#include "scenes/PanelLoading.h"
#include "scenes/PopupWebBrowser.h"
#include "scenes/PreloadingUI.h"
#include "scenes/SceneIntro.h"
#include "scenes/SceneIntroButtons.h"
#include "scenes/SceneMainUI.h"
#include "scenes/ScenePreIntro.h"
#include "scenes/ScenePreLoad.h"
#include "scenes/Seasons.h"
#include "scenes/ServerSelectPanel.h"
#include "scenes/SideMenu.h"
#include "screens/Screens.h"
#include "ui/Components.h"
#include "ui/Widgets.h"

namespace GameMain
{
void RegisterGameComponents()
{
    Platform::RegisterWidgets();
    RegisterLocalizedWidgets();
    RegisterAppComponents();
    RegisterDialogs();
    RegisterControls();
    RegisterSlots();
    RegisterToolkit();
    RegisterItemScreens();
    RegisterCharacterScreens();
    RegisterCraftScreens();
    RegisterHudScreens();
    RegisterChatScreens();
    RegisterGroupScreens();
    RegisterQuestScreens();
    RegisterTradeScreens();
    RegisterMarketScreens();
    RegisterEventScreens();
    RegisterSettingScreens();

    RegisterComponent<BootDialog>("BootDialog");
    RegisterComponent<CharacterCreatePanel>("CharacterCreatePanel");
    RegisterComponent<HudButton>("HudButton");
    RegisterComponent<CharacterInfoUI>("CharacterInfoUI");
    RegisterComponent<CharacterSelectPanel>("CharacterSelectPanel");
    RegisterComponent<CharacterStage>("CharacterStage");
    RegisterComponent<EmpireSelectPanel>("EmpireSelectPanel");
    RegisterComponent<GameInterface>("GameInterface");
    RegisterComponent<LanguageSelect>("LanguageSelect");
    RegisterComponent<LoadingBar>("LoadingBar");
    RegisterComponent<MainWindows>("MainWindows");
    RegisterComponent<PanelClickableArea>("PanelClickableArea");
    RegisterComponent<PanelHalloween>("PanelHalloween");
    RegisterComponent<PanelLoading>("PanelLoading");
    RegisterComponent<PanelLovePoint>("PanelLovePoint");
    RegisterComponent<PanelTouch>("PanelTouch");
    RegisterComponent<PanelValentine>("PanelValentine");
    RegisterComponent<PlayerKeys>("PlayerKeys");
    RegisterComponent<PopupRevive>("PopupRevive");
    RegisterComponent<PopupReviveNew>("PopupReviveNew");
    RegisterComponent<PopupWebBrowser>("PopupWebBrowser");
    RegisterComponent<PopupWebView>("PopupWebView");
    RegisterComponent<PreloadingUI>("PreloadingUI");
    RegisterComponent<RotateAroundAxis>("RotateAroundAxis");
    RegisterComponent<SceneIntro>("SceneIntro");
    RegisterComponent<SceneIntroButtons>("SceneIntroButtons");
    RegisterComponent<SceneMainUI>("SceneMainUI");
    RegisterComponent<ScenePreIntro>("ScenePreIntro");
    RegisterComponent<ScenePreLoad>("ScenePreLoad");
    RegisterComponent<ServerSelectPanel>("ServerSelectPanel");
    RegisterComponent<SideMenu>("SideMenu");
    RegisterComponent<TouchInputController>("TouchInputController");
    RegisterComponent<UIJoyStick>("UIJoyStick");
}
}
