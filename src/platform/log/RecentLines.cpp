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
constexpr size_t Kept = 200;
constinit Line lines[Kept] = {};
constinit size_t next = 0;
constinit std::mutex adding;
}

void RecentLines::Add(std::string_view line)
{
    const std::lock_guard hold(adding);
    Line& place = lines[next++ % Kept];
    place.length = std::min(line.size(), sizeof place.text);
    std::memcpy(place.text, line.data(), place.length);
    if (place.length < line.size()) place.text[place.length - 1] = '\n';
}

void RecentLines::WriteTo(int file)
{
    for (size_t i = next > Kept ? next - Kept : 0; i < next; ++i)
        if (write(file, lines[i % Kept].text, lines[i % Kept].length) < 0) return;
}
std::string RecentLines::All()
{
    const std::lock_guard hold(adding);
    std::string all;
    for (size_t i = next > Kept ? next - Kept : 0; i < next; ++i)
        all.append(lines[i % Kept].text, lines[i % Kept].length);
    return all;
}

size_t RecentLines::Count()
{
    const std::lock_guard hold(adding);
    return next;
}
}
