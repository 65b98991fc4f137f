#pragma once
#include <string>
#include <string_view>

namespace GameMain::MetaData
{
inline constexpr std::string_view DatabaseAddress = "GameData/Corvane.bytes";
std::string TextsAddress(std::string_view part, std::string_view code); // of what the table database asks its loader for

// Makes the 29 tables known to the table database; before it loads.
void RegisterTables();
}
