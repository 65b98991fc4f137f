#pragma once
#include "core/TextureManager.h"

namespace GameMain
{
// The large picture of who is of this race; none for a strange one.
inline Asset<Picture> FaceOf(uint32_t race)
{
    static constexpr const char* Names[] = {"warrior_m", "assassin_w", "sura_m", "shaman_w", "warrior_w", "assassin_m", "sura_w", "shaman_m", "wolfman_m"};
    return race < std::size(Names) ? TextureManager::Instance().GetOrCreateSprite(fmt::format("ui/Common/Character/Face/{}.tga", Names[race])) : nullptr;
}
}
