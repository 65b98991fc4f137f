#pragma once
#include "core/Namespaces.h"
#include <cstdint>
#include <optional>
#include <string>

namespace GameMain
{
// The player's link to the item mall, signed by the game server. Its parameters also authenticate requests to the
// game's web services.
struct MallUrlParameters
{
    std::string BaseUrl; // scheme, host and path
    int32_t PlayerId = 0;
    std::string CountryCode;
    int32_t ServerId = 0;
    uint32_t EpochTime = 0; // when it was signed, Unix seconds
    std::string Sas;        // the signature
    uint32_t Race = 0;

    bool IsValid() const;                                                   // doesn't check the signature
    static std::optional<MallUrlParameters> Parse(const std::string& link); // none if a number is missing or malformed

    // Returns the parameters of the current player; null without a player. GamePlayer sets this function.
    static inline const MallUrlParameters* (*Current)() = []() -> const MallUrlParameters* { return nullptr; };
};
}
