#include "scenes/Components.h"
#include "app/Components.h"
#include "locale/LocalizedLabel.h"
#include "scenes/SceneIntro.h"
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

    RegisterComponent<PopupWebView>("PopupWebView");
    RegisterComponent<SceneIntro>("SceneIntro");
}
}
