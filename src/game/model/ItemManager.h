#pragma once
#include "data/ItemData.h"
#include "drawing/Shapes.h"

namespace GameMain
{
// Looks up items in the item table, and tells their kind. For an unknown ID all checks return false.
class ItemManager
{
public:
    // Returns the item's row, or null.
    static const MetaData::ItemData* Get(uint32_t id) { return MetaData::ItemData::GetEntityByKeyKey_Id(int32_t(id)); }

    static bool CanAddToQuickSlotItem(uint32_t id)
    {
        return Is(id, [](const auto& row) { return row.Type == ITEM_TYPE_USE || row.Type == ITEM_TYPE_QUEST; });
    }
    static bool IsRefineScroll(uint32_t id)
    {
        return Is(id, [](const auto& row) { return row.IsRefineScroll(); });
    }
    static bool IsRuvek(uint32_t id)
    {
        return Is(id, [](const auto& row) { return row.IsRuvek(); });
    }
    static bool IsDetachScroll(uint32_t id)
    {
        return Is(id, [](const auto& row) { return row.IsDetachScroll(); });
    }
    static bool IsKey(uint32_t id)
    {
        return Is(id, [](const auto& row) { return row.IsKey(); });
    }

    static Colour GetRarityColor(uint32_t id) // transparent for kinds without one
    {
        const MetaData::ItemData* row = Get(id);
        switch (row ? row->Type : ITEM_TYPE_NONE)
        {
        case ITEM_TYPE_WEAPON: return {255, 0, 0};
        case ITEM_TYPE_ARMOR:
        case ITEM_TYPE_TREASURE_BOX: return {0, 0, 255};
        case ITEM_TYPE_MATERIAL:
        case ITEM_TYPE_TREASURE_KEY: return {255, 235, 4};
        case ITEM_TYPE_SPECIAL: return {255, 0, 255};
        case ITEM_TYPE_UNIQUE: return {0, 255, 255};
        case ITEM_TYPE_SKILLBOOK: return {0, 255, 0};
        default: return {0, 0, 0, 0};
        }
    }

private:
    static bool Is(uint32_t id, auto condition)
    {
        const MetaData::ItemData* row = Get(id);
        return row && condition(*row);
    }
};
}
