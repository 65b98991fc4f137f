#include "ui/Widgets.h"
#include "assets/AssetKinds.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "drawing/CameraShots.h"
#include "drawing/FreeLook.h"
#include "drawing/Model.h"
#include "drawing/Outline.h"
#include "drawing/Ribbon.h"
#include "drawing/Snowfall.h"
#include "drawing/Sway.h"
#include "drawing/Weather.h"
#include "land/LandColliders.h"
#include "land/LandView.h"
#include "physics/Collider.h"
#include "sound/SoundSource.h"
#include "ui/Accordion.h"
#include "ui/Animator.h"
#include "ui/Autocomplete.h"
#include "ui/BackButton.h"
#include "ui/Blank.h"
#include "ui/Calendar.h"
#include "ui/Canvas.h"
#include "ui/Dropdown.h"
#include "ui/FadeOut.h"
#include "ui/Gestures.h"
#include "ui/Image.h"
#include "ui/InputField.h"
#include "ui/Joystick.h"
#include "ui/Mirror.h"
#include "ui/Motion.h"
#include "ui/Panel.h"
#include "ui/Particles.h"
#include "ui/PlaceLabel.h"
#include "ui/ProgressBar.h"
#include "ui/ScrollBar.h"
#include "ui/Slider.h"
#include "ui/Tabs.h"
#include "ui/Toast.h"
#include "ui/Toggle.h"
#include "ui/Tooltip.h"
#include "ui/TouchPad.h"
#include "ui/WorldImage.h"
#include "web/WebView.h"

namespace Platform
{
void RegisterWidgets() // NOLINT(readability-function-size): a list
{
    AddObjectAttribute("rectangle",
                       [](std::string_view text, Object& object) { return Rectangle::GetOrAdd(object).Read(text); });

    RegisterComponent<Canvas>("Canvas");
    RegisterComponent<WebView>("WebView");
    RegisterComponent<Group>("Group");
    RegisterComponent<FadeOut>("FadeOut");
    RegisterComponent<RowLayout>("Row");
    RegisterComponent<ColumnLayout>("Column");
    RegisterComponent<GridLayout>("Grid");
    RegisterComponent<FitContent>("FitContent");
    RegisterComponent<LayoutItem>("LayoutItem");
    RegisterComponent<Mirror>("Mirror");

    RegisterComponent<Blank>("Blank");
    RegisterComponent<Panel>("Panel");
    RegisterComponent<Label>("Label");
    RegisterComponent<Image>("Image");
    RegisterComponent<Icon>("Icon");
    RegisterComponent<WorldImage>("WorldImage");
    RegisterComponent<Button>("Button");
    RegisterComponent<BackButton>("BackButton");
    RegisterComponent<Toggle>("Toggle");
    RegisterComponent<ToggleGroup>("ToggleGroup");
    RegisterComponent<Slider>("Slider");
    RegisterComponent<Dropdown>("Dropdown");
    RegisterComponent<InputField>("InputField");
    RegisterComponent<ScrollArea>("ScrollArea");
    RegisterComponent<ScrollBar>("ScrollBar");
    RegisterComponent<ProgressBar>("ProgressBar");

    RegisterComponent<Scroller>("Scroller");
    RegisterComponent<StringList>("StringList");
    RegisterComponent<StringRow>("StringRow");
    RegisterComponent<IconList>("IconList");
    RegisterComponent<IconRow>("IconRow");
    RegisterComponent<Calendar>("Calendar");
    RegisterComponent<CalendarCell>("CalendarCell");
    RegisterComponent<CalendarHeaderCell>("CalendarHeaderCell");
    RegisterComponent<Autocomplete>("Autocomplete");
    RegisterComponent<Accordion>("Accordion");
    RegisterComponent<Tabs>("Tabs");
    RegisterComponent<Tooltip>("Tooltip");

    RegisterComponent<Motion>("Motion");
    RegisterComponent<Animator>("Animator");
    RegisterComponent<PlaceLabel>("PlaceLabel");
    RegisterComponent<Toast>("Toast");
    RegisterComponent<Particles>("Particles");

    RegisterComponent<TouchPad>("TouchPad");
    RegisterComponent<TouchRegion>("TouchRegion");
    RegisterComponent<Joystick>("Joystick");
    RegisterComponent<PinchZoom>("PinchZoom");
    RegisterComponent<PitchYaw>("PitchYaw");
    RegisterComponent<RotateEffect>("RotateEffect");

    RegisterComponent<Backdrop>("Backdrop");
    RegisterComponent<Camera>("Camera");
    RegisterComponent<Shot>("Shot");
    RegisterComponent<ShotBlender>("ShotBlender");
    RegisterComponent<Framing>("Framing");
    RegisterComponent<FreeLook>("FreeLook");
    RegisterComponent<Sway>("Sway");
    RegisterComponent<ModelView>("ModelView");
    RegisterComponent<SoundSource>("SoundSource");
    RegisterComponent<TouchSound>("TouchSound");
    RegisterComponent<Weather>("Weather");
    RegisterComponent<LineView>("LineView");
    RegisterComponent<Outline>("Outline");
    LearnAssetKind<DrawnLand>(); // an asset; without this, the first land would delay a frame
    RegisterComponent<Snowfall>("Snowfall");
    RegisterComponent<Trail>("Trail");

    RegisterComponent<SphereCollider>("SphereCollider");
    RegisterComponent<CapsuleCollider>("CapsuleCollider");
    RegisterComponent<BoxCollider>("BoxCollider");
    RegisterComponent<MeshCollider>("MeshCollider");
    RegisterComponent<LandView>("LandView");
    RegisterComponent<LandColliders>("LandColliders");
}
}
