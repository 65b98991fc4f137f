#include "assets/Template.h"
#include "scenes/MainWindows.h"
#include "screens/settings/LayoutCustomizer.h"
#include "screens/settings/PopupGameSetting.h"
#include "screens/settings/SettingsMenu.h"
#include "ui/Group.h"

namespace GameMain
{
void AddSettingWindows(MainWindows& main)
{
    main.Add<PopupSettings>(MainCanvas::Canvas);
    main.OnButton("PanelMenu/ButtonSetting", [&main] { main.Open<PopupSettings>(); });
    main.OnButton("PanelMenu/ButtonGameSetting",
                  [&main] { main.OpenPopup(EnumMainMenu::GameSetting, EnumSubMenu::GameSetting); });
    main.AddPanel<LayoutCustomizer>(MainCanvas::CanvasLayoutCustomizer);
    main.OnButton("ButtonLayoutEdit", [&main] { main.Get<LayoutCustomizer>().SetEditing(true); });
    // The side menu opens the same settings in a window of their own, not in PopupMain.
    main.OnButton("PanelMenuSide/ButtonGameSetting", [&main] {
        main.EnableInput({MainCanvas::Canvas2}, true); // redundant: OnLoadingPhase() has enabled it already
        OpenScreen<UI::PopupGameSetting>(main.GetCanvas(MainCanvas::Canvas2)->Find("PopupList"));
    });
}
}
