#include "server/web/MarketSearch.h"
#include <algorithm>
#include <fmt/format.h>

namespace DevServer
{
using Platform::Json;

namespace
{
constexpr int32_t Any = -1;
// A type that only the market knows, for items of several types. MarketCategories.cpp has its subtypes.
constexpr int32_t Group = 250;

// The items that belong to a type and subtype of the request.
struct MarketKind
{
    int32_t type, subType; // in the request
    EnumItemType itemType;
    int32_t minSubType = 0, maxSubType = 255; // of the items
};
constexpr MarketKind Kinds[] = {
    // The market has one category for each of these types. It asks for subtype 0, but means all.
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

// Whether the row belongs to the requested type and subtype. Without a subtype, all rows of a group do; other types
// then need no row, see MatchesType().
bool IsRequested(const MarketKind& row, int32_t type, int32_t subType)
{
    if (row.type != type) return false;
    return row.subType == subType || (type == Group && subType == Any);
}

bool Contains(const MarketKind& row, const ItemData& kind)
{
    return kind.Type == row.itemType && kind.SubType >= row.minSubType && kind.SubType <= row.maxSubType;
}

// For types without a row in Kinds, the request has the types of the items.
bool MatchesType(const ItemData& kind, int32_t type, int32_t subType)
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

int32_t NumberOr(int32_t missing, const Json& object, std::string_view field)
{
    const Json* member = object.Find(field);
    const auto* number = member ? member->As<int32_t>() : nullptr;
    return number ? *number : missing;
}

bool HasBonus(const OfflineshopItemInfoEx& item, const Json& wanted)
{
    return std::ranges::any_of(item.Attributes, [&](const PlayerItemAttribute& bonus) {
        return bonus.Type == NumberOr(0, wanted, "type") && bonus.Value >= NumberOr(INT16_MIN, wanted, "valMin") &&
               bonus.Value <= NumberOr(INT16_MAX, wanted, "valMax");
    });
}
}

int64_t MinLevelFor(const ItemData& kind)
{
    for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; ++i)
        if (const auto limit = kind.GetLimit(i); limit.Type == LIMIT_LEVEL) return limit.Value;
    return 0;
}

int32_t MarketSearch::Number(std::string_view field) const { return NumberOr(Any, _request, field); }

const Json::Array& MarketSearch::List(std::string_view field) const
{
    static const Json::Array empty;
    const Json* member = _request.Find(field);
    const auto* list = member ? member->As<Json::Array>() : nullptr;
    return list ? *list : empty;
}

bool MarketSearch::IsInRange(const char* minField, const char* maxField, int64_t value) const
{
    const int32_t min = Number(minField), max = Number(maxField);
    return value >= min && (max == Any || value <= max);
}

bool MarketSearch::MatchesKind(const ItemData& kind) const
{
    const int32_t job = Number("job"); // the flag of items that this job can't use
    if (job > 0 && kind.IsAntiFlag(EnumItemAntiFlag(job))) return false;
    const int32_t refineGrade = kind.IsEquipment() ? kind.Id % 10 : 0; // as GetRefine(), but other items have none
    return MatchesType(kind, Number("type"), Number("subType")) &&
           IsInRange("levelStart", "levelEnd", MinLevelFor(kind)) && IsInRange("refineStart", "refineEnd", refineGrade);
}

bool MarketSearch::Matches(const OfflineshopItemInfo& offer) const
{
    const OfflineshopItemInfoEx& item = offer.Item;
    const auto vnum = int32_t(item.Vnum);
    if (const int32_t wanted = Number("itemId"); wanted > 0 && wanted != vnum) return false;
    const Json::Array& wantedIds = List("itemIds");
    if (!wantedIds.empty() && std::ranges::find(wantedIds, Json(vnum)) == wantedIds.end()) return false;
    if (!IsInRange("minStack", "maxStack", item.Count)) return false;

    // "attributes" names the skill of a book, which is in its first socket.
    const auto hasSkill = [&](const Json& skill) { return NumberOr(0, skill, "value") == int32_t(item.Sockets[0]); };
    if (!std::ranges::all_of(List("attributes"), hasSkill)) return false;
    const auto hasBonus = [&](const Json& wanted) { return HasBonus(item, wanted); };
    if (!std::ranges::all_of(List("filterAttributes"), hasBonus)) return false;

    const ItemData* kind = FindItemKind(item.Vnum);
    return !kind || MatchesKind(*kind);
}

std::vector<const OfflineshopItemInfo*> MarketSearch::Find(const std::map<uint32_t, OfflineShop>& shops) const
{
    std::vector<const OfflineshopItemInfo*> found;
    for (const auto& [owner, shop] : shops)
        for (const OfflineshopItemInfo& offer : shop.Items)
            if (Matches(offer)) found.push_back(&offer);
    std::ranges::stable_sort(found, {}, [](const OfflineshopItemInfo* offer) { return offer->PriceInfo.Gold; });
    return found;
}

Json OfferToJson(const OfflineshopItemInfo& offer, const OfflineShop& shop)
{
    const OfflineshopItemInfoEx& item = offer.Item;
    Json json = Json::Object{{"owner_id", int64_t(offer.OwnerId)},
                             {"item_id", int64_t(offer.ItemId)},
                             {"price_yang", int64_t(offer.PriceInfo.Gold)},
                             {"vnum", int64_t(item.Vnum)},
                             {"count", int64_t(item.Count)},
                             {"name", shop.Info.Name}};
    for (size_t i = 0; i < item.Sockets.size(); ++i)
        json[fmt::format("socket{}", i)] = int64_t(item.Sockets[i]);
    for (size_t i = 0; i < item.Attributes.size(); ++i)
    {
        json[fmt::format("attr{}", i)] = int32_t(item.Attributes[i].Type);
        json[fmt::format("attrval{}", i)] = int32_t(item.Attributes[i].Value);
    }
    return json;
}
}
