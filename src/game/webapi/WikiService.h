#pragma once
#include "webapi/WebCommand.h"

// The request for the possible contents of a chest. How to run it: WebCommand.h. `Fields` lists what is read from the
// reply: see JsonRecord.h.
namespace GameMain::API
{
struct ChestLootItem
{
    int32_t ItemId = 0, Quantity = 0;

    static void Fields(auto& self, auto&& json)
    {
        json("itemId", self.ItemId);
        json("quantity", self.Quantity);
    }
};

struct ChestLootResult
{
    int32_t ItemId = 0; // never sent
    std::string Type;
    std::vector<ChestLootItem> Items;

    static void Fields(auto& self, auto&& json)
    {
        const auto result = json.Inner("data").Inner("data"); // one inside the other
        result("type", self.Type);
        result.OrNull("items", self.Items);
    }
};

struct WikiChestLootService final : ApiServerCommand<ChestLootResult>
{
    explicit WikiChestLootService(uint32_t itemId)
        : ApiServerCommand(Method::Post, WebSettings::Current().WikiServer, PlayerPath("/chest-loot/{}", itemId),
                           DefaultTimeout)
    {
    }
    // Signs the request itself: only commands to the game's own services do so automatically.
    std::optional<Json> MakeRequestContent() const override
    {
        const auto* player = MallUrlParameters::Current();
        return Json::Object{{"sas", player ? player->Sas : ""}, {"epochTime", player ? player->EpochTime : 0}};
    }
};
}
