#include "locale/LocalizationManager.h"
#include "assets/Assets.h"
#include "data/DataCallbacks.h"
#include "data/Tables.h"
#include "data/TextTables.h"
#include "locale/PseudoLocalization.h"
#include "locale/TR.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "ui/Mirror.h"

namespace GameMain
{
namespace
{
constexpr std::string_view Chosen = "Language", ChosenNext = "LanguageNext";

template<class Table> std::string LookUp(std::string_view key) { return std::string(Table::GetLocalized(key)); }

std::optional<EnumGameLanguage> Stored(std::string_view preference)
{
    const int32_t number = Preferences::Get(preference, -1);
    return number >= 0 && number < int32_t(EnumGameLanguage::MAX) ? std::optional(EnumGameLanguage(number))
                                                                  : std::nullopt;
}

EnumGameLanguage OfDevice()
{
    EnumGameLanguage language{};
    const bool known = ReadEnum(Device::Language().value_or(""), language) && language != EnumGameLanguage::MAX;
    return known ? language : EnumGameLanguage::English;
}

std::optional<std::string> LoadTexts(std::string_view part, std::string_view code)
{
    const std::string address = MetaData::TextsAddress(part, IsPseudoLocaleActive() ? "en" : code);
    const auto file = Assets::LoadNow<std::string>(address, [](AssetHandle handle) { Assets::Release(handle); });
    if (!file) return {};
    return IsPseudoLocaleActive() ? PseudoLocalizeTables(*file) : *file;
}
}

LocalizationManager::LocalizationManager()
    : _providers{LocalizationProvider(&LookUp<MetaData::LocaleGame>),
                 LocalizationProvider(&LookUp<MetaData::LocaleInterface>),
                 LocalizationProvider(&LookUp<MetaData::LocaleItem>),
                 LocalizationProvider(&LookUp<MetaData::LocaleMob>),
                 LocalizationProvider(&LookUp<MetaData::LocaleSkill>),
                 LocalizationProvider(&LookUp<MetaData::LocaleQuest>),
                 LocalizationProvider(&LookUp<MetaData::LocaleSystem>)}
{
    if (const auto next = Stored(ChosenNext))
    {
        Preferences::Set(Chosen, int32_t(*next));
        Preferences::Remove(ChosenNext);
    }
    const auto chosen = Stored(Chosen);
    _currentLanguage = chosen ? *chosen : OfDevice();
    MetaData::Callbacks.LocalizeSkill = [](const std::string& key, float first, float second) {
        return TR::LocalizeSkill(key, first, second);
    };
    TableDatabase::SetLocaleLoader(&LoadTexts);
    Speak();
}

void LocalizationManager::Speak()
{
    TableDatabase::SetLocale(GetLanguageKey());
    Mirror::Switch(IsArabic());
}

void LocalizationManager::SetCurrent(EnumGameLanguage language)
{
    _currentLanguage = language;
    Preferences::Set(Chosen, int32_t(language));
    if (Preferences::Has(ChosenNext)) Preferences::Remove(ChosenNext);
    Speak();
    for (LocalizationProvider& provider : _providers)
        provider.ClearCache();
    if (const auto* changed = LanguageChange()) (*changed)();
}

void LocalizationManager::SetCurrentNext(EnumGameLanguage language) { Preferences::Set(ChosenNext, int32_t(language)); }
}
