#pragma once
#include "core/Items.h"
#include "webapi/WebCommand.h"

// The request that searches the offline shops. How to run it: WebCommand.h.
namespace GameMain::API
{
struct PlayerItemAttributeFilter // an item must have a bonus of this type
{
    int32_t Type = 0, MinValue = 0, MaxValue = 0; // both values included
};

// Search filter for the offline shops. -1 = any, so a search has to set all numbers.
struct ShopInput
{
    int32_t Type = 0, SubType = 0;
    std::vector<PlayerItemAttribute> Attributes;             // only for skill books: type 0, the value is the skill
    std::vector<PlayerItemAttributeFilter> FilterAttributes; // ranges of bonuses
    int32_t Job = 0, LevelStart = 0, LevelEnd = 0;
    int32_t ItemId = 0;
    std::vector<int32_t> ItemIds;           // any of them; empty = all items
    int32_t RefineStart = 0, RefineEnd = 0; // upgrade level
    int32_t QuantityStart = 0, QuantityEnd = 0;
};

// Searches the market. The response's "data" is one page: its own "data" has the offers, "total", "current_page" and
// "last_page" are numbers, "next_page_url" and "prev_page_url" are addresses for SetUrl().
class ShopService final : public ApiServerCommand<NoRecord>
{
public:
    ShopService(int32_t serverId, ShopInput input);
    void SetUrl(std::string address); // requests another page; call it before Run()

private:
    std::optional<Json> MakeRequestContent() const override;
    std::string RunError() const override { return "Invalid operation."; }
    const ShopInput _input;
};
}
