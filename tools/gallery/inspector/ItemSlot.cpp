#include "inspector/ItemSlot.h"
#include "assets/Template.h"

using namespace Platform;
using GameMain::UISlot;

std::vector<Ref<UISlot>> AddSlots(const Ref<Object>& parent, int32_t count, int32_t columns, float size)
{
    std::vector<Ref<UISlot>> slots;
    for (int32_t i = 0; i < count; ++i)
    {
        const Ref<Object> slot = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/HoldSlot.xml"), parent);
        Rectangle& place = *Rectangle::Of(*slot);
        place.Read(fmt::format("top left {} {} 64x64 pivot 0 1", float(i % columns) * size, float(i / columns) * size));
        place.SetScale(size / 64);
        slots.push_back(slot->Get<UISlot>());
        slots.back()->SetAnimation(true); // tall things pass behind a single cell
    }
    return slots;
}
