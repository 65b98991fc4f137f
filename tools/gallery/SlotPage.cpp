#include "Pages.h"
#include "assets/Assets.h"
#include "ui/slots/MouseController.h"
#include "ui/slots/UIGridSlotList.h"
#include <deque>

using namespace GameMain;

namespace
{
struct ItemStack
{
    int32_t itemId = 0, count = 0;
};

// Two slot lists whose items only this page knows. All events of the slots are listed beside them.
class SlotPage final : public Component
{
public:
    void Open()
    {
        const auto list = [&](const char* name) { return Host()->Find(name)->Get<UIGridSlotList>(); };
        SetItems(list("Bag"), _bag,
                 {{0, {3010, 1}},
                  {1, {19, 1}},
                  {2, {11210, 1}},
                  {3, {27001, 200}},
                  {4, {27001, 48}},
                  {5, {27004, 120}},
                  {16, {28430, 1}},
                  {17, {28960, 3}},
                  {21, {22010, 12}}});
        SetItems(list("Shelf"), _shelf, {{0, {15, 1}}, {1, {12202, 1}}, {2, {27003, 50}}, {3, {16225, 1}}});
        HandleEvents(list("Bag"), "bag", _bag);
        HandleEvents(list("Shelf"), "shelf", _shelf);
        ShowAllStates(*list("Signs"));
        for (const auto& [name, item] :
             {std::pair("Gift", 50010), std::pair("Potion", 27001), std::pair("Book", 50300)})
        {
            const Ref<UISlot> slot = Host()->Find(std::string("Held/") + name)->Get<UISlot>();
            slot->SetItem(item, 1, false);
            slot->SetTouchHandlerClickEvent(*this, [this, name] { AddLine(fmt::format("{}: tap", name)); });
            slot->SetTouchHandlerHoldEvent(*this, [this, name] { AddLine(fmt::format("{}: held", name)); });
        }
    }

private:
    using ItemsByCell = std::map<int32_t, ItemStack>;

    static void SetItems(const Ref<UIGridSlotList>& list, ItemsByCell& items, ItemsByCell newItems)
    {
        items = std::move(newItems);
        // From the last slot on: a tall item covers the slots below it, and clearing them later would undo that.
        for (int32_t cell = int32_t(list->GetSlots().size()) - 1; cell >= 0; --cell)
            if (const auto found = items.find(cell); found != items.end())
            {
                const auto& [itemId, count] = found->second;
                const bool hasBonuses = cell == 1; // a sample
                list->SetItem(cell, itemId, count > 1 ? count : 0, hasBonuses);
            }
            else
                list->Clear(cell);
    }

    void HandleEvents(const Ref<UIGridSlotList>& list, const char* name, ItemsByCell& items)
    {
        const bool isBag = &items == &_bag;
        list->SetSelectEmptySlotEvent(*this, [this, list, name, isBag](int32_t slot) {
            AddLine(fmt::format("{}: select empty {}", name, slot));
            if (isBag) Drop(list, slot);
        });
        list->SetSelectItemSlotEvent(*this, [this, list, name, isBag](int32_t slot) {
            AddLine(fmt::format("{}: select {}", name, slot));
            if (isBag) return ToggleDrag(slot);
            for (int32_t other = 0; other < int32_t(list->GetSlots().size()); ++other)
                list->DeselectSlotEffect(other);
            list->SelectSlotEffect(slot);
        });
        list->SetUnselectItemSlotEvent(
            *this, [this, name](int32_t slot) { AddLine(fmt::format("{}: unselect {}", name, slot)); });
        list->SetUseSlotEvent(*this, [this, name](int32_t slot) {
            AddLine(fmt::format("{}: use {}", name, slot));
            MouseController::Instance().DetachObject();
        });
        list->SetOverInItemEvent(*this, [this, name](int32_t slot) {
            if (!MouseController::Instance().IsAttached()) AddLine(fmt::format("{}: over in {}", name, slot));
        });
        list->SetOverOutItemEvent(*this, [this, name] {
            if (!MouseController::Instance().IsAttached()) AddLine(fmt::format("{}: over out", name));
        });
    }

    void ToggleDrag(int32_t slot)
    {
        MouseController& mouse = MouseController::Instance();
        if (mouse.IsAttached())
            mouse.DetachObject();
        else
            mouse.AttachObject(SLOT_TYPE_INVENTORY, slot, _bag[slot].itemId, _bag[slot].count);
    }

    void Drop(const Ref<UIGridSlotList>& list, int32_t slot)
    {
        MouseController& mouse = MouseController::Instance();
        if (!mouse.IsAttached()) return;
        ItemsByCell items = _bag;
        const ItemStack moved = items[mouse.GetAttachedSlotNumber()];
        items.erase(mouse.GetAttachedSlotNumber());
        items[slot] = moved;
        mouse.DetachObject();
        SetItems(list, _bag, items);
    }

    static void ShowAllStates(UIGridSlotList& list)
    {
        constexpr int32_t Potion = 27001, Sword = 3010;
        constexpr uint16_t flags[] = {
            SlotSelected, SlotUnusable, SlotForSale,  SlotDisabled, SlotBetter,
            SlotNew,      SlotActive,   SlotComplete, SlotNotFound, SlotBetter | SlotNew | SlotForSale};
        for (int32_t slot = 0; slot < int32_t(std::size(flags)); ++slot)
        {
            list.SetItem(slot, Potion, 0, false);
            list.GetSlot(slot)->Host()->Get<SlotFace>()->Flags = flags[slot];
        }
        list.GetSlot(10)->Host()->Get<SlotFace>()->Shape = Assets::LoadNow<Picture>("icons/visored-helm.png");
        list.GetSlot(11)->SetAnimation(true); // a tall item that scrolls within its slot
        list.SetItem(11, Sword, 0, true);
    }

    void AddLine(std::string event)
    {
        constexpr size_t MaxLines = 30;
        _lines.push_back(std::move(event));
        if (_lines.size() > MaxLines) _lines.pop_front();
        Host()->Find("Events/Text")->Get<Label>()->SetText(fmt::format("{}", fmt::join(_lines, "\n")));
    }

    ItemsByCell _bag, _shelf;
    std::deque<std::string> _lines;
};
}

void BuildSlots(Ref<Object> page)
{
    OpenGameData();
    page->Add<SlotPage>()->Open();
}

void BuildSlotGrid(Ref<Object>) { OpenGameData(); } // it fills itself
