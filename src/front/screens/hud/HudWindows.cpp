#include "screens/hud/HudWindows.h"
#include "screens/hud/PanelHUD.h"
#include "screens/hud/PanelMiniMap.h"

namespace GameMain
{
void AddNameAndMapWindows(MainWindows& main)
{
    main.AddPanel<PanelHUD>(MainCanvas::CanvasHud);
    main.AddPanel<PanelMiniMap>(MainCanvas::Canvas);
    // The scene has a label for the name of the map, which belongs on the small map.
    if (const Ref<Object> name = main.GetCanvas(MainCanvas::Canvas)->Find("Place/TextMapName"))
        name->SetParent(main.Get<PanelMiniMap>().Host(), false);
    main.OnButton("ButtonToggleMinimap", [&main] {
        PanelMiniMap& map = main.Get<PanelMiniMap>();
        map.SetCanvasEnabled(!map.IsCanvasEnabled());
    });
}
}
