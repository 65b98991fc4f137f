#pragma once
#include "core/Singleton.h"
#include "locale/Languages.h"
#include "locale/LocalizationProvider.h"

namespace GameMain
{
// Knows the player's language and all texts in it. Made once, after the game database has been loaded; `TR` is the short
// way to it. Main thread only.
class LocalizationManager : public Singleton<LocalizationManager>
{
public:
    LocalizationManager(); // as preferences say, else the device

    EnumGameLanguage GetCurrent() const { return _currentLanguage; }
    std::string_view GetLanguageKey() const { return LanguageCodes[size_t(_currentLanguage)]; } // "ae" to "tr"
    void SetCurrent(EnumGameLanguage language);
    static void SetCurrentNext(EnumGameLanguage language); // from the next start on

    std::string Localize(EnumLocalizeType type, bool emptyIfNotFound, std::string_view key, std::span<const FormatArg> args)
    { return _providers[size_t(type)].Localize(IsArabic(), emptyIfNotFound, key, args); }
    std::string Localize(EnumLocalizeType type, std::string_view key) { return _providers[size_t(type)].Localize(IsArabic(), key); }

    // Server texts hold tokens: "<{KEY}{ARGUMENT}>" is the quest text of KEY with its arguments filled in. These are texts,
    // further tokens, skills ("s|5") or monsters ("[MOB", seven characters, the number, "]"). Without `checkScope` a token
    // ends at the first ">", whatever began inside it.
    std::string ParseLocalized(std::string_view text, bool checkScope = true);
    std::string UnpackLocalized(std::string_view packed); // what stands between the outer braces
    static std::string ParseSegment(std::string_view segment);
    static std::string GetLocalizedStringFromKey(std::string_view key);

private:
    void Speak(); // texts, and the way in which screens are read
    bool IsArabic() const { return _currentLanguage == EnumGameLanguage::Arabic; }

    EnumGameLanguage _currentLanguage;
    std::array<LocalizationProvider, size_t(EnumLocalizeType::MAX)> _providers;
};
}
