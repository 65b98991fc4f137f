#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

// Rows that belong to a kind of items, by `ItemId`. Their order in the table counts: an item's first limit is limit 0.
namespace GameMain::MetaData
{
// A condition for using an item.
struct ItemLimit final : TableRow<ItemLimit>
{
    COLUMN(int32_t, ItemId)
    COLUMN(EnumLimitTypes, Type)
    COLUMN(int64_t, Value) // a level, or seconds
    INDEX(Index_ItemId, ItemId)
};

// A bonus that every item of the kind has.
struct ItemApply final : TableRow<ItemApply>
{
    COLUMN(EnumApplyTypes, Type)
    COLUMN(int32_t, ItemId)
    COLUMN(int64_t, Value)
    INDEX(Index_ItemId, ItemId)
};

// The meaning of the six values depends on the item's type. Weapons: 2 and 3 are the lowest and highest magic attack, 4
// and 5 the lowest and highest attack, 6 is added to both. Armour: 2 and twice 6 are the defence, 4 is the shape.
// Costume weapons: 4 is the type of weapon.
struct ItemValue final : TableRow<ItemValue>
{
    COLUMN(int32_t, ItemId)
    COLUMN(int64_t, Value1)
    COLUMN(int64_t, Value2)
    COLUMN(int64_t, Value3)
    COLUMN(int64_t, Value4)
    COLUMN(int64_t, Value5)
    COLUMN(int64_t, Value6)
    INDEX(Index_ItemId, ItemId)
};

// The contents of the sockets of a new item. A socket that takes a ruvek has its EnumRuvekSocketType.
struct ItemSocket final : TableRow<ItemSocket>
{
    COLUMN(int32_t, ItemId)
    COLUMN(int64_t, Socket1)
    COLUMN(int64_t, Socket2)
    COLUMN(int64_t, Socket3)
    COLUMN(int64_t, Socket4) // not used, like the next two: items have three sockets
    COLUMN(int64_t, Socket5)
    COLUMN(int64_t, Socket6)
    INDEX(Index_ItemId, ItemId)
};

// The value of a bonus at each of its five levels.
struct ItemAttr final : TableRow<ItemAttr>
{
    COLUMN(EnumApplyTypes, Type)
    COLUMN(int16_t, Lv1)
    COLUMN(int16_t, Lv2)
    COLUMN(int16_t, Lv3)
    COLUMN(int16_t, Lv4)
    COLUMN(int16_t, Lv5)
    KEY(KeyType, Type)
};
}
