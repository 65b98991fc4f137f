#pragma once
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/PointerEvents.h"

// A place for an item: its picture and how many there are. It stands on gallery/slot.xml.
class ItemSlot final : public Platform::Component, public Platform::ClickHandler
{
public:
    Platform::Signal<void()> Pressed;

    void Widgets(auto&& bind)
    {
        bind("Shape", _shape);
        bind("Picture", _picture);
        bind("Count", _count);
    }
    void SetShape(std::string_view picture); // what belongs here, seen while it is empty
    void SetHeight(int32_t cells);
    void Show(std::string_view picture, uint32_t count = 0); // empty for nothing; one piece isn't counted
    void ShowItem(uint32_t vnum, uint32_t count);
    void PointerClick(const Platform::PointerEvent&) override { Pressed(); }

private:
    Platform::Ref<Platform::Icon> _shape;
    Platform::Ref<Platform::Image> _picture;
    Platform::Ref<Platform::Label> _count;
};

// One more below the parent, so far from its upper left corner.
Platform::Ref<ItemSlot> AddSlot(const Platform::Ref<Platform::Object>& parent, glm::vec2 place, float size);
std::vector<Platform::Ref<ItemSlot>> AddSlots(const Platform::Ref<Platform::Object>& parent, int32_t count, int32_t columns, float size);
