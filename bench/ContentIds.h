#pragma once
#include <cstdint>

// IDs from the game's tables.
namespace ContentIds
{
// Items
inline constexpr uint32_t RecruitSword = 10, RecruitPlate = 11200, BrassPlate = 11210, IronCap = 12200;
inline constexpr uint32_t RedPotion = 27001, StrongRedPotion = 27002;
// Races
inline constexpr uint32_t Wolf = 102, ShopSmith = 9001, CraftingSmith = 20016;
}
