#include "text/Format.h"
#include <algorithm>
#include <charconv>
#include <cmath>

namespace Platform
{
using namespace std::chrono;

namespace
{
constexpr int MaxDecimals = 99;

template<class T> std::string ShortestDecimal(T value)
{
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    char text[400]; // the longest double has 327 characters
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

struct NumberFormat
{
    int minDigits = 1; // before the point
    int minDecimals = 0;
    int maxDecimals = 0;
    bool isGrouped = false; // 1,234,567
};

// Reads a format such as F2, N1 or D2.
std::optional<NumberFormat> ReadLetterFormat(std::string_view format)
{
    int precision = -1; // -1 = not given
    const char* const end = format.data() + format.size();
    const auto read = std::from_chars(format.data() + 1, end, precision);
    if (format.size() > 1 && (read.ptr != end || precision < 0 || precision > MaxDecimals)) return {};
    const int decimals = precision < 0 ? 2 : precision;
    switch (format[0])
    {
    case 'F':
    case 'f': return NumberFormat{.minDecimals = decimals, .maxDecimals = decimals};
    case 'N':
    case 'n': return NumberFormat{.minDecimals = decimals, .maxDecimals = decimals, .isGrouped = true};
    case 'D':
    case 'd': return NumberFormat{.minDigits = std::max(precision, 1)};
    default: return {};
    }
}

// Reads a picture such as 0.0 or #,##0.
std::optional<NumberFormat> ReadPictureFormat(std::string_view format)
{
    if (format.find_first_not_of("0#,.") != format.npos) return {};
    const size_t point = std::min(format.find('.'), format.size());
    const std::string_view whole = format.substr(0, point),
                           decimals = format.substr(std::min(point + 1, format.size()));
    return NumberFormat{.minDigits = int(std::ranges::count(whole, '0')),
                        .minDecimals = int(std::ranges::count(decimals, '0')),
                        .maxDecimals = int(decimals.size()),
                        .isGrouped = whole.find(',') != whole.npos};
}

// Shortens the number to `count` decimals; halves round away from zero.
void Round(std::string& whole, std::string& decimals, size_t count)
{
    if (decimals.size() <= count) return;
    const bool isRoundedUp = decimals[count] >= '5';
    decimals.resize(count);
    if (!isRoundedUp) return;
    // Adds 1 to the last digit. A 9 becomes 0, and carries the 1 to the digit before it.
    for (std::string* part : {&decimals, &whole})
        for (auto digit = part->rbegin(); digit != part->rend(); ++digit)
        {
            if (*digit != '9')
            {
                ++*digit;
                return;
            }
            *digit = '0';
        }
    whole.insert(0, 1, '1');
}

std::string WriteNumber(std::string_view number, const NumberFormat& format)
{
    const bool isNegative = number.starts_with('-');
    number.remove_prefix(isNegative);
    const size_t point = std::min(number.find('.'), number.size());
    std::string whole(number.substr(0, point)), decimals(number.substr(std::min(point + 1, number.size())));
    Round(whole, decimals, size_t(format.maxDecimals));

    while (decimals.size() > size_t(format.minDecimals) && decimals.ends_with('0'))
        decimals.pop_back();
    decimals.resize(std::max(decimals.size(), size_t(format.minDecimals)), '0');
    whole.erase(0, whole.find_first_not_of('0'));
    whole.insert(0, size_t(std::max(format.minDigits - int(whole.size()), 0)), '0');
    const bool isZero = (whole + decimals).find_first_not_of('0') == std::string::npos;
    if (format.isGrouped)
        for (int position = int(whole.size()) - 3; position > 0; position -= 3)
            whole.insert(size_t(position), 1, ',');
    return (isNegative && !isZero ? "-" : "") + whole + (decimals.empty() ? "" : "." + decimals);
}

std::string WriteDate(LocalTime date, std::string_view format)
{
    const auto day = floor<days>(date);
    const year_month_day calendar(day);
    const hh_mm_ss clock(floor<seconds>(date - day));
    std::string text;
    while (!format.empty())
    {
        const char letter = format[0];
        const size_t count = std::min(format.find_first_not_of(letter), format.size());
        int value = 0;
        switch (letter)
        {
        case 'y': value = count > 2 ? int(calendar.year()) : int(calendar.year()) % 100; break;
        case 'M': value = int(unsigned(calendar.month())); break;
        case 'd': value = int(unsigned(calendar.day())); break;
        case 'H': value = int(clock.hours().count()); break;
        case 'm': value = int(clock.minutes().count()); break;
        case 's': value = int(clock.seconds().count()); break;
        default: value = -1; // no part of a date
        }
        if (value < 0)
            text += format.substr(0, count);
        else
            text += WriteNumber(std::to_string(value), {.minDigits = int(count)});
        format.remove_prefix(count);
    }
    return text;
}

// Returns the text for the placeholder at the start of `rest` and removes it from there; none if no argument fills it.
std::optional<std::string> TakePlaceholder(std::string_view& rest, std::span<const FormatArg> args)
{
    const size_t end = rest.find('}');
    if (end == rest.npos) return {};
    size_t index = 0;
    const auto read = std::from_chars(rest.data() + 1, rest.data() + end, index);
    std::string_view format(read.ptr, rest.data() + end); // with its colon
    if (read.ec != std::errc() || index >= args.size() || (!format.empty() && format[0] != ':')) return {};
    if (!format.empty()) format.remove_prefix(1);
    rest.remove_prefix(end + 1);
    return args[index].Write(format);
}

// Reads a date from front to back. The functions take what they read from `rest`.
struct DateReader
{
    std::string_view rest;
    bool isValid = true; // until a number is missing or out of range

    // Takes the next character if it is one of these.
    bool Take(std::string_view characters)
    {
        const bool isFound = !rest.empty() && characters.find(rest[0]) != characters.npos;
        rest.remove_prefix(isFound);
        return isFound;
    }
    void Require(char character)
    {
        if (!Take({&character, 1})) isValid = false;
    }
    // Reads a number with exactly this many digits, below `limit`.
    int Number(size_t digits, int limit)
    {
        int value = 0;
        const auto read = std::from_chars(rest.data(), rest.data() + std::min(digits, rest.size()), value);
        isValid = isValid && read.ptr == rest.data() + digits && value >= 0 && value < limit;
        rest.remove_prefix(std::min(digits, rest.size()));
        return value;
    }
    Tick FractionOfSecond()
    {
        Tick fraction{0};
        for (Tick unit = 100ms; !rest.empty() && std::isdigit(uint8_t(rest[0])); unit /= 10)
        {
            fraction += unit * (rest[0] - '0');
            rest.remove_prefix(1);
        }
        return fraction;
    }
    Tick TimeOfDay()
    {
        Tick time = hours(Number(2, 24));
        Require(':');
        time += minutes(Number(2, 60));
        if (Take(":")) time += seconds(Number(2, 60));
        if (Take(".,")) time += FractionOfSecond();
        return time;
    }
    // Returns the zone's local time minus UTC.
    Tick ZoneOffset()
    {
        if (Take("Zz")) return {}; // UTC
        const bool isWest = rest.starts_with('-');
        if (!Take("+-")) return {};
        Tick offset = hours(Number(2, 24));
        if (Take(":") || !rest.empty()) offset += minutes(Number(2, 60));
        return isWest ? -offset : offset;
    }
};
}

FormatArg::FormatArg(float value)
    : _text(ShortestDecimal(value)), _kind(std::isfinite(value) ? Kind::Number : Kind::Text)
{
}
FormatArg::FormatArg(double value)
    : _text(ShortestDecimal(value)), _kind(std::isfinite(value) ? Kind::Number : Kind::Text)
{
}

std::string FormatArg::Write(std::string_view format) const
{
    if (_kind == Kind::Date) return WriteDate(_date, format.empty() ? "MM/dd/yyyy HH:mm:ss" : format);
    if (_kind == Kind::Text || format.empty()) return _text;
    const auto number = std::isalpha(uint8_t(format[0])) ? ReadLetterFormat(format) : ReadPictureFormat(format);
    return number ? WriteNumber(_text, *number) : _text;
}

namespace
{
// Sets `isComplete` to false if a placeholder can't be filled.
std::string Fill(std::string_view pattern, std::span<const FormatArg> args, bool& isComplete)
{
    std::string text;
    text.reserve(pattern.size());
    while (!pattern.empty())
    {
        if (pattern.starts_with("{{") || pattern.starts_with("}}"))
            pattern.remove_prefix(1); // the second brace is copied below
        else if (pattern[0] == '{')
        {
            if (const auto value = TakePlaceholder(pattern, args))
            {
                text += *value;
                continue;
            }
            isComplete = false;
        }
        else if (pattern[0] == '}')
            isComplete = false;
        text += pattern[0];
        pattern.remove_prefix(1);
    }
    return text;
}
}

std::string Format(std::string_view pattern, std::span<const FormatArg> args)
{
    bool isComplete = true;
    return Fill(pattern, args, isComplete);
}

std::optional<std::string> TryFormat(std::string_view pattern, std::span<const FormatArg> args)
{
    bool isComplete = true;
    std::string text = Fill(pattern, args, isComplete);
    return isComplete ? std::optional(std::move(text)) : std::nullopt;
}

std::optional<LocalTime> ParseIso(std::string_view text)
{
    DateReader reader{text};
    const year year(reader.Number(4, 10000));
    reader.Require('-');
    const month month(unsigned(reader.Number(2, 13)));
    reader.Require('-');
    const year_month_day date(year, month, day(unsigned(reader.Number(2, 32))));
    if (!reader.isValid || !date.ok()) return {};

    LocalTime time = local_days(date);
    if (reader.Take("T ")) time += reader.TimeOfDay();
    const bool hasZone = !reader.rest.empty();
    const Tick zoneOffset = reader.ZoneOffset();
    if (!reader.isValid || !reader.rest.empty()) return {};
    return hasZone ? Clock::ToLocal(UtcTime(time.time_since_epoch() - zoneOffset)) : time;
}
}
