#pragma once
#include "data/ItemData.h"

namespace GameMain
{
// What kind of item a number stands for. An unknown number is of no kind.
class ItemManager
{
public:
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

private:
    static bool Is(uint32_t id, auto kind)
    {
        const MetaData::ItemData* row = Get(id);
        return row && kind(*row);
    }
};
}
