#pragma once
#include "text/Encoding.h"
#include "ui/Label.h"
#include "ui/Widget.h"

namespace Platform
{
// A line of text that the player edits. Attached() adds two children with labels, "Text" and "Placeholder", which
// layout files may change. Dragging and Shift select text; a quick second press selects the word, a third one
// everything. Control with A, C, X and V works as usual. A masked field can't be copied from, and doesn't reveal where
// its words end.
class InputField final : public Widget,
                         public PressHandler,
                         public MoveHandler,
                         public ClickHandler,
                         public LongPressHandler,
                         public TypingHandler
{
public:
    InputField();
    Signal<void(const std::string&)> Changed;   // after each edit; the handler may set another text
    Signal<void(const std::string&)> EndEdit;   // when the field loses the focus
    Signal<void(const std::string&)> Submitted; // by Enter, after EndEdit; the handler may focus the field again

    int Limit = 0;           // characters, 0 = none
    bool ReadOnly = false;   // can take the focus, but not be edited
    bool SelectsAll = false; // selects the text on focus, as after Tab and in masked fields, so that typing replaces it
    std::string Error;       // shown beside the text; empty = no error

    const std::string& Value() const { return _value; }
    void Set(std::string_view text) { SetText(text, true); }
    void SetQuiet(std::string_view text) { SetText(text, false); }
    void SetMasked(bool masked);
    Ref<Label> TextLabel() const;
    Ref<Label> PlaceholderLabel() const;

    bool HasFocus() const;
    void Focus();
    void Leave(); // gives up the focus

    void PointerDown(const PointerEvent& event) override;
    void PointerMove(const PointerEvent& event) override;
    void PointerClick(const PointerEvent&) override {} // a parent would get the click otherwise
    void LongPress(const PointerEvent&) override;
    void KeyTyped(Key key, bool control, bool shift) override;
    void TextTyped(std::string_view text) override;
    void FocusLost() override;
    void Attached() override;
    void FieldsSet() override;
    void Deactivated() override { Leave(); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Widget::Fields(self, field);
        field("Value", self._value);
        field("Limit", self.Limit);
        field("ReadOnly", self.ReadOnly);
        field("SelectsAll", self.SelectsAll);
        field("Masked", self._masked);
        field("Error", self.Error);
        field("Changed", self.Changed);
        field("Submitted", self.Submitted);
        field("EndEdit", self.EndEdit);
    }
    static void Operations(auto&& operation) { operation("Focus", &InputField::Focus); }

protected:
    std::string_view State() const override { return !Error.empty() ? "error" : HasFocus() ? "focused" : ""; }

private:
    void SetText(std::string_view text, bool notify);
    void Edit(size_t from, size_t removedCount, std::string_view added); // in characters
    void Select(size_t from, size_t caret);
    void MoveCaret(size_t position, bool selects) { Select(selects ? _anchor : position, position); }
    size_t SelectionStart() const { return std::min(_anchor, _caret); }
    size_t SelectionLength() const { return std::max(_anchor, _caret) - SelectionStart(); }
    void Copy() const;
    void HandleShortcut(Key key); // pressed with Control
    size_t CharacterAt(const PointerEvent& event) const;
    // Returns the range (from, to) that so many quick presses select: nothing, the word or everything.
    std::pair<size_t, size_t> RangeOfPresses(int presses, size_t character) const;
    void SelectFromPress(size_t to); // selects from where the finger came down
    void UpdateLabels();
    void FocusNeighbour(int step); // 1 = the next field, -1 = the previous one
    void DrawError(Painter& painter);
    void DrawCaret(Painter& painter, Label& label);

    std::string _value;
    size_t _caret = 0, _anchor = 0; // characters before the caret and before the other end of the selection
    double _caretMoved = 0;         // time of the last move; the caret blinks from then on
    size_t _pressedCharacter = 0;   // characters before the point where a finger came down
    int _pressCount = 0;            // quick presses on the same word, the last one at _pressTime
    double _pressTime = 0;
    bool _isDragged = false, _masked = false;
    WidgetFrame _caretFrame, _selectionFrame;
    TextLayout _errorLayout;
    std::string _shownError;
};
}
