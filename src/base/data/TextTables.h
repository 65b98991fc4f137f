#pragma once
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// A row is a text by its key, the row's name, in the language that is set.
template<class T> struct LocalizedTable : TableRow<T>
{
    static constexpr std::array<std::string_view, 16> Languages{"ae", "cz", "de", "dk", "en", "es", "fr", "gr", "hu", "it", "nl", "pl", "pt", "ro", "ru", "tr"};

    mutable std::string_view LocalizedValue; // until the language changes; write only what `KeepText` keeps

    static const T* GetEntityByKeyNameKey(std::string_view name) { return T::GetEntity(name); }
    static std::span<const T* const> FindEntitiesByIndexName(IndexRange range, std::string_view name, std::string_view last = {})
    { return Detail::Index<T, &T::name>::Find(range, name, last); }
};

struct LocaleGame final : LocalizedTable<LocaleGame>
{
};
struct LocaleSystem final : LocalizedTable<LocaleSystem>
{
};
struct LocaleInterface final : LocalizedTable<LocaleInterface>
{
};
struct LocaleMob final : LocalizedTable<LocaleMob>
{
};
struct LocaleItem final : LocalizedTable<LocaleItem>
{
};
struct LocaleQuest final : LocalizedTable<LocaleQuest>
{
};
struct LocaleSkill final : LocalizedTable<LocaleSkill>
{
};

// The languages that the game comes in.
struct Locale;
struct Localization final : TableRow<Localization>
{
    COLUMN(std::vector<Relation<MetaData::Locale>>, Locale)
    COLUMN(Relation<MetaData::Locale>, current)
};
struct Locale final : TableRow<Locale>
{
    COLUMN(Relation<MetaData::Localization>, Localization)
    COLUMN(std::string_view, Flag)
    COLUMN(bool, IsActive)
};
}
