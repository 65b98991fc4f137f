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
constexpr int MaxDigits = 18, MaxPlaces = 28;
constexpr int LimitExponent = 28; // numbers stay below 10^28

constexpr auto PowersOf10 = [] {
    std::array<Wide, 38> powers{1}; // up to 10^37, which no intermediate result reaches
    for (size_t i = 1; i < powers.size(); i++)
        powers[i] = powers[i - 1] * 10;
    return powers;
}();

// Removes the last `count` digits and rounds.
Wide RemoveDigits(Wide units, int count, Decimal::Rounding rounding)
{
    using Rounding = Decimal::Rounding;
    if (count <= 0) return units;
    if (count >= int(PowersOf10.size())) // nothing is left but the rounding
    {
        if (rounding == Rounding::Up && units > 0) return 1;
        if (rounding == Rounding::Down && units < 0) return -1;
        return 0;
    }
    const Wide power = PowersOf10[size_t(count)];
    const Wide whole = units / power, removed = units % power; // both with the sign of units
    switch (rounding)
    {
    case Rounding::Down: return whole - (removed < 0);
    case Rounding::Up: return whole + (removed > 0);
    case Rounding::ToZero: return whole;
    case Rounding::HalfToEven: break;
    }
    const int sign = units < 0 ? -1 : 1;
    const Wide twice = removed * sign * 2;
    const bool isAwayFromZero = twice > power || (twice == power && whole % 2);
    return isAwayFromZero ? whole + sign : whole;
}
}

Decimal::Decimal(Wide units, int places)
{
    const Wide absolute = units < 0 ? -units : units;
    int removed = std::max(places - MaxPlaces, 0); // digits
    while (MaxDigits + removed < int(PowersOf10.size()) && absolute >= PowersOf10[size_t(MaxDigits + removed)])
        removed++;
    _units = int64_t(RemoveDigits(units, removed, Rounding::HalfToEven));
    _places = _units ? places - removed : 0;

    // The number is too large from _units = 10^exponent on. Its 18 digits can't reach a higher exponent.
    const int exponent = LimitExponent + _places;
    if (exponent < MaxDigits && std::abs(_units) >= PowersOf10[size_t(std::max(exponent, 0))])
        throw std::domain_error("a number is out of range");
}

Decimal operator+(Decimal a, Decimal b)
{
    if (a._places < b._places) std::swap(a, b);
    if (!a._units || !b._units) return a._units ? a : b;
    // b has fewer decimal places. It gets as many more as it has room for; a is rounded for the rest.
    const int added = std::min(a._places - b._places, MaxDigits);
    const int removed = a._places - b._places - added;
    return {RemoveDigits(a._units, removed, Decimal::Rounding::HalfToEven) + b._units * PowersOf10[size_t(added)],
            b._places + added};
}

Decimal operator/(Decimal a, Decimal b)
{
    if (!b._units) throw std::domain_error("division by zero");
    // a gets as many decimal places as it has room for: otherwise a divisor of many digits would leave few in the
    // result.
    const auto digits = std::ranges::upper_bound(PowersOf10, Wide(std::abs(a._units))) - PowersOf10.begin();
    const int added = int(PowersOf10.size()) - 1 - int(digits);
    return {a._units * PowersOf10[size_t(added)] / b._units, a._places + added - b._places};
}

Decimal operator%(Decimal a, Decimal b)
{
    if (!b._units) throw std::domain_error("division by zero");
    const int added = a._places - b._places; // zeros that give b as many decimal places as a
    if (added > MaxDigits) return a;         // b is larger
    if (added >= 0) return {a._units % (b._units * PowersOf10[size_t(added)]), a._places};
    Wide rest = a._units;
    for (int i = added; i < 0; ++i) // digit by digit, as in a written division
        rest = rest % b._units * 10;
    return {rest % b._units, b._places};
}

Decimal Decimal::Round(int places, Rounding rounding) const
{
    return {RemoveDigits(_units, _places - places, rounding), std::min(_places, places)};
}

Decimal Decimal::From(double value)
{
    if (!(std::abs(value) < 1e28)) throw std::domain_error("a number is out of range");
    char text[400]; // the longest double has 327 characters
    return *Parse({text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr});
}

std::optional<Decimal> Decimal::Parse(std::string_view text)
{
    const bool isNegative = text.starts_with('-');
    text.remove_prefix(isNegative);
    Wide units = 0;
    int places = 0;
    bool hasPoint = false, hasDigit = false;
    for (const char letter : text)
    {
        if (letter == '.' && !hasPoint)
        {
            hasPoint = true;
            continue;
        }
        if (letter < '0' || letter > '9') return {};
        hasDigit = true;
        if (units < PowersOf10[36])
        {
            units = units * 10 + (letter - '0');
            places += hasPoint;
        }
        else if (!hasPoint)
            places--; // no room for this digit; the number still gets ten times as large
    }
    if (!hasDigit) return {};
    return Decimal(isNegative ? -units : units, places);
}

double Decimal::ToDouble() const
{
    return _places > 0 ? double(_units) / double(PowersOf10[size_t(_places)])
                       : double(_units) * double(PowersOf10[size_t(-_places)]);
}

std::string Decimal::ToString() const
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
