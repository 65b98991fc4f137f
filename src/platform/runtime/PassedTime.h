#pragma once

namespace Platform
{
// Seconds since the start, as Clock::RealTime() but without what scripts have skipped: for whoever waits for another machine.
double PassedTime();
}
