#pragma once
#include <string>

namespace Platform
{
// The last 200 log lines, kept where a signal handler may read them.
class RecentLines
{
public:
    static void Add(std::string_view line); // any thread; lines over 500 bytes are cut
    static void WriteTo(int file);          // file descriptor; oldest line first; safe inside a signal handler
    static std::string All();               // the same lines as one text
    static size_t Count();                  // number of all lines that were ever added, not only of the kept ones
};
}
