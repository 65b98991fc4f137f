#pragma once
#include "machine/Preferences.h"
#include "model/GamePlayer.h"

namespace GameMain
{
// Settings that are stored for each character. A record of settings lists its values and their keys in `Fields`:
// `setting("_Gold", self.IsGold)`. The stored key is prefix, character name and this suffix: "PetSetting_Ilveth_Gold".
// Nothing is read or written while the character's name is unknown.
class CharacterPreferences
{
public:
    // Values that aren't stored yet get their defaults.
    template<class Settings> static void Load(std::string_view prefix, Settings& settings)
    {
        if (GamePlayer::Instance().GetName().empty()) return;
        settings = {};
        Settings::Fields(settings, [&](std::string_view suffix, auto& value) {
            const int32_t stored = Preferences::Get(Key(prefix, suffix), int32_t(value));
            if constexpr (std::is_same_v<decltype(value), bool&>)
                value = stored == 1;
            else
                value = stored;
        });
    }

    // Returns false if nothing was written.
    template<class Settings> static bool Save(std::string_view prefix, const Settings& settings)
    {
        if (GamePlayer::Instance().GetName().empty()) return false;
        Settings::Fields(settings, [&](std::string_view suffix, const auto& value) {
            Preferences::Set(Key(prefix, suffix), int32_t(value));
        });
        return true;
    }

private:
    static std::string Key(std::string_view prefix, std::string_view suffix)
    {
        return fmt::format("{}{}{}", prefix, GamePlayer::Instance().GetName(), suffix);
    }
};
}
