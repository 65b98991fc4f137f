#include "ui/InputField.h"
#include "text/Encoding.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/Signs.h"
#include <algorithm>

namespace Platform
{
namespace
{
constexpr float Margin = 17;

std::string WithoutControls(std::string_view text)
{
    std::string clean;
    for (const char c : text)
        if (uint8_t(c) >= 32 && c != 127) clean += c;
    return clean;
}
}

InputField::InputField() : Widget("input") { SetMark(ClipMark); }

void InputField::Attached()
{
    Widget::Attached();
    for (const char* name : {"Text", "Placeholder"})
    {
        const auto child = Object::Create(name, Host());
        const auto label = child->Add<Label>();
        Rectangle::Of(*child)->Read("fill 17 0 17 0");
        label->SetRich(name == std::string_view("Placeholder"));
    }
    TextLabel()->SetWrap(false);
    PlaceholderLabel()->SetColour(Theme::Colour("ash"));
}

Ref<Label> InputField::TextLabel() const
{
    const auto child = Host()->Find("Text");
    return child ? child->Get<Label>() : Ref<Label>();
}

Ref<Label> InputField::PlaceholderLabel() const
{
    const auto child = Host()->Find("Placeholder");
    return child ? child->Get<Label>() : Ref<Label>();
}

void InputField::FieldsSet()
{
    _caret = Length(_value);
    SetMasked(_masked);
    Show();
}

void InputField::SetMasked(bool masked)
{
    _masked = masked;
    if (const auto label = TextLabel()) label->SetMask(masked ? U'\u2022' : 0);
}

void InputField::Show()
{
    if (const auto label = TextLabel()) label->SetText(_value);
    if (const auto placeholder = PlaceholderLabel()) placeholder->Host()->SetActive(_value.empty());
}

void InputField::Write(std::string_view text, bool tell)
{
    std::string clean = WithoutControls(text);
    if (Limit > 0) clean = Cut(clean, 0, size_t(Limit));
    if (clean == _value) return;
    _value = std::move(clean);
    _caret = std::min(_caret, Length(_value));
    Show();
    if (tell) Changed(std::string(_value)); // a copy: the handler may write
}

void InputField::Edit(size_t from, size_t removed, std::string_view added)
{
    if (ReadOnly) return;
    std::string text = Cut(_value, 0, from);
    const std::string rest = Cut(_value, from + removed);
    std::string fresh = WithoutControls(added);
    if (Limit > 0) fresh = Cut(fresh, 0, size_t(std::max<int64_t>(0, Limit - int64_t(from + Length(rest)))));
    _caret = from + Length(fresh);
    const std::string all = text + fresh + rest;
    if (all == _value) return;
    _value = all;
    Show();
    Changed(std::string(_value));
}

bool InputField::HasFocus() const
{
    const auto focus = EventSystem::Current()->Focus();
    return focus && focus.Get() == this;
}

void InputField::Focus()
{
    if (!TakesInput() || HasFocus()) return;
    _caret = Length(_value);
    if (const auto label = TextLabel()) _home = label->Place().Position();
    EventSystem::Current()->SetFocus(*this);
}

void InputField::Leave()
{
    if (HasFocus()) EventSystem::Current()->DropFocus();
}

void InputField::FocusLost()
{
    if (const auto label = TextLabel()) label->Place().SetPosition(_home); // shows the beginning again
    EndEdit(std::string(_value));
}

void InputField::PointerDown(const PointerEvent& event)
{
    Focus();
    const auto label = TextLabel();
    if (HasFocus() && label) _caret = size_t(label->LayOut().CharNear(label->Place().ScreenToLocal(event.position) - label->TopLeft()));
}

void InputField::TextTyped(std::string_view text)
{
    if (!TakesInput()) return Leave(); // no longer, since it got the focus
    Edit(_caret, 0, text);
}

void InputField::KeyTyped(Key key, bool, bool shift)
{
    if (!TakesInput()) return Leave();
    switch (key)
    {
    case Key::Backspace:
        if (_caret) Edit(_caret - 1, 1, {});
        break;
    case Key::Delete: Edit(_caret, 1, {}); break;
    case Key::Left: _caret -= _caret > 0; break;
    case Key::Right: _caret = std::min(_caret + 1, Length(_value)); break;
    case Key::Home: _caret = 0; break;
    case Key::End: _caret = Length(_value); break;
    case Key::Enter:
        Submitted(std::string(_value));
        Leave();
        break;
    case Key::Tab: FocusNeighbour(shift ? -1 : 1); break;
    case Key::Back: Leave(); break;
    default: break;
    }
}

// In the order of the layout, round what stands directly on the canvas; only to fields that a finger could reach, too.
void InputField::FocusNeighbour(int step)
{
    const auto isCanvas = [](const Ref<Object>& object) { return !object || object->Get<Canvas>(); };
    Ref<Object> panel = Host()->Parent();
    while (panel && !isCanvas(panel) && !isCanvas(panel->Parent())) panel = panel->Parent();
    if (!panel) return;
    const auto fields = panel->AllInChildren<InputField>();
    const auto self = std::ranges::find_if(fields, [this](const auto& field) { return field.Get() == this; });
    const size_t count = fields.size(), start = size_t(self - fields.begin());
    for (size_t i = 1; i < count; ++i)
    {
        InputField& next = *fields[(start + (step > 0 ? i : count - i)) % count];
        if (next.TakesInput() && !next.ReadOnly && EventSystem::Reaches(*next.Host())) return next.Focus();
    }
}

void InputField::DrawError(Painter& painter)
{
    const Rect area = Area();
    if (_reasonText != Error) _reason.Set(_reasonText = Error, Theme::TextStyle("small"), {.rich = false});
    const float inwards = Place().IsMirrored() ? 36 : -_reason.Size().x; // its sign stands at the left
    const glm::vec2 text(FromEnd(Margin) + inwards, area.Centre().y + _reason.Size().y / 2);
    painter.Text(_reason, text, Theme::Colour("bad"));
    DrawSign(painter, "excl", {{text.x - 36, area.Centre().y - 12}, {text.x - 12, area.Centre().y + 12}}, Ground());
}

// The text runs out on one side of its place while the caret would stand beyond the other.
void InputField::DrawCaret(Painter& painter, const Label& label)
{
    Object& text = *label.Host();
    const float caret = label.LayOut().CaretBefore(int(_caret)).min.x, middle = Area().Centre().y;
    const float at = text.LocalPosition().x + label.TopLeft().x + caret;
    const float home = text.LocalPosition().x - (label.Place().Position().x - _home.x);
    const float seen = home + std::clamp(at - home, label.Place().Local().min.x, label.Place().Local().max.x);
    if (seen != at) text.SetLocalPosition(text.LocalPosition() + glm::vec3(seen - at, 0, 0));
    painter.Frame(_caretLook.Of("caret", ""), {{seen + 2, middle - 13}, {seen + 4, middle + 13}});
}

void InputField::Draw(Painter& painter)
{
    Widget::Draw(painter);
    if (!Error.empty()) DrawError(painter);
    const auto label = TextLabel();
    if (label && HasFocus()) DrawCaret(painter, *label);
}
}
