#include "server/web/MarketSearch.h"
#include <algorithm>
#include <fmt/format.h>

namespace DevServer
{
using Platform::Json;

namespace
{
constexpr int32_t Any = -1, Group = 250; // Group: a type that only the market knows, for items of several types

struct MarketKind
{
    int32_t type, subType; // in the request
    EnumItemType itemType;
    int32_t first = 0, last = 255; // subtypes
};
constexpr MarketKind Kinds[] = {
    {ITEM_TYPE_RESOURCE, 0, ITEM_TYPE_RESOURCE},
    {ITEM_TYPE_RUVEK, 0, ITEM_TYPE_RUVEK},
    {Group, 0, ITEM_TYPE_PICK},
    {Group, 1, ITEM_TYPE_RESOURCE, RESOURCE_CRYSTAL, RESOURCE_ORE},
    {Group, 2, ITEM_TYPE_FISH},
    {Group, 2, ITEM_TYPE_RESOURCE, RESOURCE_FISHBONE, RESOURCE_BUCKET},
    {Group, 2, ITEM_TYPE_USE, USE_BUCKET, USE_BUCKET}, // outdoor equipment such as campfires
    {Group, 3, ITEM_TYPE_USE, USE_ABILITY_UP, USE_AFFECT},
    {Group, 3, ITEM_TYPE_BLEND},
    {Group, 4, ITEM_TYPE_HAIR},
    {Group, 5, ITEM_TYPE_USE, USE_POTION, USE_POTION},
    {Group, 5, ITEM_TYPE_USE, USE_POTION_NODELAY, USE_INVISIBILITY},
    {Group, 5, ITEM_TYPE_USE, USE_POTION_CONTINUE, USE_POTION_CONTINUE},
    {Group, 6, ITEM_TYPE_USE, USE_TUNING, USE_TUNING},
    {Group, 6, ITEM_TYPE_USE, USE_DETACHMENT, USE_DETACHMENT},
    {Group, 6, ITEM_TYPE_USE, USE_CLEAN_SOCKET, USE_ADD_ATTRIBUTE2},
    {Group, 250, ITEM_TYPE_UNIQUE},
    {Group, 250, ITEM_TYPE_RING},
};

// Whether the row belongs to the requested type and subtype. Only a group can be requested without a subtype.
bool IsRequested(const MarketKind& row, int32_t type, int32_t subType)
{
    if (row.type != type) return false;
    return row.subType == subType || (type == Group && subType == Any);
}

bool Contains(const MarketKind& row, const ItemData& kind)
{
    return kind.Type == row.itemType && kind.SubType >= row.first && kind.SubType <= row.last;
}

// Types without a row of their own are those of the items.
bool FitsType(const ItemData& kind, int32_t type, int32_t subType)
{
    bool hasRow = false;
    for (const MarketKind& row : Kinds)
    {
        if (!IsRequested(row, type, subType)) continue;
        if (Contains(row, kind)) return true;
        hasRow = true;
    }
    if (hasRow) return false;
    return (type == Any || type == kind.Type) && (subType == Any || subType == kind.SubType);
}

int32_t NumberOf(const Json& from, std::string_view name, int32_t missing)
{
    const Json* member = from.Find(name);
    const auto* number = member ? member->As<int32_t>() : nullptr;
    return number ? *number : missing;
}
}

int64_t LevelFor(const ItemData& kind)
{
    for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; ++i)
        if (const auto limit = kind.GetLimit(i); limit.Type == LIMIT_LEVEL) return limit.Value;
    return 0;
}

int32_t MarketSearch::Number(std::string_view name) const { return NumberOf(_request, name, Any); }

const Json::Array& MarketSearch::List(std::string_view name) const
{
    static const Json::Array none;
    const Json* member = _request.Find(name);
    const auto* list = member ? member->As<Json::Array>() : nullptr;
    return list ? *list : none;
}

bool MarketSearch::Holds(const char* first, const char* last, int64_t value) const
{
    const int32_t from = Number(first), to = Number(last);
    return value >= from && (to == Any || value <= to);
}

bool MarketSearch::FitsKind(const ItemData& kind) const
{
    const int32_t job = Number("job");
    return FitsType(kind, Number("type"), Number("subType")) && (job <= 0 || !kind.IsAntiFlag(EnumItemAntiFlag(job))) &&
           Holds("levelStart", "levelEnd", LevelFor(kind)) &&
           Holds("refineStart", "refineEnd", kind.IsEquipment() ? kind.Id % 10 : 0);
}

bool MarketSearch::Fits(const OfflineshopItemInfo& offer) const
{
    const OfflineshopItemInfoEx& item = offer.Item;
    const auto vnum = int32_t(item.Vnum), one = Number("itemId");
    const Json::Array& ids = List("itemIds");
    if ((one > 0 && one != vnum) || (!ids.empty() && std::ranges::find(ids, Json(vnum)) == ids.end())) return false;
    if (!Holds("minStack", "maxStack", item.Count)) return false;
    // The skill of a book.
    const auto hasSkill = [&](const Json& skill) { return NumberOf(skill, "value", 0) == int32_t(item.Sockets[0]); };
    const auto hasBonus = [&](const Json& wanted) {
        return std::ranges::any_of(item.Attributes, [&](const PlayerItemAttribute& own) {
            return own.Type == NumberOf(wanted, "type", 0) && own.Value >= NumberOf(wanted, "valMin", INT16_MIN) &&
                   own.Value <= NumberOf(wanted, "valMax", INT16_MAX);
        });
    };
    if (!std::ranges::all_of(List("attributes"), hasSkill) || !std::ranges::all_of(List("filterAttributes"), hasBonus))
        return false;
    const ItemData* kind = FindItemKind(item.Vnum);
    return !kind || FitsKind(*kind);
}

std::vector<const OfflineshopItemInfo*> MarketSearch::Find(const std::map<uint32_t, OfflineShop>& shops) const
{
    std::vector<const OfflineshopItemInfo*> found;
    for (const auto& [owner, shop] : shops)
        for (const OfflineshopItemInfo& offer : shop.Items)
            if (Fits(offer)) found.push_back(&offer);
    std::ranges::stable_sort(found, {}, [](const OfflineshopItemInfo* offer) { return offer->PriceInfo.Gold; });
    return found;
}

Json TellOffer(const OfflineshopItemInfo& offer, const OfflineShop& shop)
{
    const OfflineshopItemInfoEx& item = offer.Item;
    Json told = Json::Object{{"owner_id", int64_t(offer.OwnerId)},
                             {"item_id", int64_t(offer.ItemId)},
                             {"price_yang", int64_t(offer.PriceInfo.Gold)},
                             {"vnum", int64_t(item.Vnum)},
                             {"count", int64_t(item.Count)},
                             {"name", shop.Info.Name}};
    for (size_t i = 0; i < item.Sockets.size(); ++i)
        told[fmt::format("socket{}", i)] = int64_t(item.Sockets[i]);
    for (size_t i = 0; i < item.Attributes.size(); ++i)
    {
        told[fmt::format("attr{}", i)] = int32_t(item.Attributes[i].Type);
        told[fmt::format("attrval{}", i)] = int32_t(item.Attributes[i].Value);
    }
    return told;
}
}
