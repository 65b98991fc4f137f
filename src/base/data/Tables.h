#pragma once

namespace GameMain::MetaData
{
// Makes the 29 tables known to the table database; before it loads.
void RegisterTables();
}
