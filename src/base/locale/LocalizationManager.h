#pragma once
#include "core/Singleton.h"
#include "locale/Languages.h"
#include "locale/LocalizationProvider.h"

namespace GameMain
{
// Manages the player's language and all texts in it. Created once, after the game database was loaded. `TR` has
// shortcuts for its functions. Main thread only.
class LocalizationManager : public Singleton<LocalizationManager>
{
public:
    LocalizationManager(); // uses the stored language, otherwise that of the device

    EnumGameLanguage GetCurrent() const { return _currentLanguage; }
    std::string_view GetLanguageKey() const { return LanguageCodes[size_t(_currentLanguage)]; } // "ae" to "tr"
    void SetCurrent(EnumGameLanguage language);
    static void SetCurrentNext(EnumGameLanguage language); // takes effect at the next start

    std::string Localize(EnumLocalizeType type, bool emptyIfNotFound, std::string_view key,
                         std::span<const FormatArg> args)
    {
        return _providers[size_t(type)].Localize(IsArabic(), emptyIfNotFound, key, args);
    }
    std::string Localize(EnumLocalizeType type, std::string_view key)
    {
        return _providers[size_t(type)].Localize(IsArabic(), key);
    }

    // Replaces the tokens in a server text: "<{KEY}{ARGUMENT}>" becomes the quest text of KEY with its arguments filled
    // in. Arguments are texts, tokens without arguments of their own, skills ("s|5") or monsters ("[MOB value;107]",
    // where any seven characters may be before the ID).
    // Without `checkScope`, a token ends at the first ">", even if that belongs to a nested one.
    std::string ParseLocalized(std::string_view text, bool checkScope = true);
    std::string UnpackLocalized(std::string_view packed);      // translates a token, given without "<{" and "}>"
    static std::string ParseSegment(std::string_view segment); // translates an argument
    static std::string GetLocalizedStringFromKey(std::string_view key);

private:
    void ApplyLanguage(); // loads its texts and sets its reading direction
    bool IsArabic() const { return _currentLanguage == EnumGameLanguage::Arabic; }

    EnumGameLanguage _currentLanguage;
    std::array<LocalizationProvider, size_t(EnumLocalizeType::MAX)> _providers;
};
}
