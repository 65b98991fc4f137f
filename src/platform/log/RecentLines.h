#pragma once
#include <string>

namespace Platform
{
// The last 200 log lines, kept where a signal handler may read them.
class RecentLines
{
public:
    static void Add(std::string_view line); // any thread; long ones are cut
    static void WriteTo(int file);          // oldest first; safe inside a signal handler
    static std::string All();               // the same as a text
    static size_t Count();                  // of all lines that were ever added
};
}
