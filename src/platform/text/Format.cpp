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

template<class T> std::string Shortest(T value)
{
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    char text[400]; // the longest double has 325 characters
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

// How a number is to be written.
struct NumberForm
{
    int digits = 1;   // at least, before the point
    int decimals = 0; // at least
    int maxDecimals = 0;
    bool grouped = false; // 1,234,567
};

std::optional<NumberForm> LetterForm(std::string_view form)
{
    int size = -1;
    const char* const end = form.data() + form.size();
    const auto read = std::from_chars(form.data() + 1, end, size);
    if (form.size() > 1 && (read.ptr != end || size < 0 || size > MaxDecimals)) return {};
    switch (form[0])
    {
    case 'F':
    case 'f': return NumberForm{1, size < 0 ? 2 : size, size < 0 ? 2 : size};
    case 'N':
    case 'n': return NumberForm{1, size < 0 ? 2 : size, size < 0 ? 2 : size, true};
    case 'D':
    case 'd': return NumberForm{std::max(size, 1)};
    default: return {};
    }
}

// 0 is a digit that is always shown, # one that is shown if needed.
std::optional<NumberForm> DigitForm(std::string_view form)
{
    if (form.find_first_not_of("0#,.") != form.npos) return {};
    const size_t point = std::min(form.find('.'), form.size());
    const std::string_view whole = form.substr(0, point), decimals = form.substr(point);
    return NumberForm{int(std::ranges::count(whole, '0')), int(std::ranges::count(decimals, '0')),
                      int(decimals.size()) - (decimals.empty() ? 0 : 1), whole.find(',') != whole.npos};
}

// Shortens the number to `count` decimals; halves round away from zero.
void Round(std::string& whole, std::string& decimals, size_t count)
{
    if (decimals.size() <= count) return;
    const bool up = decimals[count] >= '5';
    decimals.resize(count);
    if (!up) return;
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

std::string WriteNumber(std::string_view number, const NumberForm& form)
{
    const bool negative = number.starts_with('-');
    number.remove_prefix(negative);
    const size_t point = std::min(number.find('.'), number.size());
    std::string whole(number.substr(0, point)), decimals(number.substr(std::min(point + 1, number.size())));
    Round(whole, decimals, size_t(form.maxDecimals));

    while (decimals.size() > size_t(form.decimals) && decimals.ends_with('0'))
        decimals.pop_back();
    decimals.resize(std::max(decimals.size(), size_t(form.decimals)), '0');
    whole.erase(0, whole.find_first_not_of('0'));
    whole.insert(0, size_t(std::max(form.digits - int(whole.size()), 0)), '0');
    const bool zero = (whole + decimals).find_first_not_of('0') == std::string::npos;
    if (form.grouped)
        for (int at = int(whole.size()) - 3; at > 0; at -= 3)
            whole.insert(size_t(at), 1, ',');
    return (negative && !zero ? "-" : "") + whole + (decimals.empty() ? "" : "." + decimals);
}

std::string WriteDate(LocalTime date, std::string_view form)
{
    const auto day = floor<days>(date);
    const year_month_day calendar(day);
    const hh_mm_ss clock(floor<seconds>(date - day));
    std::string text;
    while (!form.empty())
    {
        const char letter = form[0];
        const size_t size = std::min(form.find_first_not_of(letter), form.size());
        int value = 0;
        switch (letter)
        {
        case 'y': value = size > 2 ? int(calendar.year()) : int(calendar.year()) % 100; break;
        case 'M': value = int(unsigned(calendar.month())); break;
        case 'd': value = int(unsigned(calendar.day())); break;
        case 'H': value = int(clock.hours().count()); break;
        case 'm': value = int(clock.minutes().count()); break;
        case 's': value = int(clock.seconds().count()); break;
        default: value = -1;
        }
        text += value < 0 ? std::string(form.substr(0, size)) : WriteNumber(std::to_string(value), {int(size)});
        form.remove_prefix(size);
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
    const std::string_view form(read.ptr, rest.data() + end);
    if (read.ec != std::errc() || index >= args.size() || (!form.empty() && form[0] != ':')) return {};
    rest.remove_prefix(end + 1);
    return args[index].Write(form.substr(form.empty() ? 0 : 1));
}

// Reads a date from front to back.
struct DateReader
{
    std::string_view rest;
    bool good = true;

    bool Take(std::string_view oneOf)
    {
        const bool there = !rest.empty() && oneOf.find(rest[0]) != oneOf.npos;
        rest.remove_prefix(there);
        return there;
    }
    int Number(size_t digits, int limit)
    {
        int value = 0;
        const auto read = std::from_chars(rest.data(), rest.data() + std::min(digits, rest.size()), value);
        good = good && read.ptr == rest.data() + digits && value >= 0 && value < limit;
        rest.remove_prefix(std::min(digits, rest.size()));
        return value;
    }
    Tick Fraction()
    {
        Tick fraction{0};
        for (Tick unit = 100ms; !rest.empty() && std::isdigit(uint8_t(rest[0])); unit /= 10, rest.remove_prefix(1))
            fraction += unit * (rest[0] - '0');
        return fraction;
    }
    Tick TimeOfDay()
    {
        Tick time = hours(Number(2, 24));
        good = Take(":") && good;
        time += minutes(Number(2, 60));
        if (Take(":")) time += seconds(Number(2, 60));
        return Take(".,") ? time + Fraction() : time;
    }
    Tick Zone() // local time there minus UTC
    {
        const bool west = rest.starts_with('-');
        if (!Take("+-")) return {};
        Tick zone = hours(Number(2, 24));
        if (Take(":") || !rest.empty()) zone += minutes(Number(2, 60));
        return west ? -zone : zone;
    }
};
}

FormatArg::FormatArg(float value) : _text(Shortest(value)), _kind(std::isfinite(value) ? Kind::Number : Kind::Text) {}
FormatArg::FormatArg(double value) : _text(Shortest(value)), _kind(std::isfinite(value) ? Kind::Number : Kind::Text) {}

std::string FormatArg::Write(std::string_view form) const
{
    if (_kind == Kind::Date) return WriteDate(_date, form.empty() ? "MM/dd/yyyy HH:mm:ss" : form);
    if (_kind == Kind::Text || form.empty()) return _text;
    const auto number = std::isalpha(uint8_t(form[0])) ? LetterForm(form) : DigitForm(form);
    return number ? WriteNumber(_text, *number) : _text;
}

namespace
{
std::string Fill(std::string_view pattern, std::span<const FormatArg> args, bool& isComplete)
{
    std::string text;
    text.reserve(pattern.size());
    while (!pattern.empty())
    {
        if (pattern.starts_with("{{") || pattern.starts_with("}}"))
            pattern.remove_prefix(1);
        else if (const auto filled = pattern[0] == '{' ? TakePlaceholder(pattern, args) : std::nullopt)
        {
            text += *filled;
            continue;
        }
        else if (pattern[0] == '{' || pattern[0] == '}')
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
    reader.good = reader.Take("-") && reader.good;
    const month month(unsigned(reader.Number(2, 13)));
    reader.good = reader.Take("-") && reader.good;
    const year_month_day date(year, month, day(unsigned(reader.Number(2, 32))));
    if (!reader.good || !date.ok()) return {};

    LocalTime time = local_days(date);
    if (reader.Take("T ")) time += reader.TimeOfDay();
    const bool zoned = !reader.rest.empty();
    const Tick zone = reader.Take("Zz") ? Tick() : reader.Zone();
    if (!reader.good || !reader.rest.empty()) return {};
    return zoned ? Clock::ToLocal(UtcTime(time.time_since_epoch() - zone)) : time;
}
}
