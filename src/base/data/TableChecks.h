#pragma once
#include <string>
#include <vector>

namespace GameMain::MetaData
{
// Returns mistakes in the loaded tables: duplicate IDs, references to missing rows, invalid formulas and missing
// texts. For the asset compiler; the game trusts the tables that it loads.
std::vector<std::string> CheckTables();
}
