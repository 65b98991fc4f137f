#include "machine/Application.h"
#include "machine/Options.h"
#include <cstdio>

int main(int count, char** words)
{
    std::string error;
    const auto options = Platform::Options::Parse({words + 1, size_t(count - 1)}, error);
    if (!options) return std::fprintf(stderr, "%s\n", error.c_str()), 2;
    if (options->help) return std::fputs(Platform::Options::Help.data(), stdout), 0;
    return Platform::Application::Main(*options, [] {});
}
