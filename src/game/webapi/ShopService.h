#pragma once
#include "core/Items.h"
#include "webapi/WebCommand.h"

namespace GameMain::API
{
struct PlayerItemAttributeFilter
{
    int32_t Type = 0, MinValue = 0, MaxValue = 0; // both ends count
};

// What to look for in the offline shops. -1 = any.
struct ShopInput
{
    int32_t Type = 0, SubType = 0;
    std::vector<PlayerItemAttribute> Attributes;
    std::vector<PlayerItemAttributeFilter> FilterAttributes;
    int32_t Job = 0, LevelStart = 0, LevelEnd = 0;
    int32_t ItemId = 0;
    std::vector<int32_t> ItemIds;
    int32_t RefineStart = 0, RefineEnd = 0;
    int32_t QuantityStart = 0, QuantityEnd = 0;
};

// Searches the market. The page is the "data" of the content: "data" with the offers, "total", "current_page", "last_page",
// and in "next_page_url" and "prev_page_url" what `SetUrl` takes to ask for another page.
class ShopService final : public ApiServerCommand<NoRecord>
{
public:
    ShopService(int32_t serverId, ShopInput input);
    void SetUrl(std::string address); // of a page, before it is run

private:
    std::optional<Json> MakeRequestContent() const override;
    std::string RunError() const override { return "Invalid operation."; }
    const ShopInput _input;
};
}
