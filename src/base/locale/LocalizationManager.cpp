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
// Preferences: the language, and the one that takes effect at the next start.
constexpr std::string_view LanguageSetting = "Language", NextLanguageSetting = "LanguageNext";

template<class Table> std::string LookUp(std::string_view key) { return std::string(Table::GetLocalized(key)); }

std::optional<EnumGameLanguage> ReadLanguage(std::string_view setting) // none if it isn't set or invalid
{
    const int32_t number = Preferences::Get(setting, -1);
    if (number < 0 || number >= int32_t(EnumGameLanguage::MAX)) return std::nullopt;
    return EnumGameLanguage(number);
}

EnumGameLanguage GetDeviceLanguage() // English if the game doesn't have it
{
    EnumGameLanguage language{};
    const bool known = ReadEnum(Device::Language().value_or(""), language) && language != EnumGameLanguage::MAX;
    return known ? language : EnumGameLanguage::English;
}

std::optional<std::string> LoadTexts(std::string_view /*part: always "Locale"*/, std::string_view languageCode)
{
    const std::string address = MetaData::TextsAddress(IsPseudoLocaleActive() ? "en" : languageCode);
    const auto releaseAtOnce = [](AssetHandle handle) { Assets::Release(handle); }; // the texts are copied
    const auto file = Assets::LoadNow<std::string>(address, releaseAtOnce);
    if (!file) return {};
    return IsPseudoLocaleActive() ? PseudoLocalizeTables(*file) : *file;
}
}

LocalizationManager::LocalizationManager()
    : _providers{// in the order of EnumLocalizeType
                 LocalizationProvider(&LookUp<MetaData::LocaleGame>),
                 LocalizationProvider(&LookUp<MetaData::LocaleInterface>),
                 LocalizationProvider(&LookUp<MetaData::LocaleItem>),
                 LocalizationProvider(&LookUp<MetaData::LocaleMob>),
                 LocalizationProvider(&LookUp<MetaData::LocaleSkill>),
                 LocalizationProvider(&LookUp<MetaData::LocaleQuest>),
                 LocalizationProvider(&LookUp<MetaData::LocaleSystem>)}
{
    if (const auto next = ReadLanguage(NextLanguageSetting))
    {
        Preferences::Set(LanguageSetting, int32_t(*next));
        Preferences::Remove(NextLanguageSetting);
    }
    const auto chosen = ReadLanguage(LanguageSetting);
    _currentLanguage = chosen ? *chosen : GetDeviceLanguage();
    MetaData::Callbacks.LocalizeSkill = [](const std::string& key, float min, float max) {
        return TR::LocalizeSkill(key, min, max);
    };
    TableDatabase::SetLocaleLoader(&LoadTexts);
    ApplyLanguage();
}

void LocalizationManager::ApplyLanguage()
{
    TableDatabase::SetLocale(GetLanguageKey());
    Mirror::Switch(IsArabic());
}

void LocalizationManager::SetCurrent(EnumGameLanguage language)
{
    _currentLanguage = language;
    Preferences::Set(LanguageSetting, int32_t(language));
    if (Preferences::Has(NextLanguageSetting)) Preferences::Remove(NextLanguageSetting);
    ApplyLanguage();
    for (LocalizationProvider& provider : _providers)
        provider.ClearCache();
    if (const auto* changed = LanguageChange()) (*changed)();
}

void LocalizationManager::SetCurrentNext(EnumGameLanguage language)
{
    Preferences::Set(NextLanguageSetting, int32_t(language));
}
}
