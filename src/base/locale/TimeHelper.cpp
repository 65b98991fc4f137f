#include "locale/TR.h"

namespace GameMain
{
std::string TimeHelper::SecondToDHM(int32_t time)
{
    const auto unit = [](std::string_view key) { return TR::LocalizeGame(key); };
    if (time < 60) return fmt::format("{} {}", time, unit("SECOND"));
    const int32_t days = time / 86400, hours = time / 3600 % 24, minutes = time / 60 % 60, seconds = time % 60;
    std::string text; // such as "1d 1h 1m1s": no blank between minutes and seconds
    if (days > 0) text += fmt::format("{}{} ", days, unit("DAY"));
    if (hours > 0) text += fmt::format("{}{} ", hours, unit("HOUR"));
    if (minutes > 0) text += fmt::format("{}{}", minutes, unit("MINUTE"));
    if (seconds > 0) text += fmt::format("{}{}", seconds, unit("SECOND"));
    return text;
}
}
