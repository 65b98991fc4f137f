#pragma once
#include <array>
#include <string>
#include <string_view>

namespace GameMain::MetaData
{
// The codes of the game's languages, also the columns of its text tables.
inline constexpr std::array<std::string_view, 16> Languages{"ae", "cz", "de", "dk", "en", "es", "fr", "gr", "hu", "it", "nl", "pl", "pt", "ro", "ru", "tr"};

inline constexpr std::string_view DatabaseAddress = "GameData/Corvane.bytes";
std::string TextsAddress(std::string_view part, std::string_view code); // of what the table database asks its loader for

// Makes the 29 tables known to the table database; before it loads.
void RegisterTables();
}
