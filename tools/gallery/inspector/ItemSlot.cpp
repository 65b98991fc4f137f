#include "inspector/ItemSlot.h"
#include "assets/Template.h"
#include "core/UIExtensions.h"
#include "model/ItemManager.h"
#include "runtime/Instantiate.h"

using namespace Platform;
using GameMain::ItemManager;

void ItemSlot::SetShape(std::string_view picture) { _shape->SetPicture(Assets::LoadNow<Picture>(picture)); }

void ItemSlot::SetHeight(int32_t cells)
{
    Rectangle& place = *Rectangle::Of(*Host());
    const glm::vec2 size = place.Size();
    if (const float more = size.x * float(cells) - size.y; more != 0) place.SetOffsets(place.OffsetMin() - glm::vec2(0, more), place.OffsetMax());
}

void ItemSlot::Show(std::string_view picture, uint32_t count)
{
    Host()->Get<Panel>()->State = picture.empty() ? "" : "filled";
    _shape->Host()->SetActive(picture.empty() && _shape->Picture());
    _picture->Host()->SetActive(!picture.empty());
    if (!picture.empty()) GameMain::SetImage(*_picture, picture);
    _count->SetText(count > 1 ? fmt::to_string(count) : "");
}

void ItemSlot::ShowItem(uint32_t vnum, uint32_t count)
{
    const auto* kind = ItemManager::Get(vnum);
    Show(kind ? kind->GetItemIcon() : "", count);
}

Ref<ItemSlot> AddSlot(const Ref<Object>& parent, glm::vec2 place, float size)
{
    const auto slot = Instantiate(Assets::LoadNow<Template>("gallery/slot.xml"), parent);
    Rectangle::Of(*slot)->Read(fmt::format("top left {} {} {}x{}", place.x, place.y, size, size));
    return slot->Get<ItemSlot>();
}

std::vector<Ref<ItemSlot>> AddSlots(const Ref<Object>& parent, int32_t count, int32_t columns, float size)
{
    std::vector<Ref<ItemSlot>> slots;
    for (int32_t i = 0; i < count; ++i) slots.push_back(AddSlot(parent, {float(i % columns) * size, float(i / columns) * size}, size));
    return slots;
}
