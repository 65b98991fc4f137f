#pragma once
#include "runtime/Clock.h"
#include <array>
#include <concepts>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// Writes numbers and dates for the player, independent of the machine's locale. Any thread.
namespace Platform
{
// A value for a placeholder.
class FormatArg
{
public:
    enum class Kind : uint8_t { Text, Number, Date };

    FormatArg() = default;
    FormatArg(std::string text) : _text(std::move(text)) {}
    FormatArg(std::string_view text) : _text(text) {}
    FormatArg(const char* text) : _text(text) {}
    FormatArg(bool value) : _text(value ? "True" : "False") {}
    FormatArg(std::integral auto value) : _text(std::to_string(value)), _kind(Kind::Number) {}
    FormatArg(float value); // both keep their shortest decimal form: 0.1f is 0.1
    FormatArg(double value);
    FormatArg(LocalTime value) : _date(value), _kind(Kind::Date) {}

    // Writes the value in the format that follows the colon of a placeholder; an unknown format counts as none.
    std::string Write(std::string_view format = {}) const;

private:
    std::string _text; // a number as plain decimals: -12.5
    LocalTime _date;
    Kind _kind = Kind::Text;
};

// Fills the placeholders {0}, {1} ... with the arguments. A format may follow a colon:
//     {0:F2}     2 decimals: 3.14
//     {0:N1}     1 decimal, and thousands separators: 1,234.5
//     {0:D2}     at least 2 digits: 07
//     {0:#,##0}  a picture: 0 is a digit that is always shown, # one that is shown if needed; 0.0 gives 3.0
//     {0:dd/MM/yyyy HH:mm:ss}  a date: d M y H m s, and any other text
// Halves are rounded away from zero. `{{` and `}}` give one brace. Placeholders that can't be filled stay as written.
std::string Format(std::string_view pattern, std::span<const FormatArg> args);
// Returns nullopt if a placeholder can't be filled.
std::optional<std::string> TryFormat(std::string_view pattern, std::span<const FormatArg> args);

template<std::convertible_to<FormatArg>... Args> std::string Format(std::string_view pattern, const Args&... args)
{
    return Format(pattern, std::span<const FormatArg>(std::array<FormatArg, sizeof...(Args)>{FormatArg(args)...}));
}

// Reads "2026-12-23T04:05:06.789+01:00". A blank may replace the T; fraction, zone and the whole time may be missing.
// A time with a zone becomes local time, one without is local already.
std::optional<LocalTime> ParseIso(std::string_view text);
}
