#include "screens/market/ItemNames.h"
#include "data/ItemData.h"
#include "locale/TR.h"
#include "tables/TableDatabase.h"

namespace GameMain
{
namespace
{
std::shared_ptr<const ItemNames> CollectNames()
{
    constexpr int32_t FirstItem = 10; // lower IDs are gold and the like
    std::unordered_map<std::string, int32_t> ids;
    std::vector<std::string> names;
    ids.reserve(size_t(MetaData::ItemData::CountEntities()));
    names.reserve(size_t(MetaData::ItemData::CountEntities()));
    for (const MetaData::ItemData& item : MetaData::ItemData::All())
    {
        if (item.Id < FirstItem) continue;
        const auto [entry, isNew] = ids.try_emplace(TR::LocalizeItem(item.GetLocaleName(), false), item.Id);
        if (isNew) names.push_back(entry->first);
    }
    return std::make_shared<const ItemNames>(TableDatabase::CurrentLocale(), std::move(ids),
                                             ChoiceOfTexts(std::move(names)));
}
}

std::shared_ptr<const ItemNames> ItemNames::Current()
{
    static std::shared_ptr<const ItemNames> current;
    if (!current) TableDatabase::AtUnload([] { current = nullptr; });
    if (!current || current->language != TableDatabase::CurrentLocale()) current = CollectNames();
    return current;
}
}
