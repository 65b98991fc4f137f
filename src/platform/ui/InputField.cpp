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
constexpr float Margin = 17; // units between the text and the edges, as in Attached()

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
    std::erase_if(letters, [](char32_t letter) { return !Fonts::HasCharacter(letter); });
    return FromCodePoints(letters);
}
}

InputField::InputField() : Widget("input") { SetTypeFlags(ClipFlag); }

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
    UpdateLabels();
}

void InputField::SetMasked(bool masked)
{
    _masked = masked;
    if (const auto label = TextLabel()) label->SetMask(masked ? U'\u2022' : 0);
}

void InputField::UpdateLabels()
{
    if (const auto label = TextLabel()) label->SetText(_value);
    if (const auto placeholder = PlaceholderLabel()) placeholder->Host()->SetActive(_value.empty());
}

void InputField::SetText(std::string_view text, bool notify)
{
    std::string clean = WithoutControls(text);
    if (Limit > 0) clean = Substring(clean, 0, size_t(Limit));
    if (clean == _value) return;
    _value = std::move(clean);
    Select(std::min(_anchor, Length(_value)), std::min(_caret, Length(_value)));
    UpdateLabels();
    if (notify) Changed(std::string(_value)); // a copy, because the handler may change the value
}

void InputField::Edit(size_t from, size_t removedCount, std::string_view added)
{
    if (ReadOnly) return;
    const std::string before = Substring(_value, 0, from), behind = Substring(_value, from + removedCount);
    // A masked text is only shown as dots, so a password may contain any character.
    std::string inserted = WithoutControls(_masked ? std::string(added) : Readable(added));
    if (Limit > 0)
    {
        const int64_t available = Limit - int64_t(from + Length(behind));
        inserted = Substring(inserted, 0, size_t(std::max<int64_t>(0, available)));
    }
    MoveCaret(from + Length(inserted), false);
    const std::string text = before + inserted + behind;
    if (text == _value) return;
    _value = text;
    UpdateLabels();
    Changed(std::string(_value)); // a copy, because the handler may change the value
}

void InputField::Select(size_t from, size_t caret)
{
    _anchor = from;
    _caret = caret;
    _caretMoved = Clock::Time();
}

