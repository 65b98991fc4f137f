#pragma once
#include <string>
#include <string_view>

namespace GameMain::MetaData
{
inline constexpr std::string_view DatabaseAddress = "GameData/Corvane.bytes";
// Returns the address of the separate database with the texts of one language: "GameData/Corvane_Locale_en.bytes" for
// "en".
std::string TextsAddress(std::string_view languageCode);

// Registers all tables with the table database, which needs them before it loads.
void RegisterTables();
}
