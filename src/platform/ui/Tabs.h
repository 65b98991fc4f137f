#pragma once
#include "ui/Toggle.h"

namespace Platform
{
// Toggles that each show a page.
class Tabs final : public Component
{
public:
    Signal<void(int)> Changed;

    void Add(Ref<Toggle> toggle, Ref<Object> page); // the first one added is chosen
    int Index() const { return _index; }            // -1 while there is none
    void Set(int index);
    void FieldsSet() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Toggles", self._toggles);
        field("Pages", self._pages);
        field("Changed", self.Changed);
    }

private:
    void AddToGroup(Ref<Toggle> toggle, int index);
    void ShowPage(int index);
    std::vector<Ref<Toggle>> _toggles;
    std::vector<Ref<Object>> _pages;
    int _index = -1;
};
}
