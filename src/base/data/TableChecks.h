#pragma once
#include <string>
#include <vector>

namespace GameMain::MetaData
{
// What is wrong between the rows of the loaded tables: numbers used twice, references to nothing, formulas that can't be
// read, things without a name. For the asset compiler; the game trusts what it loads.
std::vector<std::string> CheckTables();
}
