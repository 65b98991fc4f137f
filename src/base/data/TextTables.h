#pragma once
#include "core/Namespaces.h"
#include "core/TextExtensions.h"
#include "locale/Languages.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// A table of texts in the current language. The name of a row is its text key. The tables below differ only in what
// their texts are for.
template<class T> struct LocalizedTable : TableRow<T>
{
    static constexpr auto Languages = LanguageCodes;

    mutable std::string_view LocalizedValue; // valid until the language changes; assign only results of `KeepText`

    static const T* GetEntityByKeyNameKey(std::string_view name) { return T::GetEntity(name); }
    static std::span<const T* const> FindEntitiesByIndexName(IndexRange range, std::string_view name,
                                                             std::string_view last = {})
    {
        return Platform::Detail::Index<T, &T::name>::Find(range, name, last);
    }

    // Returns an empty text if there is no row.
    static std::string_view GetLocalized(std::string_view key)
    {
        const T* row = T::GetEntity(key);
        return row ? row->LocalizedValue : std::string_view();
    }
};

struct LocaleGame final : LocalizedTable<LocaleGame>
{
};
struct LocaleSystem final : LocalizedTable<LocaleSystem>
{
    using LocalizedTable::GetLocalized;
    // Returns the text of a numbered server message.
    static std::string_view GetLocalized(uint16_t number) { return GetLocalized(std::to_string(number)); }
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
    // Ignores the case of the key, and returns the text in one line.
    static std::string GetLocalized(std::string_view key)
    {
        return ReplaceAll(std::string(LocalizedTable::GetLocalized(Upper(key))), "[ENTER]", " ");
    }
};
struct LocaleSkill final : LocalizedTable<LocaleSkill>
{
};

// Languages of the game. It doesn't read these two tables: locale/Languages.h has its list.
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

    auto RelatedLocalizationListUsingcurrentRelation() const // rows that have this locale as their current one
    {
        return MetaData::Localization::FindEntities(
            [this](const MetaData::Localization& row) { return row.current.Get() == this; });
    }
};
}
