#pragma once
#include "core/Namespaces.h"
#include "runtime/Clock.h"

namespace VuriZaz
{
// Stands for a missing date: the first day of the calendar.
inline constexpr LocalTime NoDate = std::chrono::local_days(std::chrono::year(1) / 1 / 1);
}
