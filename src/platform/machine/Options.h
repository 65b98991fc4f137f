#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Platform
{
// Options of the command line. They are parsed once; later they can be read from `Options::Given`.
struct Options
{
    bool help = false;
    bool offscreen = false;         // no window; the program ends with its script
    int width = 1280, height = 720; // pixels
    std::string script;             // a file for machine/Script.h
    std::string picture, dump;      // files written at the end: the screen as PNG, and as text
    std::optional<uint64_t> seed;   // of random numbers; none = a different game each time
    std::string server;             // address of the web services, which name the game servers; empty = the usual ones
    std::string data;               // folder for settings, caches and logs instead of the desktop's
    std::string language;           // such as "de", instead of the machine's
    bool missingTexts = false;      // logs each key that has no text

    static const std::string_view Help; // the text for --help; Parse() accepts only the options in it
    static Options Given;

    // Returns nullopt if an option is wrong, and the option with the reason in `error`.
    static std::optional<Options> Parse(std::span<const char* const> args, std::string& error);
};
}
