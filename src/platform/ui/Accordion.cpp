#include "ui/Accordion.h"
#include "ui/Group.h"

namespace Platform
{
namespace
{
struct Opener final : Component, ClickHandler
{
    void PointerClick(const PointerEvent&) override
    {
        if (accordion && index < accordion->Count() && GroupState::TakesInput(*Host()))
            accordion->SetOpen(index, !accordion->IsOpen(index));
    }
    Ref<Accordion> accordion;
    int index = 0;
};
}

void Accordion::Attached()
{
    if (!Host()->Get<ColumnLayout>()) Host()->Add<ColumnLayout>();
}

void Accordion::Add(Ref<Object> header, Ref<Object> content, bool open)
{
    auto opener = header->Get<Opener>();
    if (!opener) opener = header->Add<Opener>();
    opener->accordion = *this;
    opener->index = Count();
    _items.push_back({header, content, open});
    content->SetActive(open);
}

void Accordion::Clear() { _items.clear(); }

void Accordion::SetOpen(int index, bool open)
{
    Item& item = _items.at(size_t(index));
    if (std::exchange(item.open, open) == open) return;
    if (open && OneAtATime)
        for (int i = 0; i < Count(); ++i)
            if (i != index) SetOpen(i, false);
    if (item.content) item.content->SetActive(open);
    Changed(index, open);
}
}
