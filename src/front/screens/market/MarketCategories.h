#pragma once
#include <cstdint>
#include <span>
#include <string_view>

namespace GameMain
{
// What the market sorts offers by. Texts are keys of the game; types and subtypes are the market's own where no item has them.
struct MarketKind
{
    std::string_view Key;
    uint8_t Type;
    int32_t SubType;
};
struct MarketCategory
{
    std::string_view Key;
    std::span<const MarketKind> Kinds;
};

std::span<const MarketCategory> ListMarketCategories();
}
