#pragma once
#include "ui/StringList.h"

namespace Platform
{
// A list of texts to choose from, below a widget and on top of everything else. A choice or a press outside closes it.
class PopupList final : public Component
{
public:
    static Ref<PopupList> Open(Ref<Object> below, std::vector<std::string> texts, int chosen = -1);
    void Show(std::vector<std::string> texts, int chosen = -1);
    Ref<StringList> List() const { return _list; }
    bool Contains(glm::vec2 pixels) const { return Rectangle::Of(*_frame)->Contains(pixels); }
    void Close() { Destroy(Host()); }
    Signal<void(int index)> Chosen;

private:
    Ref<Object> _frame;
    Ref<StringList> _list;
};
}
