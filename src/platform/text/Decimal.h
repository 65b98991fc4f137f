#pragma once
#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Platform
{
// A decimal number for formulas, so that 0.1 + 0.2 is 0.3. It has 18 digits and at most 28 decimal places. Results are
// rounded half to even; those of 10^28 or more throw std::domain_error, as does division by zero.
class Decimal
{
    using Wide = __int128;

public:
    Decimal() = default;
    Decimal(std::integral auto value) : Decimal(Wide(value), 0) {}
    static Decimal From(double value);                          // its shortest decimal form
    static std::optional<Decimal> Parse(std::string_view text); // -12.5

    double ToDouble() const;
    std::string ToString() const; // without trailing zeros

    enum class Rounding : uint8_t { HalfToEven, Down, Up, ToZero }; // Down: -1.5 becomes -2; Up: 1.5 becomes 2
    Decimal Round(int places, Rounding rounding = Rounding::HalfToEven) const;

    friend Decimal operator+(Decimal a, Decimal b);
    friend Decimal operator*(Decimal a, Decimal b) { return {Wide(a._units) * b._units, a._places + b._places}; }
    friend Decimal operator/(Decimal a, Decimal b);
    friend Decimal operator%(Decimal a, Decimal b); // exact; has the sign of a
    Decimal operator-() const { return {-Wide(_units), _places}; }
    friend Decimal operator-(Decimal a, Decimal b) { return a + -b; }
    friend std::strong_ordering operator<=>(Decimal a, Decimal b) { return (a - b)._units <=> 0; }
    friend bool operator==(Decimal a, Decimal b) { return (a - b)._units == 0; }

private:
    Decimal(Wide units, int places); // units / 10^places, rounded to the digits that fit

    int64_t _units = 0;
    int _places = 0; // decimal places; negative for large numbers, which end in that many zeros
};
}
