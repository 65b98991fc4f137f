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
constexpr int MaxEqualLines = 10; // a second

// Removes the bold and colour tags that some callers put around a level.
std::string WithoutTags(std::string_view text)
{
    constexpr size_t MaxTagLength = 24;
    std::string plain;
    while (!text.empty())
    {
        const size_t end = text.substr(0, MaxTagLength).find('>');
        const std::string_view tag = text.front() == '<' && end != text.npos ? text.substr(0, end + 1) : "";
        if (tag == "<b>" || tag == "</b>" || tag == "</color>" || tag.starts_with("<color="))
            text.remove_prefix(tag.size());
        else // copies the text up to the next "<", which may begin a tag
        {
            const size_t next = std::min(text.find('<', 1), text.size());
            plain += text.substr(0, next);
            text.remove_prefix(next);
        }
    }
    return plain;
}
}

LogLines& LogLines::Instance()
{
    static auto& instance = *new LogLines; // never freed: destructors of static objects may still log
    return instance;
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
    static constexpr const char* LevelNames[] = {"Info", "Warning", "Error", "Exception"}; // in the order of LogLevel
    std::string line = fmt::format("{:<9} {}{}{}", LevelNames[size_t(entry.level)], entry.component,
                                   entry.component.empty() ? "" : ": ", WithoutTags(entry.text));
    const std::lock_guard hold(_lock);
    WriteDueCounts();
    if (++_counts[line] <= MaxEqualLines) Write(line);
}

void LogLines::Flush()
{
    const std::lock_guard hold(_lock);
    WriteDueCounts();
}

void LogLines::WriteDueCounts()
{
    const double now = Clock::RealTime();
    const bool isSecondOver = now < _secondStart || now >= _secondStart + 1; // tests may set the clock back
    if (!isSecondOver) return;
    for (const auto& [line, count] : _counts)
        if (count > MaxEqualLines) Write(fmt::format("{} ({} more times)", line, count - MaxEqualLines));
    _counts.clear();
    _secondStart = now;
}

void LogLines::Write(std::string_view line)
{
    const std::string whole = fmt::format("{} {}\n", Now(), line);
    RecentLines::Add(whole);
    for (const int file : {STDERR_FILENO, _file})
        if (file >= 0 && write(file, whole.data(), whole.size()) < 0) continue; // nowhere left to report this failure
}

void LogLines::OpenFile(const std::string& path)
{
    const std::lock_guard hold(_lock);
    if (_file >= 0) close(_file);
    _file = path.empty() ? -1 : open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
}
}
