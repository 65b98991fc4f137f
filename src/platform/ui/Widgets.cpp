#include "ui/Widgets.h"
#include "assets/Template.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Dropdown.h"
#include "ui/Image.h"
#include "ui/InputField.h"
#include "ui/Panel.h"
#include "ui/ProgressBar.h"
#include "ui/ScrollBar.h"
#include "ui/Slider.h"
#include "ui/Toggle.h"

namespace Platform
{
void RegisterWidgets()
{
    AddObjectAttribute("rectangle", [](std::string_view text, Object& object) { return Rectangle::On(object).Read(text); });

    RegisterComponent<Canvas>("Canvas");
    RegisterComponent<Group>("Group");
    RegisterComponent<RowLayout>("Row");
    RegisterComponent<ColumnLayout>("Column");
    RegisterComponent<GridLayout>("Grid");
    RegisterComponent<FitContent>("FitContent");
    RegisterComponent<LayoutItem>("LayoutItem");

    RegisterComponent<Blank>("Blank");
    RegisterComponent<Panel>("Panel");
    RegisterComponent<Label>("Label");
    RegisterComponent<Image>("Image");
    RegisterComponent<Icon>("Icon");
    RegisterComponent<Button>("Button");
    RegisterComponent<Toggle>("Toggle");
    RegisterComponent<ToggleGroup>("ToggleGroup");
    RegisterComponent<Slider>("Slider");
    RegisterComponent<Dropdown>("Dropdown");
    RegisterComponent<InputField>("InputField");
    RegisterComponent<ScrollArea>("ScrollArea");
    RegisterComponent<ScrollBar>("ScrollBar");
    RegisterComponent<ProgressBar>("ProgressBar");
}
}
