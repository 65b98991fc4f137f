#pragma once
#include "ui/Button.h"
#include "ui/PopupList.h"

namespace Platform
{
// Shows the chosen option; a press opens the list of all options below it. Attached() adds a child "Text" with a label.
class Dropdown final : public Button
{
public:
    Signal<void(int)> Changed;

    const std::vector<std::string>& Options() const { return _options; }
    void SetOptions(std::vector<std::string> options);
    int Index() const { return _index; }
    void Set(int index) { Choose(index, true); } // clamped
    void SetQuiet(int index) { Choose(index, false); }

    Ref<PopupList> List() const { return _list; } // null while it is closed
    void Open();
    void Close();

    void PointerClick(const PointerEvent&) override;
    void Attached() override;
    void FieldsSet() override { Choose(_index, false); }
    void Deactivated() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Button::Fields(self, field);
        field("Options", self._options);
        field("Index", self._index);
        field("Changed", self.Changed);
    }
    static void Operations(auto&& operation) { operation("Set", &Dropdown::Set); }

private:
    void Choose(int index, bool notify);
    std::vector<std::string> _options;
    int _index = 0;
    Ref<PopupList> _list;
};
}
