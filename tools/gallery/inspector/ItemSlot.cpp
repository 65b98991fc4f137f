#include "inspector/ItemSlot.h"
#include "assets/Template.h"

using namespace Platform;
using GameMain::UISlot;

std::vector<Ref<UISlot>> AddSlots(const Ref<Object>& parent, int32_t count, int32_t columns, float size)
{
    constexpr float TemplateSize = 64;
    std::vector<Ref<UISlot>> slots;
    for (int32_t i = 0; i < count; ++i)
    {
        const Ref<Object> slot = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/HoldSlot.xml"), parent);
        Rectangle& rectangle = *Rectangle::Of(*slot);
        rectangle.Read(
            fmt::format("top left {} {} 64x64 pivot 0 1", float(i % columns) * size, float(i / columns) * size));
        rectangle.SetScale(size / TemplateSize);
        slots.push_back(slot->Get<UISlot>());
        slots.back()->SetAnimation(true); // moves tall pictures up and down, as there is only room for a single cell
    }
    return slots;
}
