#pragma once
#include "ui/Layout.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// A column of headers, each with content that opens and closes when the header is pressed. Attached() adds the
// ColumnLayout that places them.
class Accordion final : public Component
{
public:
    bool OneAtATime = false;
    Signal<void(int index, bool open)> Changed;

    void Add(Ref<Object> header, Ref<Object> content, bool open = false);
    void Clear(); // forgets the items; their objects stay
    int Count() const { return int(_items.size()); }
    bool IsOpen(int index) const { return _items.at(size_t(index)).open; }
    void SetOpen(int index, bool open);
    void Attached() override;
    static void Fields(auto& self, auto&& field)
    {
        field("OneAtATime", self.OneAtATime);
        field("Changed", self.Changed);
    }

private:
    struct Item
    {
        Ref<Object> header, content;
        bool open;
    };
    std::vector<Item> _items;
};
}
