#include "ui/Dropdown.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Panel.h"
#include "ui/ScrollArea.h"
#include "ui/Signs.h"
#include "ui/Toggle.h"
#include <algorithm>
#include <fmt/format.h>

namespace Platform
{
namespace
{
constexpr float RowHeight = 56;
constexpr int RowsShown = 6;
constexpr int Above = 30000; // over all windows

Ref<Object> Make(const char* name, Ref<Object> parent, std::string_view place)
{
    const auto made = Object::Create(name, parent);
    Rectangle::On(*made).Read(place);
    return made;
}

struct Closer final : Component, ClickHandler // a press beside the list
{
    void PointerClick(const PointerEvent&) override
    {
        if (list) list->Close();
    }
    Ref<Dropdown> list;
};

struct Option final : Component, ClickHandler
{
    void PointerClick(const PointerEvent&) override
    {
        const auto chosen = list;
        if (!chosen) return;
        chosen->Close();
        chosen->Set(index);
    }
    Ref<Dropdown> list;
    int index = 0;
};

struct Check final : Graphic // at the right of the chosen option
{
    void Draw(Painter& painter) override
    {
        const glm::vec2 middle(Area().max.x - 29, Area().Centre().y);
        DrawSign(painter, "check", {middle - 11.0f, middle + 11.0f}, painter.Ground());
    }
};
}

void Dropdown::Attached()
{
    Button::Attached();
    Make("Text", Host(), "fill 23 0 56 0")->Add<Label>()->SetBold(true);
}

void Dropdown::FieldsSet() { Choose(_index, false); }

void Dropdown::SetOptions(std::vector<std::string> options)
{
    _options = std::move(options);
    Choose(_index, false);
}

void Dropdown::Choose(int index, bool tell)
{
    index = std::clamp(index, 0, std::max(0, int(_options.size()) - 1));
    const bool isOther = std::exchange(_index, index) != index;
    Show();
    if (isOther && tell) Changed(index);
}

void Dropdown::Show()
{
    const auto child = Host()->Find("Text");
    if (const auto label = child ? child->Get<Label>() : Ref<Label>()) label->SetText(_options.empty() ? "" : _options[size_t(_index)]);
}

void Dropdown::PointerClick(const PointerEvent&)
{
    Click();
    if (!TakesInput()) return;
    if (IsOpen()) Close();
    else Open();
}

void Dropdown::Deactivated()
{
    Button::Deactivated();
    Close();
}

void Dropdown::Open()
{
    if (_list || _options.empty()) return;
    const Ref<Dropdown> self = *this;
    _list = Make("Options", Host(), "fill");
    const auto canvas = _list->Add<Canvas>();
    canvas->OverrideOrder = true;
    canvas->SortingOrder = Above;
    const auto around = Make("Beside", _list, "10000x10000");
    around->Add<Blank>();
    around->Add<Closer>()->list = self;

    const int shown = std::min(int(_options.size()), RowsShown);
    const auto frame = Make("Frame", _list, fmt::format("bottom 0 {} *x{}", -(6 + 14 + RowHeight * float(shown)), 14 + RowHeight * float(shown)));
    frame->Add<Panel>()->Style = "list";
    const auto view = Make("View", frame, "fill 7");
    view->Add<ScrollArea>();
    const auto rows = Make("Rows", view, fmt::format("top *x{}", RowHeight * float(_options.size())));
    for (int i = 0; i < int(_options.size()); ++i)
    {
        const auto row = Make("Option", rows, fmt::format("top 0 {} *x{}", RowHeight * float(i), RowHeight));
        const auto panel = row->Add<Panel>();
        panel->Style = "option";
        if (i == _index) panel->State = "chosen", row->Add<Check>();
        const auto option = row->Add<Option>();
        option->list = self;
        option->index = i;
        const auto label = Make("Text", row, "fill 19 0 56 0")->Add<Label>();
        label->SetBold(true);
        label->SetText(_options[size_t(i)]);
    }
}

void Dropdown::Draw(Painter& painter)
{
    Button::Draw(painter);
    const glm::vec2 middle(Area().max.x - 32, Area().Centre().y);
    DrawSign(painter, IsOpen() ? "up" : "down", {middle - 9.0f, middle + 9.0f}, Ground());
}
}
