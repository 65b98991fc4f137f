#pragma once
#include "core/TextureManager.h"

namespace GameMain
{
// Returns the large portrait of a race; null for an unknown race. `suffix` is the end of the file name.
inline Asset<Picture> GetPortrait(uint32_t race, std::string_view suffix = "")
{
    static constexpr const char* Names[] = {"warrior_m",  "assassin_w", "sura_m",   "shaman_w", "warrior_w",
                                            "assassin_m", "sura_w",     "shaman_m", "wolfman_m"};
    if (race >= std::size(Names)) return nullptr;
    return TextureManager::Instance().GetOrCreateSprite(
        fmt::format("ui/Common/Character/Face/{}{}.tga", Names[race], suffix));
}

// Returns the portrait for shape 0 or 1, between which new characters choose. It shows them without armour.
inline Asset<Picture> GetShapePortrait(uint32_t race, size_t shape) { return GetPortrait(race, shape ? "_1" : "_0"); }
}
