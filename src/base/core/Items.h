#pragma once
#include "core/ItemPos.h"
#include <algorithm>
#include <array>

// Item data that packets, models and screens share. `Fields` lists the members that packets hold, in wire order. It
// serves for both reading and writing.
namespace VuriZaz
{
// A bonus line of an item.
struct PlayerItemAttribute
{
    uint8_t Type = APPLY_NONE; // EnumApplyTypes
    int16_t Value = 0;

    friend bool operator==(const PlayerItemAttribute&, const PlayerItemAttribute&) = default;
    static void Fields(auto& self, auto&& wire) { wire(self.Type, self.Value); }
};
using ItemAttributes = std::array<PlayerItemAttribute, ITEM_ATTRIBUTE_SLOT_MAX_NUM>;

struct GameItemData
{
    uint32_t Vnum = 0; // item ID; 0 = empty
    uint8_t Count = 0;
    uint32_t Flags = 0, AntiFlags = 0; // EnumItemFlag, EnumItemAntiFlag
    std::array<uint32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    ItemAttributes Attr{};

    bool HasAttribute(uint8_t type) const
    {
        return std::ranges::any_of(Attr, [=](const auto& a) { return a.Type == type; });
    }
    bool HasAnyAttribute() const
    {
        return std::ranges::any_of(Attr, [](const auto& a) { return a.Type != APPLY_NONE; });
    }
    bool HasAnySocket() const
    {
        return std::ranges::any_of(Sockets, [](uint32_t s) { return s != 0; });
    }
    void Clear() { *this = {}; }
    friend bool operator==(const GameItemData&, const GameItemData&) = default;
};

// An item offered in a shop.
struct GameShopItemData
{
    uint32_t Vnum = 0, Price = 0;
    uint8_t Count = 0, DisplayPos = 0;                       // DisplayPos: its cell in the shop's grid
    std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{}; // signed, unlike in GameItemData
    ItemAttributes Attr{};

    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Vnum, self.Price, self.Count, self.DisplayPos, self.Sockets, self.Attr);
    }
};

// Content of a slot of the quick bar.
struct QuickSlot
{
    EnumSlotType Type = SLOT_TYPE_NONE;
    uint8_t Position = 0; // bag cell, skill slot or emotion

    friend bool operator==(const QuickSlot&, const QuickSlot&) = default;
    static void Fields(auto& self, auto&& wire) { wire(as<uint8_t>(self.Type), self.Position); }
};
}