void InputField::Copy() const
{
    if (!_masked && SelectionLength()) Device::SetClipboardText(Substring(_value, SelectionStart(), SelectionLength()));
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

size_t InputField::CharacterAt(const PointerEvent& event) const
{
    const auto label = TextLabel();
    if (!label) return 0;
    const glm::vec2 position = label->GetRectangle().ScreenToLocal(event.position) - label->TopLeft();
    return size_t(label->LayOut().CaretIndexAt(position));
}

std::pair<size_t, size_t> InputField::RangeOfPresses(int presses, size_t character) const
{
    if (presses < 2) return {character, character};
    const bool selectsWord = presses == 2 && !_masked;
    return selectsWord ? WordAt(_value, character) : std::pair(size_t(0), Length(_value));
}

void InputField::SelectFromPress(size_t to)
{
    const size_t pressed = std::min(_pressedCharacter, Length(_value)); // the text may be shorter now
    const auto [firstBegin, firstEnd] = RangeOfPresses(_pressCount, pressed);
    const auto [lastBegin, lastEnd] = RangeOfPresses(_pressCount, to);
    if (lastBegin < firstBegin) // dragged backwards: the caret is at the beginning
        Select(firstEnd, lastBegin);
    else
        Select(firstBegin, lastEnd);
}

void InputField::PointerDown(const PointerEvent& event)
{
    constexpr double MaxPause = 0.5; // seconds between quick presses
    const bool hadFocus = HasFocus();
    Focus();
    if (!HasFocus()) return;
    const size_t character = CharacterAt(event);
    const bool isQuick = hadFocus && Clock::Time() - _pressTime < MaxPause;
    const bool isRepeated = isQuick && RangeOfPresses(2, character) == RangeOfPresses(2, _pressedCharacter);
    _pressCount = isRepeated ? _pressCount + 1 : 1;
    _pressedCharacter = character;
    _pressTime = Clock::Time();
    _isDragged = false;
    const bool keepsSelection = !hadFocus && (_masked || SelectsAll); // Focus() has selected everything
    if (!keepsSelection) SelectFromPress(character);
}

void InputField::PointerMove(const PointerEvent& event)
{
    // A finger selects a masked text only as a whole.
    if (!HasFocus() || _masked || event.pressed != Ref<Object>(*Host())) return;
    _isDragged |= EventSystem::Current()->IsDrag(event.start, event.position); // ignores the trembling of a finger
    if (_isDragged) SelectFromPress(CharacterAt(event));
}

void InputField::LongPress(const PointerEvent&)
{
    if (_pressCount < 2) Select(0, Length(_value)); // a second press has selected a word, which stays selected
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
    if (control) return HandleShortcut(key);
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

void InputField::HandleShortcut(Key key)
{
    if (key == Key::A) Select(0, Length(_value));
    if (key == Key::C || key == Key::X) Copy();
    if (key == Key::X && !_masked) Edit(SelectionStart(), SelectionLength(), {});
    if (key == Key::V) Edit(SelectionStart(), SelectionLength(), Device::ClipboardText());
}

// Returns the object right below the canvas that contains `object`, or null.
static Ref<Object> FindPanel(Ref<Object> object)
{
    const auto isCanvas = [](const Ref<Object>& o) { return !o || o->Get<Canvas>(); };
    while (object && !isCanvas(object) && !isCanvas(object->Parent()))
        object = object->Parent();
    return object;
}

// Moves the focus to a field in the same panel, in the order of the layout. Skips fields that a finger couldn't reach.
void InputField::FocusNeighbour(int step)
{
    const Ref<Object> panel = FindPanel(Host()->Parent());
    if (!panel) return;
    const auto fields = panel->AllInChildren<InputField>();
    const auto self = std::ranges::find_if(fields, [this](const auto& field) { return field.Get() == this; });
    const size_t count = fields.size(), start = size_t(self - fields.begin());
    for (size_t i = 1; i < count; ++i)
    {
        InputField& next = *fields[(start + (step > 0 ? i : count - i)) % count];
        if (!next.TakesInput() || next.ReadOnly || !EventSystem::IsReachable(*next.Host())) continue;
        next.Focus();
        next.Select(0, Length(next._value));
        return;
    }
}

void InputField::DrawError(Painter& painter)
{
    constexpr float IconSize = 24, IconGap = 12; // units
    const Rect area = Area();
    if (_shownError != Error)
    {
        _shownError = Error;
        _errorLayout.Set(_shownError, Theme::TextStyle("small"), {.rich = false});
    }
    const glm::vec2 size = _errorLayout.Size();
    // The icon is left of the text in right-to-left languages, too.
    const float left = FromEnd(Margin) + (GetRectangle().IsMirrored() ? IconSize + IconGap : -size.x);
    painter.Text(_errorLayout, {left, area.Centre().y + size.y / 2}, Theme::Colour("bad"));
    const glm::vec2 iconCentre(left - IconGap - IconSize / 2, area.Centre().y);
    DrawWidgetIcon(painter, "excl", {iconCentre - IconSize / 2, iconCentre + IconSize / 2}, FrameForChildren());
}

// Draws the caret and the selection, as far as they are inside the visible part of the text.
void InputField::DrawCaret(Painter& painter, Label& label)
{
    constexpr float HalfHeight = 13, CaretOffset = 2, CaretWidth = 2; // units
    constexpr double Blink = 0.5;                                     // seconds
    label.ScrollToCaret(int(_caret));
    const float labelX = label.Host()->LocalPosition().x;
    const Rect visible = label.GetRectangle().Local();
    const auto findX = [&](size_t character) { // of the left edge of a character
        const float x = label.TopLeft().x + label.LayOut().CaretBefore(int(character)).min.x;
        return labelX + std::clamp(x, visible.min.x, visible.max.x);
    };
    const float middle = Area().Centre().y;
    const auto makeBox = [&](float left, float right) {
        return Rect{{left, middle - HalfHeight}, {right, middle + HalfHeight}};
    };
    if (SelectionLength())
    {
        const float from = findX(SelectionStart()), to = findX(SelectionStart() + SelectionLength());
        // The text may run from right to left.
        painter.Frame(_selectionFrame.Select("selection", ""), makeBox(std::min(from, to), std::max(from, to)));
    }
    if (std::fmod(Clock::Time() - _caretMoved, 2 * Blink) >= Blink) return;
    const float caret = findX(_caret) + CaretOffset;
    painter.Frame(_caretFrame.Select("caret", ""), makeBox(caret, caret + CaretWidth));
}

void InputField::Draw(Painter& painter)
{
    Widget::Draw(painter);
    if (!Error.empty()) DrawError(painter);
    const auto label = TextLabel();
    if (label && HasFocus()) DrawCaret(painter, *label);
}
}
