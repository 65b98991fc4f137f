#pragma once
#include "core/Enumerations.h"
#include "ui/Clicks.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain
{
void ShowEmpire(EnumEmpire empire, Image& flag, Label& name); // changes nothing for EMPIRE_NONE

// Lets a new account choose its empire.
class EmpireSelectPanel final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/EmpireSelect";

    void InitializeEmpireSelectUI();
    void Open(EnumEmpire empire); // empire: the account's; EMPIRE_NONE keeps the last choice
    EnumEmpire Chosen() const;

    void Widgets(auto&& bind)
    {
        bind("Land", _land);
        bind("EmpireSelectPanel/Atlas/A", _empires[0]);
        bind("EmpireSelectPanel/Atlas/B", _empires[1]);
        bind("EmpireSelectPanel/Atlas/C", _empires[2]);
        bind("EmpireInfoPanel/Top/EmpireText", _name);
        bind("EmpireInfoPanel/Top/EmpireImage", _flag);
        bind("EmpireInfoPanel/Middle/Bg/Scroll View/Viewport/Content/EmpireDesc", _description);
        bind("EmpireInfoPanel/ButtonSelect", ButtonSelect);
        bind("CloseBar/Close", ButtonClose);
    }
    Ref<Button> ButtonSelect, ButtonClose;

private:
    void OnEmpireSelected(EnumEmpire empire);
    Ref<Toggle> _empires[3];
    Ref<Image> _land, _flag;
    Ref<Label> _name, _description;
};
}
