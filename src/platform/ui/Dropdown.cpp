#include "ui/Dropdown.h"
#include "ui/Label.h"
#include "ui/WidgetIcons.h"
#include <algorithm>

namespace Platform
{
void Dropdown::Attached()
{
    Button::Attached();
    const auto text = Object::Create("Text", Host());
    Rectangle::GetOrAdd(*text).Read("fill 23 0 56 0"); // the arrow is at the right
    text->Add<Label>()->SetStyle("strong");
}

void Dropdown::SetOptions(std::vector<std::string> options)
{
    _options = std::move(options);
    Choose(_index, false);
}

void Dropdown::Choose(int index, bool notify)
{
    index = std::clamp(index, 0, std::max(0, int(_options.size()) - 1));
    const bool hasChanged = std::exchange(_index, index) != index;
    const auto child = Host()->Find("Text");
    if (const auto label = child ? child->Get<Label>() : Ref<Label>())
        label->SetText(_options.empty() ? "" : _options[size_t(index)]);
    if (hasChanged && notify) Changed(index);
}

void Dropdown::Open()
{
    if (_list || _options.empty()) return;
    _list = PopupList::Open(Host(), _options, _index);
    _list->Chosen.Add(*this, [this](int index) { Set(index); });
}

void Dropdown::Close()
{
    if (_list) _list->Close();
}

void Dropdown::PointerClick(const PointerEvent&)
{
    Click();
    if (TakesInput())
        Open(); // while the list is open, an invisible cover above this widget takes presses and closes it
}

void Dropdown::Deactivated()
{
    Button::Deactivated();
    Close();
}

void Dropdown::Draw(Painter& painter)
{
    Button::Draw(painter);
    const glm::vec2 middle(FromEnd(32), Area().Centre().y); // of the arrow
    DrawWidgetIcon(painter, _list ? "up" : "down", {middle - 9.0f, middle + 9.0f}, FrameForChildren());
}
}
