#pragma once
#include <cstdint>
#include <span>
#include <string_view>

namespace GameMain
{
// The categories of the market, each with several kinds of items.
struct MarketKind
{
    std::string_view Key; // of its name among the game's texts
    uint8_t Type;         // EnumItemType, or a type that exists only in the market's search
    int32_t SubType;
};
struct MarketCategory
{
    std::string_view Key; // of its name among the game's texts
    std::span<const MarketKind> Kinds;
};

std::span<const MarketCategory> ListMarketCategories();
}
