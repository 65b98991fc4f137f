#pragma once
#include <string>
#include <string_view>

namespace GameMain::MetaData
{
inline constexpr std::string_view DatabaseAddress = "GameData/Corvane.bytes";
std::string TextsAddress(std::string_view part, std::string_view code); // for the loader of the table database

// Registers all tables with the table database, which needs them before it loads.
void RegisterTables();
}
