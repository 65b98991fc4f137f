#include "races/RaceTimings.h"
#include "data/MobTables.h"
#include "runtime/Find.h"

namespace VuriZaz
{
const RaceTiming* RaceTimings::Find(uint32_t race) const
{
    const auto* row = GameMain::MetaData::RaceList::GetEntityByKeyKey_Id(int32_t(race));
    return row ? FindBy(Races, row->Path, &RaceTiming::Path) : nullptr;
}
}
