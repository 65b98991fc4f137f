#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Platform
{
// What the command line says. Parsed once; who needs a value later reads it from `Options::Given`.
struct Options
{
    bool help = false;
    bool offscreen = false;         // no window; the program ends with its script
    int width = 1280, height = 720; // pixels
    std::string script;             // a file for machine/Script.h
    std::string picture, dump;      // files written at the end: the screen as PNG, and as text
    std::optional<uint64_t> seed;   // of the dice; none: another game each time
    std::string server;             // where the web services are instead of the usual places; they tell the game servers
    std::string data;               // folder for settings, caches and logs instead of the desktop's
    std::string language;           // "de", as if the machine spoke it
    bool missingTexts = false;      // logs each key that has no text

    static const std::string_view Help;
    static Options Given;

    // None, and what is wrong with which word in `error`.
    static std::optional<Options> Parse(std::span<const char* const> words, std::string& error);
};
}
