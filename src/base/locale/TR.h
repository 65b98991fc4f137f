#pragma once
#include "locale/LocalizationManager.h"

namespace GameMain
{
// Returns the text of a key in the player's language: `TR::LocalizeGame("CHAT_SHOUT_COOLDOWN", time)`, or the key if
// there is no text. Without arguments, placeholders stay as {0} for the caller to fill, and "" in the table means one
// quotation mark.
class TR
{
public:
    template<class... Args> static std::string L(std::string_view key, EnumLocalizeType type, const Args&... args)
    {
        if (!LocalizationManager::Instantiated()) return std::string(key); // the game is starting
        if constexpr (sizeof...(Args) == 0)
            return LocalizationManager::Instance().Localize(type, key);
        else
            return LocalizationManager::Instance().Localize(type, false, key,
                                                            std::array<FormatArg, sizeof...(Args)>{FormatArg(args)...});
    }
    template<class... Args> static std::string LocalizeGame(std::string_view key, const Args&... args)
    {
        return L(key, EnumLocalizeType::Game, args...);
    }
    template<class... Args> static std::string LocalizeInterface(std::string_view key, const Args&... args)
    {
        return L(key, EnumLocalizeType::Interface, args...);
    }
    template<class... Args> static std::string LocalizeSkill(std::string_view key, const Args&... args)
    {
        return L(key, EnumLocalizeType::Skill, args...);
    }
    template<class... Args> static std::string LocalizeQuest(std::string_view key, const Args&... args)
    {
        return L(key, EnumLocalizeType::Quest, args...);
    }
    template<class... Args> static std::string LocalizeSystem(std::string_view key, const Args&... args)
    {
        return L(key, EnumLocalizeType::System, args...);
    }
    static std::string LocalizeMob(std::string_view key) { return L(key, EnumLocalizeType::Mob); }
    // `emptyIfNotFound` is for descriptions and summaries, which not all items have.
    static std::string LocalizeItem(std::string_view key, bool emptyIfNotFound)
    {
        return LocalizationManager::Instance().Localize(EnumLocalizeType::Item, emptyIfNotFound, key, {});
    }
    static std::string LocalizeItem(int64_t id) { return LocalizeItem(std::to_string(id), false); } // its name
};

struct TimeHelper
{
    static std::string SecondToDHM(int32_t time); // of seconds: "59 s", "1d 1h 1m1s"
};
}
