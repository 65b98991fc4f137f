#pragma once
#include "core/Names.h"
#include "runtime/Clock.h"

namespace VuriZaz
{
// A date that never was: the first day of the calendar.
inline constexpr LocalTime NoDate = std::chrono::local_days(std::chrono::year(1) / 1 / 1);
}
