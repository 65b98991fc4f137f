#pragma once
#include <cstdint>
#include <span>
#include <string_view>

namespace GameMain
{
// The categories of the market. Keys are those of the game's texts; some types and subtypes exist only in the market's
// search.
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
