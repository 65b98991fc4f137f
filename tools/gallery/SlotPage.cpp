#include "Pages.h"
#include "assets/Assets.h"
#include "ui/slots/MouseController.h"
#include "ui/slots/UIGridSlotList.h"
#include <deque>

using namespace GameMain;

namespace
{
struct Piece
{
    int32_t item = 0, count = 0;
};

// Two lists that keep their items themselves, without a server.
class SlotPage final : public Component
{
public:
    void Open()
    {
        const auto list = [&](const char* name) { return Host()->Find(name)->Get<UIGridSlotList>(); };
        Put(list("Bag"), _bag,
            {{0, {3010, 1}},
             {1, {19, 1}},
             {2, {11210, 1}},
             {3, {27001, 200}},
             {4, {27001, 48}},
             {5, {27004, 120}},
             {16, {28430, 1}},
             {17, {28960, 3}},
             {21, {22010, 12}}});
        Put(list("Shelf"), _shelf, {{0, {15, 1}}, {1, {12202, 1}}, {2, {27003, 50}}, {3, {16225, 1}}});
        Hear(list("Bag"), "bag", _bag);
        Hear(list("Shelf"), "shelf", _shelf);
        ShowSigns(*list("Signs"));
        for (const auto& [name, item] :
             {std::pair("Gift", 50010), std::pair("Potion", 27001), std::pair("Book", 50300)})
        {
            const Ref<UISlot> slot = Host()->Find(std::string("Held/") + name)->Get<UISlot>();
            slot->SetItem(item, 1, false);
            slot->SetTouchHandlerClickEvent(*this, [this, name] { Tell(fmt::format("{}: tap", name)); });
            slot->SetTouchHandlerHoldEvent(*this, [this, name] { Tell(fmt::format("{}: held", name)); });
        }
    }

private:
    using Pieces = std::map<int32_t, Piece>;

    static void Put(const Ref<UIGridSlotList>& list, Pieces& pieces, Pieces now)
    {
        pieces = std::move(now);
        for (int32_t cell = int32_t(list->GetSlots().size()) - 1; cell >= 0; --cell)
            if (const auto found = pieces.find(cell); found != pieces.end())
                list->SetItem(cell, found->second.item, found->second.count > 1 ? found->second.count : 0, cell == 1);
            else
                list->Clear(cell);
    }

    void Hear(const Ref<UIGridSlotList>& list, const char* name, Pieces& pieces)
    {
        const auto tell = [this, name](const char* what) {
            return [this, name, what](int32_t slot) { Tell(fmt::format("{}: {} {}", name, what, slot)); };
        };
        list->SetSelectEmptySlotEvent(*this, [this, list, name, &pieces](int32_t slot) {
            Tell(fmt::format("{}: select empty {}", name, slot));
            if (&pieces == &_bag) Drop(list, slot);
        });
        list->SetSelectItemSlotEvent(*this, [this, list, name, &pieces](int32_t slot) {
            Tell(fmt::format("{}: select {}", name, slot));
            if (&pieces == &_bag) return Take(slot);
            for (int32_t other = 0; other < int32_t(list->GetSlots().size()); ++other)
                list->DeselectSlotEffect(other);
            list->SelectSlotEffect(slot);
        });
        list->SetUnselectItemSlotEvent(*this, tell("unselect"));
        list->SetUseSlotEvent(*this, [this, name](int32_t slot) {
            Tell(fmt::format("{}: use {}", name, slot));
            MouseController::Instance().DetachObject();
        });
        list->SetOverInItemEvent(*this, [this, name](int32_t slot) {
            if (!MouseController::Instance().IsAttached()) Tell(fmt::format("{}: over in {}", name, slot));
        });
        list->SetOverOutItemEvent(*this, [this, name] {
            if (!MouseController::Instance().IsAttached()) Tell(fmt::format("{}: over out", name));
        });
    }

    void Take(int32_t slot)
    {
        MouseController& mouse = MouseController::Instance();
        if (mouse.IsAttached())
            mouse.DetachObject();
        else
            mouse.AttachObject(SLOT_TYPE_INVENTORY, slot, _bag[slot].item, _bag[slot].count);
    }

    void Drop(const Ref<UIGridSlotList>& list, int32_t slot)
    {
        MouseController& mouse = MouseController::Instance();
        if (!mouse.IsAttached()) return;
        Pieces now = _bag;
        const Piece moved = now[mouse.GetAttachedSlotNumber()];
        now.erase(mouse.GetAttachedSlotNumber());
        now[slot] = moved;
        mouse.DetachObject();
        Put(list, _bag, now);
    }

    static void ShowSigns(UIGridSlotList& list)
    {
        constexpr uint16_t flags[] = {
            SlotSelected, SlotUnusable, SlotForSale,  SlotDisabled, SlotBetter,
            SlotNew,      SlotActive,   SlotComplete, SlotNotFound, SlotBetter | SlotNew | SlotForSale};
        for (int32_t slot = 0; slot < int32_t(std::size(flags)); ++slot)
        {
            list.SetItem(slot, 27001, 0, false);
            list.GetSlot(slot)->Host()->Get<SlotFace>()->Flags = flags[slot];
        }
        list.GetSlot(10)->Host()->Get<SlotFace>()->Shape = Assets::LoadNow<Picture>("icons/visored-helm.png");
        list.GetSlot(11)->SetAnimation(true);
        list.SetItem(11, 3010, 0, true);
    }

    void Tell(std::string what)
    {
        _lines.push_back(std::move(what));
        if (_lines.size() > 30) _lines.pop_front();
        Host()->Find("Events/Text")->Get<Label>()->SetText(fmt::format("{}", fmt::join(_lines, "\n")));
    }

    Pieces _bag, _shelf;
    std::deque<std::string> _lines;
};
}

void BuildSlots(Ref<Object> page)
{
    OpenGameData();
    page->Add<SlotPage>()->Open();
}

void BuildSlotGrid(Ref<Object>) { OpenGameData(); } // it fills itself
