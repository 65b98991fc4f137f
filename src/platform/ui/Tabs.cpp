#include "ui/Tabs.h"
#include <algorithm>

namespace Platform
{
void Tabs::AddToGroup(Ref<Toggle> toggle, int index)
{
    auto group = Host()->Get<ToggleGroup>();
    if (!group) group = Host()->Add<ToggleGroup>();
    toggle->SetGroup(group);
    toggle->Changed.Add(*this, [this, index](bool on) {
        if (on) ShowPage(index);
    });
}

void Tabs::FieldsSet()
{
    for (int i = 0; i < int(_toggles.size()); ++i)
        if (_toggles[size_t(i)]) AddToGroup(_toggles[size_t(i)], i);
    _index = -1;
    if (!_toggles.empty()) Set(0);
}

void Tabs::Add(Ref<Toggle> toggle, Ref<Object> page)
{
    _toggles.push_back(toggle);
    _pages.push_back(page);
    AddToGroup(toggle, int(_toggles.size()) - 1);
    if (_index < 0)
        Set(0);
    else if (page)
        page->SetActive(false);
}

void Tabs::Set(int index)
{
    if (index < 0 || index >= int(_toggles.size())) return;
    if (_toggles[size_t(index)]) _toggles[size_t(index)]->SetQuiet(true);
    ShowPage(index);
}

void Tabs::ShowPage(int index)
{
    if (std::exchange(_index, index) == index) return;
    for (size_t i = 0; i < _pages.size(); ++i)
        if (_pages[i]) _pages[i]->SetActive(int(i) == index);
    Changed(index);
}
}
