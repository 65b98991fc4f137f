#include "text/Decimal.h"
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <stdexcept>

namespace Platform
{
namespace
{
using Wide = __int128;
constexpr int Digits = 18, MaxPlaces = 28;

constexpr auto Powers = [] {
    std::array<Wide, 38> powers{1};
    for (size_t i = 1; i < powers.size(); i++)
        powers[i] = powers[i - 1] * 10;
    return powers;
}();

// Removes the last `count` digits and rounds.
Wide Shorten(Wide units, int count, Decimal::Way way)
{
    if (count <= 0) return units;
    if (count >= int(Powers.size()))
        return way == Decimal::Way::Up && units > 0 ? 1 : way == Decimal::Way::Down && units < 0 ? -1 : 0;
    const Wide power = Powers[size_t(count)];
    const Wide whole = units / power, rest = units % power; // both with the sign of units
    const int sign = units < 0 ? -1 : 1;
    switch (way)
    {
    case Decimal::Way::Down: return whole - (rest < 0);
    case Decimal::Way::Up: return whole + (rest > 0);
    case Decimal::Way::ToZero: return whole;
    case Decimal::Way::HalfToEven: break;
    }
    const Wide twice = rest * sign * 2;
    return whole + (twice > power || (twice == power && whole % 2) ? sign : 0);
}
}

Decimal::Decimal(Wide units, int places)
{
    const Wide size = units < 0 ? -units : units;
    int drop = std::max(places - MaxPlaces, 0);
    while (drop < int(Powers.size()) - Digits && size >= Powers[size_t(Digits + drop)])
        drop++;
    _units = int64_t(Shorten(units, drop, Way::HalfToEven));
    _places = _units ? places - drop : 0;
    if (_places < Digits - MaxPlaces && std::abs(_units) >= Powers[size_t(std::max(MaxPlaces + _places, 0))])
        throw std::domain_error("a number is out of range");
}

Decimal operator+(Decimal a, Decimal b)
{
    if (a._places < b._places) std::swap(a, b);
    if (!a._units || !b._units) return a._units ? a : b;
    // b has fewer decimal places. It gets as many more as it has room for; a is rounded for the rest.
    const int room = std::min(a._places - b._places, Digits);
    const int lost = a._places - b._places - room;
    return {Shorten(a._units, lost, Decimal::Way::HalfToEven) + b._units * Powers[size_t(room)], b._places + room};
}

Decimal operator/(Decimal a, Decimal b)
{
    if (!b._units) throw std::domain_error("division by zero");
    // a gets as many decimal places as it has room for: otherwise a divisor of many digits would leave few in the
    // result.
    const auto digits = std::ranges::upper_bound(Powers, Wide(std::abs(a._units))) - Powers.begin();
    const int room = int(Powers.size()) - 1 - int(digits);
    return {a._units * Powers[size_t(room)] / b._units, a._places + room - b._places};
}

Decimal Decimal::Round(int places, Way way) const
{
    return {Shorten(_units, _places - places, way), std::min(_places, places)};
}

Decimal Decimal::From(double value)
{
    if (!(std::abs(value) < 1e28)) throw std::domain_error("a number is out of range");
    char text[400]; // the longest double has 325 characters
    return *Parse({text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr});
}

std::optional<Decimal> Decimal::Parse(std::string_view text)
{
    const bool negative = text.starts_with('-');
    text.remove_prefix(negative);
    Wide units = 0;
    int places = 0;
    bool point = false, any = false;
    for (const char letter : text)
    {
        if (letter == '.' && !point)
            point = true;
        else if (letter < '0' || letter > '9')
            return {};
        else if (any = true; units < Powers[36])
        {
            units = units * 10 + (letter - '0');
            places += point;
        }
        else
            places -= !point; // digits beyond the precision
    }
    if (!any) return {};
    return Decimal(negative ? -units : units, places);
}

double Decimal::ToDouble() const
{
    return _places > 0 ? double(_units) / double(Powers[size_t(_places)])
                       : double(_units) * double(Powers[size_t(-_places)]);
}

std::string Decimal::Write() const
{
    std::string text = std::to_string(std::abs(_units));
    if (_places <= 0) return (_units < 0 ? "-" : "") + text.append(size_t(-_places), '0');
    if (text.size() <= size_t(_places)) text.insert(0, size_t(_places) + 1 - text.size(), '0');
    text.insert(text.size() - size_t(_places), 1, '.');
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return (_units < 0 ? "-" : "") + text;
}
}
