#include "webapi/ShopService.h"
#include "webapi/AccountDigest.h"

namespace GameMain::API
{
ShopService::ShopService(int32_t serverId, ShopInput input)
    : ApiServerCommand(Method::Post, WebSettings::Current().MarketServer, fmt::format("shop/{}?page=1", serverId),
                       DefaultTimeout),
      _input(std::move(input))
{
}

// The request always goes to the market server, whatever the address says.
void ShopService::SetUrl(std::string address)
{
    for (size_t i = address.find(_apiUrl); i != address.npos; i = address.find(_apiUrl, i))
        address.erase(i, _apiUrl.size());
    _command = std::move(address);
}

std::optional<Json> ShopService::MakeRequestContent() const
{
    Json content = Json::Object{{"hash", AccountDigest::Hash()},     {"u", AccountDigest::Account()},
                                {"itemId", _input.ItemId},           {"type", _input.Type},
                                {"subType", _input.SubType},         {"job", _input.Job},
                                {"levelStart", _input.LevelStart},   {"levelEnd", _input.LevelEnd},
                                {"refineStart", _input.RefineStart}, {"refineEnd", _input.RefineEnd},
                                {"minStack", _input.QuantityStart},  {"maxStack", _input.QuantityEnd}};
    Json& attributes = content["attributes"] = Json::Array{};
    for (const auto& bonus : _input.Attributes)
        attributes.Add(Json::Object{{"type", int32_t(bonus.Type)}, {"value", int32_t(bonus.Value)}});
    Json& filters = content["filterAttributes"] = Json::Array{};
    for (const auto& bonus : _input.FilterAttributes)
        filters.Add(Json::Object{{"type", bonus.Type}, {"valMin", bonus.MinValue}, {"valMax", bonus.MaxValue}});
    Json& ids = content["itemIds"] = Json::Array{};
    for (const int32_t id : _input.ItemIds)
        ids.Add(id);
    return content;
}
}
