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
    enum class Kind : uint8_t { Number, Text, Variable, Reckon, Compare, Join, And, Or, If, Case, Switch };
    using Reckon = Decimal (*)(std::span<const Decimal> args);
    using Test = bool (*)(int order); // compares the left value to the right one: below 0, 0, above 0

    Kind kind = Kind::Text;
    Decimal number{};
    std::string text{};
    size_t variable = 0; // index of its value
    Reckon reckon = nullptr;
    Test test = nullptr;
    std::vector<ExpressionNode> args{};
};

struct ParsedExpression
{
    ExpressionNode root;
    std::vector<std::string> names; // as spelled, in order of first use
    std::vector<std::string> keys;  // the different variables: names in lower case, each once
};

ParsedExpression ParseExpression(std::string_view text); // throws std::invalid_argument
}
