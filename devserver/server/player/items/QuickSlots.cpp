#include "server/player/items/QuickSlots.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
bool IsPotion(const ItemData& kind) { return kind.Type == ITEM_TYPE_USE && kind.SubType == USE_POTION; }

bool IsRed(const ItemData& potion) { return potion.GetValue(0); } // restores health; blue ones restore spirit

// Whether a quick slot may change from one to the other. Potions of the same colour differ only in their strength.
bool AreInterchangeable(const ItemData& a, const ItemData& b)
{
    return a.Id == b.Id || (IsPotion(a) && IsPotion(b) && IsRed(a) == IsRed(b));
}
}

void QuickSlots::Start()
{
    On(&QuickSlots::Set);
    On(&QuickSlots::Clear);
    On(&QuickSlots::Swap);
}

void QuickSlots::Set(const PacketCGQuickSlotAdd& request)
{
    if (request._pos >= _character->quickSlots.size()) return;
    const bool isOutsideBag = request._slotType == SLOT_TYPE_INVENTORY && request._slotPos >= ItemSlot_Count;
    if (isOutsideBag) return Clear({request._pos}); // worn, or in the belt, whose cells don't fit into a byte
    const QuickSlot slot{request._slotType, uint8_t(request._slotPos)};
    _character->quickSlots[request._pos] = slot;
    Send(PacketGCQuickSlotAdd{request._pos, slot});
}

void QuickSlots::Clear(const PacketCGQuickSlotDel& request)
{
    if (request._pos >= _character->quickSlots.size()) return;
    _character->quickSlots[request._pos] = {};
    Send(PacketGCQuickSlotDel{request._pos});
}

void QuickSlots::Swap(const PacketCGQuickSlotSwap& request)
{
    auto& slots = _character->quickSlots;
    if (request._pos >= slots.size() || request._changePos >= slots.size()) return;
    std::swap(slots[request._pos], slots[request._changePos]);
    Send(PacketGCQuickSlotSwap{request._pos, request._changePos});
}

// Makes quick slots follow an item that moves within the bag.
void QuickSlots::FollowItem(ItemPos from, ItemPos to, bool areSwapped)
{
    if (from.WindowType != INVENTORY || to.WindowType != INVENTORY) return;
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
    {
        const QuickSlot slot = _character->quickSlots[i];
        if (slot.Type != SLOT_TYPE_INVENTORY) continue;
        if (slot.Position == from.Cell)
            Set({i, SLOT_TYPE_INVENTORY, to.Cell});
        else if (areSwapped && slot.Position == to.Cell)
            Set({i, SLOT_TYPE_INVENTORY, from.Cell});
    }
}

// Clears the quick slots of a cell. Its next item may be quite different: a sword instead of a potion.
void QuickSlots::ClearCell(int32_t cell)
{
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i]; slot.Type == SLOT_TYPE_INVENTORY && slot.Position == cell)
            Clear({i});
}

// After the last item of a cell, its quick slots change to the next similar item, or wait until there is one.
void QuickSlots::ReplaceUsedUp(ItemPos used, const ItemData& kind)
{
    if (used.WindowType != INVENTORY || _player.inventory.ItemAt(used)) return;
    const auto isSimilar = [&](const auto& entry) {
        const bool isInBag = entry.first < ItemSlot_Count;
        const ItemData* other = isInBag ? FindItemKind(entry.second.Vnum) : nullptr;
        return other && AreInterchangeable(*other, kind);
    };
    const auto& items = _player.inventory.ContainerOf(INVENTORY)->Items;
    if (const auto next = std::ranges::find_if(items, isSimilar); next != items.end())
        return FollowItem(used, {INVENTORY, next->first});
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i];
            slot.Type == SLOT_TYPE_INVENTORY && slot.Position == used.Cell)
            _character->emptySlots[i] = uint32_t(kind.Id);
    ClearCell(used.Cell);
}

void QuickSlots::Refill(int32_t cell, const ItemData& kind)
{
    if (cell >= ItemSlot_Count) return; // the belt
    std::erase_if(_character->emptySlots, [&](const auto& entry) {
        const auto [slot, usedUpItem] = entry;
        if (_character->quickSlots[slot].Type != SLOT_TYPE_NONE) return true; // the player has put something else there
        if (const ItemData* other = FindItemKind(usedUpItem); !other || !AreInterchangeable(*other, kind)) return false;
        Set({slot, SLOT_TYPE_INVENTORY, uint16_t(cell)});
        return true;
    });
}

void QuickSlots::SendAll()
{
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i]; slot.Type != SLOT_TYPE_NONE)
            Send(PacketGCQuickSlotAdd{i, slot});
}
}
