#include "ui/InputField.h"
#include "machine/Device.h"
#include "runtime/Clock.h"
#include "text/Fonts.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/WidgetIcons.h"
#include <algorithm>
#include <cmath>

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

// Removes characters that no font can show.
std::string Readable(std::string_view text)
{
    std::u32string letters = ToCodePoints(text);
    std::erase_if(letters, [](char32_t letter) { return !Fonts::Have(letter); });
    return FromCodePoints(letters);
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
    MoveCaret(Length(_value), false);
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
    Select(std::min(_anchor, Length(_value)), std::min(_caret, Length(_value)));
    Show();
    if (tell) Changed(std::string(_value)); // a copy, because the handler may change the value
}

void InputField::Edit(size_t from, size_t removed, std::string_view added)
{
    if (ReadOnly) return;
    std::string text = Cut(_value, 0, from);
    const std::string rest = Cut(_value, from + removed);
    std::string fresh = WithoutControls(_masked ? std::string(added) : Readable(added));
    if (Limit > 0) fresh = Cut(fresh, 0, size_t(std::max<int64_t>(0, Limit - int64_t(from + Length(rest)))));
    MoveCaret(from + Length(fresh), false);
    const std::string all = text + fresh + rest;
    if (all == _value) return;
    _value = all;
    Show();
    Changed(std::string(_value));
}

void InputField::Select(size_t from, size_t caret)
{
    _anchor = from;
    _caret = caret;
    _caretMoved = Clock::Time();
}

void InputField::Copy() const
{
    if (!_masked && SelectionLength()) Device::Copy(Cut(_value, SelectionStart(), SelectionLength()));
}

bool InputField::HasFocus() const
{
    const auto focus = EventSystem::Current()->Focus();
    return focus && focus.Get() == this;
}

void InputField::Focus()
{
    if (!TakesInput() || HasFocus()) return;
    Select(_masked || SelectsAll ? 0 : Length(_value), Length(_value)); // a hidden text is replaced, not continued
    EventSystem::Current()->SetFocus(*this);
}

void InputField::Leave()
{
    if (HasFocus()) EventSystem::Current()->DropFocus();
}

void InputField::FocusLost()
{
    if (const auto label = TextLabel()) label->ShowBeginning();
    EndEdit(std::string(_value));
}

size_t InputField::CharNear(const PointerEvent& event) const
{
    const auto label = TextLabel();
    return label ? size_t(
                       label->LayOut().CharNear(label->GetRectangle().ScreenToLocal(event.position) - label->TopLeft()))
                 : 0;
}

std::pair<size_t, size_t> InputField::MeantBy(int presses, size_t place) const
{
    if (presses < 2) return {place, place};
    return presses == 2 && !_masked ? WordAt(_value, place) : std::pair(size_t(0), Length(_value));
}

void InputField::SelectPressed(size_t to)
{
    const auto [first, end] = MeantBy(_presses, std::min(_pressed, Length(_value))); // the text may be shorter now
    const auto [from, last] = MeantBy(_presses, to);
    from < first ? Select(end, from) : Select(first, last);
}

void InputField::PointerDown(const PointerEvent& event)
{
    constexpr double Quick = 0.5; // seconds
    const bool comes = !HasFocus();
    Focus();
    if (!HasFocus()) return;
    const size_t place = CharNear(event);
    const bool isAgain = !comes && Clock::Time() - _pressTime < Quick && MeantBy(2, place) == MeantBy(2, _pressed);
    _presses = isAgain ? _presses + 1 : 1;
    _pressed = place;
    _pressTime = Clock::Time();
    _isDragged = false;
    if (!comes || !(_masked || SelectsAll)) SelectPressed(place);
}

void InputField::PointerMove(const PointerEvent& event)
{
    if (!HasFocus() || _masked || event.pressed != Ref<Object>(*Host())) return;
    _isDragged |= EventSystem::Current()->IsDrag(event.start, event.position); // ignores the trembling of a finger
    if (_isDragged) SelectPressed(CharNear(event));
}

void InputField::LongPress(const PointerEvent&)
{
    if (_presses < 2) Select(0, Length(_value));
}

void InputField::TextTyped(std::string_view text)
{
    if (!TakesInput()) return Leave(); // disabled since it got the focus
    Edit(SelectionStart(), SelectionLength(), text);
}

