#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
struct ParsedExpression;

// An arithmetic formula with named variables, calculated in decimal numbers. Any thread may use its own object.
//
//     Expression cost("30 + 15 * k");
//     cost.Bind("k", 0.5);
//     cost.Evaluate(); // 37.5
//
// Operators, each line binds more strongly than the one before:
//     ||
//     &&
//     = == != <> < <= > >=
//     &                      (joins two texts)
//     + -
//     * / %
//     + -                    (before a value)
//     ^                      (from right to left)
//
// Values: 1.5, "text", variables, e, pi, true (1), false (0), null (an empty text, which calculations read as 0).
// Names ignore case.
// Functions: IF(test, then, else); CASE(test, value, ... [, else]) and SWITCH(value, key, result, ... [, else]), which
// give null without an else; MIN and MAX of any number of values; ABS, FLOOR, CEIL, ROUND (halves to even), TRUNC,
// SQRT, POW, EXP, LOG (natural).
class Expression
{
public:
    // Throws std::invalid_argument; a text that was parsed before costs only a look-up.
    explicit Expression(std::string_view text);

    // The variables as spelled, in order of first use.
    std::span<const std::string> Variables() const;

    // Sets a variable, rounded to 6 decimal places, halves to even. A name that doesn't occur is ignored.
    void Bind(std::string_view name, double value);

    // Returns the result, rounded in the same way. Throws std::domain_error for an unbound variable, a division by
    // zero, a text used as a number, and a number that is too large.
    double Evaluate() const;

private:
    std::shared_ptr<const ParsedExpression> _parsed;
    std::vector<double> _values; // by index of the variable; NaN = not bound
};
}
