#include "log/RecentLines.h"
#include <algorithm>
#include <cstring>
#include <mutex>
#include <unistd.h>

namespace Platform
{
namespace
{
struct Line
{
    size_t length;
    char text[500];
};
constexpr size_t MaxLines = 200;
constinit Line lines[MaxLines] = {}; // a ring: the newest line replaces the oldest
constinit size_t count = 0;          // of all lines that were ever added
constinit std::mutex lock;

size_t Oldest() { return count > MaxLines ? count - MaxLines : 0; }
}

void RecentLines::Add(std::string_view line)
{
    const std::lock_guard hold(lock);
    Line& entry = lines[count++ % MaxLines];
    entry.length = std::min(line.size(), sizeof entry.text);
    std::memcpy(entry.text, line.data(), entry.length);
    if (entry.length < line.size()) entry.text[entry.length - 1] = '\n'; // it was cut
}

void RecentLines::WriteTo(int file)
{
    // Doesn't lock: the crash may have happened in a thread that holds the lock.
    for (size_t i = Oldest(); i < count; ++i)
        if (write(file, lines[i % MaxLines].text, lines[i % MaxLines].length) < 0) return;
}
std::string RecentLines::All()
{
    const std::lock_guard hold(lock);
    std::string all;
    for (size_t i = Oldest(); i < count; ++i)
        all.append(lines[i % MaxLines].text, lines[i % MaxLines].length);
    return all;
}

size_t RecentLines::Count()
{
    const std::lock_guard hold(lock);
    return count;
}
}
