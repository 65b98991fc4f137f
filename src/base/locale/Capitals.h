#pragma once
#include <string>
#include <string_view>

namespace GameMain
{
// In capitals as the player's language writes them: Turkish "i" keeps its dot, Greek letters lose their accents. Only for
// texts that are shown; keys take Upper, which is the same in every country.
std::string Capitals(std::string_view text);
}
