#include "machine/Options.h"
#include "text/ReadNumber.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
// Reads "1280x720".
bool ReadSize(std::string_view text, Options& options)
{
    constexpr int MaxSize = 8192; // pixels
    const auto readSide = [](std::string_view side, int& pixels) {
        return ReadNumber(side, pixels) && pixels > 0 && pixels <= MaxSize;
    };
    const size_t x = text.find('x');
    return x != text.npos && readSide(text.substr(0, x), options.width) && readSide(text.substr(x + 1), options.height);
}

// Returns false if the value is invalid. `name` is one of the options in the help text that have a value.
bool ReadValue(std::string_view name, std::string_view value, Options& options)
{
    static constexpr std::pair<std::string_view, std::string Options::*> TextOptions[] = {
        {"--script", &Options::script}, {"--picture", &Options::picture}, {"--dump", &Options::dump},
        {"--server", &Options::server}, {"--data", &Options::data},       {"--language", &Options::language}};
    for (const auto& [known, member] : TextOptions)
        if (known == name)
        {
            options.*member = value;
            return !value.empty();
        }
    if (name == "--size") return ReadSize(value, options);
    return ReadNumber(value, options.seed.emplace()); // --seed, the only one left
}
}

const std::string_view Options::Help = R"(Corvane, an online role-playing game.

  --offscreen        open no window; the game ends after the script
  --size WxH         size of the window or picture in pixels, default 1280x720
  --script FILE      play by script: taps, typed text, waits (docs/how-to.md)
  --picture FILE     save the last screen as PNG
  --dump FILE        save the last screen as text
  --seed N           random seed, for repeatable games
  --server ADDRESS   use the web services of this server, such as 127.0.0.1:12000; "local" starts one and keeps its characters
  --data FOLDER      keep settings, caches, logs and characters here instead of in the usual folders
  --language CODE    use this language, such as de, instead of the system's; one chosen in the game takes precedence
                     ("invented" is English with longer words in brackets, to find texts that are in no table or don't fit)
  --missing-texts    log every text that is missing, where the game shows its key instead
  --help             show this help
)";
Options Options::Given;

std::optional<Options> Options::Parse(std::span<const char* const> args, std::string& error)
{
    Options options;
    for (size_t i = 0; i < args.size(); ++i)
    {
        const std::string_view name = args[i];
        const bool isKnown = name.starts_with("--") && Help.find(fmt::format("  {} ", name)) != Help.npos;
        if (name == "--help")
            options.help = true;
        else if (name == "--offscreen")
            options.offscreen = true;
        else if (name == "--missing-texts")
            options.missingTexts = true;
        else if (!isKnown)
            error = fmt::format("{}: no such option; see --help", name);
        else if (++i == args.size()) // the value is the next argument
            error = fmt::format("{}: needs a value", name);
        else if (!ReadValue(name, args[i], options))
            error = fmt::format("{} {}: no such value; see --help", name, args[i]);
        if (!error.empty()) return {};
    }
    return options;
}
}