void InputField::KeyTyped(Key key, bool control, bool shift)
{
    if (!TakesInput()) return Leave();
    const size_t start = SelectionStart(), selected = SelectionLength(), end = Length(_value);
    if (control) return Command(key);
    switch (key)
    {
    case Key::Backspace:
        if (selected)
            Edit(start, selected, {});
        else if (_caret)
            Edit(_caret - 1, 1, {});
        break;
    case Key::Delete: Edit(start, std::max(selected, size_t(1)), {}); break;
    case Key::Left: MoveCaret(selected && !shift ? start : _caret - (_caret > 0), shift); break;
    case Key::Right: MoveCaret(selected && !shift ? start + selected : std::min(_caret + 1, end), shift); break;
    case Key::Home: MoveCaret(0, shift); break;
    case Key::End: MoveCaret(end, shift); break;
    case Key::Enter:
        Leave();
        Submitted(std::string(_value));
        break;
    case Key::Tab: FocusNeighbour(shift ? -1 : 1); break;
    case Key::Back: Leave(); break;
    default: break;
    }
}

void InputField::Command(Key key)
{
    if (key == Key::A) Select(0, Length(_value));
    if (key == Key::C || key == Key::X) Copy();
    if (key == Key::X && !_masked) Edit(SelectionStart(), SelectionLength(), {});
    if (key == Key::V) Edit(SelectionStart(), SelectionLength(), Device::Copied());
}

// Moves the focus to the next (1) or previous (-1) field in the same panel, in the order of the layout. Skips fields
// that a finger couldn't reach. A panel is what stands directly on the canvas.
void InputField::FocusNeighbour(int step)
{
    const auto isCanvas = [](const Ref<Object>& object) { return !object || object->Get<Canvas>(); };
    Ref<Object> panel = Host()->Parent();
    while (panel && !isCanvas(panel) && !isCanvas(panel->Parent()))
        panel = panel->Parent();
    if (!panel) return;
    const auto fields = panel->AllInChildren<InputField>();
    const auto self = std::ranges::find_if(fields, [this](const auto& field) { return field.Get() == this; });
    const size_t count = fields.size(), start = size_t(self - fields.begin());
    for (size_t i = 1; i < count; ++i)
    {
        InputField& next = *fields[(start + (step > 0 ? i : count - i)) % count];
        if (!next.TakesInput() || next.ReadOnly || !EventSystem::IsReachable(*next.Host())) continue;
        next.Focus();
        return next.Select(0, Length(next._value));
    }
}

void InputField::DrawError(Painter& painter)
{
    const Rect area = Area();
    if (_reasonText != Error) _reason.Set(_reasonText = Error, Theme::TextStyle("small"), {.rich = false});
    // The sign is left of the text in this case, too.
    const float inwards = GetRectangle().IsMirrored() ? 36 : -_reason.Size().x;
    const glm::vec2 text(FromEnd(Margin) + inwards, area.Centre().y + _reason.Size().y / 2);
    painter.Text(_reason, text, Theme::Colour("bad"));
    DrawWidgetIcon(painter, "excl", {{text.x - 36, area.Centre().y - 12}, {text.x - 12, area.Centre().y + 12}},
                   FrameForChildren());
}

void InputField::DrawCaret(Painter& painter, Label& label)
{
    label.ShowCaret(int(_caret));
    const glm::vec3 corner = label.Host()->LocalPosition() + glm::vec3(label.TopLeft(), 0);
    const float middle = Area().Centre().y;
    const auto box = [&](float from, float to) { return Rect{{from, middle - 13}, {to, middle + 13}}; };
    const auto placeOf = [&](size_t character) { return corner.x + label.LayOut().CaretBefore(int(character)).min.x; };
    const Rect seen = label.GetRectangle().Local();
    const auto inside = [&](float x) {
        return std::clamp(x, corner.x - label.TopLeft().x + seen.min.x, corner.x - label.TopLeft().x + seen.max.x);
    };
    if (SelectionLength())
    {
        const float from = placeOf(SelectionStart()), to = placeOf(SelectionStart() + SelectionLength());
        painter.Frame(_selectionLook.Of("selection", ""), box(inside(std::min(from, to)), inside(std::max(from, to))));
    }
    constexpr double Blink = 0.5; // seconds
    if (std::fmod(Clock::Time() - _caretMoved, 2 * Blink) >= Blink) return;
    const float caret = inside(placeOf(_caret));
    painter.Frame(_caretLook.Of("caret", ""), box(caret + 2, caret + 4));
}

void InputField::Draw(Painter& painter)
{
    Widget::Draw(painter);
    if (!Error.empty()) DrawError(painter);
    const auto label = TextLabel();
    if (label && HasFocus()) DrawCaret(painter, *label);
}
}
