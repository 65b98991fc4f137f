#pragma once
#include <string>
#include <string_view>

namespace GameMain
{
// Returns the text in capitals, by the rules of the player's language: Turkish "i" keeps its dot, Greek letters lose
// their accents. Only for displayed texts; keys need Upper(), which is the same in all languages.
std::string ToUpperLocalized(std::string_view text);
}
