#include "screens/Screens.h"
#include "screens/settings/LayoutCustomizer.h"
#include "screens/settings/PopupGameSetting.h"
#include "screens/settings/SettingsMenu.h"

namespace GameMain
{
void RegisterSettingScreens()
{
    RegisterComponent<GraphicsSettingsMenu>("GraphicsSettingsMenu");
    RegisterComponent<AudioSettingsMenu>("AudioSettingsMenu");
    RegisterComponent<CameraSettingsMenu>("CameraSettingsMenu");
    RegisterComponent<GameSettingsMenu>("GameSettingsMenu");
    RegisterComponent<InterfaceSettingsMenu>("InterfaceSettingsMenu");
    RegisterComponent<PopupSettings>("PopupSettings");
    RegisterComponent<HudGroup>("HudGroup");
    RegisterComponent<LayoutCustomizer>("LayoutCustomizer");
    RegisterComponent<UI::PopupGameSetting>("PopupGameSetting");
}
}
