#pragma once
#include "text/Decimal.h"
#include <span>
#include <string>
#include <vector>

namespace Platform
{
// A value or operation of a formula.
struct ExpressionNode
{
    enum class Kind : uint8_t {
        Number,
        Text,
        Variable,
        Calculation,
        Comparison,
        Concatenation,
        And,
        Or,
        If,
        Case,
        Switch
    };
    using Calculation = Decimal (*)(std::span<const Decimal> args);
    using Comparison = bool (*)(int order); // order of the left value to the right one: -1, 0 or 1

    Kind kind = Kind::Text;
    Decimal number{};
    std::string text{};                 // a variable's name as spelled
    size_t variable = 0;                // index in ParsedExpression::keys
    Calculation calculate = nullptr;    // for Kind::Calculation: operators and functions of numbers
    Comparison isTrueFor = nullptr;     // for Kind::Comparison
    std::vector<ExpressionNode> args{}; // operands or arguments
};

struct ParsedExpression
{
    ExpressionNode root;
    std::vector<std::string> names; // as spelled, in order of first use
    std::vector<std::string> keys;  // the different variables: names in lower case, each once
};

ParsedExpression ParseExpression(std::string_view text); // throws std::invalid_argument
}
