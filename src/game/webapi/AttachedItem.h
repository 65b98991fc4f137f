#pragma once
#include "core/Constants.h"
#include <array>
#include <cstdint>
#include <fmt/format.h>
#include <string>

namespace GameMain::API
{
// An item that a mail or reward gives. `Fields` lists what is read from the reply: see JsonRecord.h.
struct MailboxItemDto
{
    int32_t ItemId = 0, ItemCount = 0;
    std::string ItemName;
    std::array<int32_t, ITEM_SOCKET_SLOT_MAX_NUM> Sockets{};
    std::array<int32_t, ITEM_ATTRIBUTE_SLOT_MAX_NUM> AttrTypes{}, AttrValues{}; // bonuses; type 0 = none

    static void Fields(auto& self, auto&& json)
    {
        json("itemId", self.ItemId);
        json("itemCount", self.ItemCount);
        json("itemName", self.ItemName);
        for (size_t i = 0; i < self.Sockets.size(); ++i)
            json(fmt::format("socket{}", i), self.Sockets[i]);
        for (size_t i = 0; i < self.AttrTypes.size(); ++i)
            json(fmt::format("attrType{}", i), self.AttrTypes[i]);
        for (size_t i = 0; i < self.AttrValues.size(); ++i)
            json(fmt::format("attrValue{}", i), self.AttrValues[i]);
    }
};
using RewardItemDisplayDto = MailboxItemDto;
}
