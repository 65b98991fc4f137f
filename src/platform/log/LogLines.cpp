#include "log/LogLines.h"
#include "log/RecentLines.h"
#include "runtime/Clock.h"
#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

namespace Platform
{
namespace
{
constexpr int MostEqual = 10; // a second

// Removes the bold and colour tags that some callers put around a level.
std::string Plain(std::string_view text)
{
    constexpr size_t LongestTag = 24;
    std::string plain;
    while (!text.empty())
    {
        const size_t end = text.substr(0, LongestTag).find('>');
        const std::string_view tag = text.front() == '<' && end != text.npos ? text.substr(0, end + 1) : "";
        if (tag == "<b>" || tag == "</b>" || tag == "</color>" || tag.starts_with("<color="))
            text.remove_prefix(tag.size());
        else
        {
            const size_t next = std::min(text.find('<', 1), text.size());
            plain += text.substr(0, next);
            text.remove_prefix(next);
        }
    }
    return plain;
}
}

LogLines& LogLines::All()
{
    static auto& all = *new LogLines;
    return all;
}

std::string LogLines::Now()
{
    using namespace std::chrono;
    const UtcTime now = Clock::UtcNow();
    const auto day = floor<days>(now);
    const year_month_day date(day);
    const hh_mm_ss time(floor<milliseconds>(now - day));
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}.{:03}", int(date.year()), unsigned(date.month()),
                       unsigned(date.day()), time.hours().count(), time.minutes().count(), time.seconds().count(),
                       time.subseconds().count());
}

void LogLines::Add(const LogEntry& entry)
{
    static constexpr const char* Names[] = {"Info", "Warning", "Error", "Exception"};
    std::string line = fmt::format("{:<9} {}{}{}", Names[size_t(entry.level)], entry.component,
                                   entry.component.empty() ? "" : ": ", Plain(entry.text));
    const std::lock_guard hold(_lock);
    EndSecond();
    if (++_counts[line] <= MostEqual) Put(line);
}

void LogLines::Flush()
{
    const std::lock_guard hold(_lock);
    EndSecond();
}

void LogLines::EndSecond()
{
    const double now = Clock::RealTime();
    if (now >= _second && now < _second + 1) return;
    for (const auto& [line, count] : _counts)
        if (count > MostEqual) Put(fmt::format("{} ({} more times)", line, count - MostEqual));
    _counts.clear();
    _second = now;
}

void LogLines::Put(std::string_view line)
{
    const std::string whole = fmt::format("{} {}\n", Now(), line);
    RecentLines::Add(whole);
    for (const int to : {STDERR_FILENO, _file})
        if (to >= 0 && write(to, whole.data(), whole.size()) < 0) continue; // this failure can't be reported any more
}

void LogLines::OpenFile(const std::string& path)
{
    const std::lock_guard hold(_lock);
    if (_file >= 0) close(_file);
    _file = path.empty() ? -1 : open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
}
}
