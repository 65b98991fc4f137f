#include "text/Encoding.h"
#include "text/ParsedExpression.h"
#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Platform
{
namespace
{
using Node = ExpressionNode;
using Kind = Node::Kind;
using Args = std::span<const Decimal>;

constexpr int SignRank = 7, PowerRank = 8; // rank of + and - before a value, and of ^
constexpr size_t AnyCount = SIZE_MAX;
constexpr int MaxDepth = 200;

Decimal Power(Decimal base, Decimal exponent)
{
    if (exponent != exponent.Round(0) || exponent > 1000 || exponent < -1000)
        return Decimal::From(std::pow(base.ToDouble(), exponent.ToDouble()));
    if (exponent < 0) return Decimal(1) / Power(base, -exponent);
    Decimal result = 1;
    for (int left = int(exponent.ToDouble()); left > 0; left--)
        result = result * base;
    return result;
}

struct Operator
{
    std::string_view sign;
    int rank; // higher ones bind first
    Kind kind;
    Node::Reckon reckon = nullptr;
    Node::Test test = nullptr;
};

// A longer sign stands before the one that it begins with.
constexpr Operator Operators[] = {
    {"||", 1, Kind::Or},
    {"&&", 2, Kind::And},
    {"==", 3, Kind::Compare, nullptr, [](int order) { return order == 0; }},
    {"=", 3, Kind::Compare, nullptr, [](int order) { return order == 0; }},
    {"!=", 3, Kind::Compare, nullptr, [](int order) { return order != 0; }},
    {"<>", 3, Kind::Compare, nullptr, [](int order) { return order != 0; }},
    {"<=", 3, Kind::Compare, nullptr, [](int order) { return order <= 0; }},
    {"<", 3, Kind::Compare, nullptr, [](int order) { return order < 0; }},
    {">=", 3, Kind::Compare, nullptr, [](int order) { return order >= 0; }},
    {">", 3, Kind::Compare, nullptr, [](int order) { return order > 0; }},
    {"&", 4, Kind::Join},
    {"+", 5, Kind::Reckon, [](Args a) { return a[0] + a[1]; }},
    {"-", 5, Kind::Reckon, [](Args a) { return a[0] - a[1]; }},
    {"*", 6, Kind::Reckon, [](Args a) { return a[0] * a[1]; }},
    {"/", 6, Kind::Reckon, [](Args a) { return a[0] / a[1]; }},
    {"%", 6, Kind::Reckon, [](Args a) { return a[0] % a[1]; }},
    {"^", PowerRank, Kind::Reckon, [](Args a) { return Power(a[0], a[1]); }},
};

struct Function
{
    std::string_view name;
    size_t least, most; // count of arguments
    Kind kind;
    Node::Reckon reckon = nullptr;
};

constexpr Function Functions[] = {
    {"if", 3, 3, Kind::If},
    {"case", 2, AnyCount, Kind::Case},
    {"switch", 3, AnyCount, Kind::Switch},
    {"min", 1, AnyCount, Kind::Reckon, [](Args a) { return std::ranges::min(a); }},
    {"max", 1, AnyCount, Kind::Reckon, [](Args a) { return std::ranges::max(a); }},
    {"abs", 1, 1, Kind::Reckon, [](Args a) { return a[0] < 0 ? -a[0] : a[0]; }},
    {"floor", 1, 1, Kind::Reckon, [](Args a) { return a[0].Round(0, Decimal::Way::Down); }},
    {"ceil", 1, 1, Kind::Reckon, [](Args a) { return a[0].Round(0, Decimal::Way::Up); }},
    {"round", 1, 1, Kind::Reckon, [](Args a) { return a[0].Round(0); }},
    {"trunc", 1, 1, Kind::Reckon, [](Args a) { return a[0].Round(0, Decimal::Way::ToZero); }},
    {"sqrt", 1, 1, Kind::Reckon, [](Args a) { return Decimal::From(std::sqrt(a[0].ToDouble())); }},
    {"pow", 2, 2, Kind::Reckon, [](Args a) { return Power(a[0], a[1]); }},
    {"exp", 1, 1, Kind::Reckon, [](Args a) { return Decimal::From(std::exp(a[0].ToDouble())); }},
    {"log", 1, 1, Kind::Reckon, [](Args a) { return Decimal::From(std::log(a[0].ToDouble())); }},
};

bool IsNameLetter(char letter) { return std::isalnum(uint8_t(letter)) || letter == '_' || letter & 0x80; }

class Parser
{
public:
    explicit Parser(std::string_view text) : _rest(text) {}

    ParsedExpression Parse()
    {
        _result.root = Operation(0);
        if (!_rest.empty()) Fail("an operator was expected");
        return std::move(_result);
    }

private:
    [[noreturn]] void Fail(std::string_view what)
    {
        throw std::invalid_argument("Formula: " + std::string(what) + " before \"" + std::string(_rest) + "\"");
    }

    void SkipBlanks() { _rest.remove_prefix(std::min(_rest.find_first_not_of(" \t\r\n"), _rest.size())); }

    bool Take(std::string_view sign)
    {
        SkipBlanks();
        if (!_rest.starts_with(sign)) return false;
        _rest.remove_prefix(sign.size());
        SkipBlanks();
        return true;
    }

    // Takes the longest piece whose characters all pass.
    std::string_view TakeWhile(bool (*passes)(char))
    {
        const std::string_view word = _rest.substr(0, size_t(std::ranges::find_if_not(_rest, passes) - _rest.begin()));
        _rest.remove_prefix(word.size());
        return word;
    }

    // Reads a value and the operators behind it that bind at least as strongly as `rank`.
    Node Operation(int rank)
    {
        if (++_depth > MaxDepth) Fail("too many levels");
        Node left = Signed();
        while (const Operator* found = TakeOperator(rank))
        {
            Node right = Operation(found->rank + (found->rank != PowerRank)); // ^ is right-associative
            left = {.kind = found->kind,
                    .reckon = found->reckon,
                    .test = found->test,
                    .args = {std::move(left), std::move(right)}};
        }
        _depth--;
        return left;
    }

    const Operator* TakeOperator(int rank)
    {
        SkipBlanks();
        const Operator* found =
            std::ranges::find_if(Operators, [this](const Operator& o) { return _rest.starts_with(o.sign); });
        return found != std::end(Operators) && found->rank >= rank && Take(found->sign) ? found : nullptr;
    }

    Node Signed()
    {
        if (Take("+")) return Operation(SignRank);
        if (Take("-"))
            return {.kind = Kind::Reckon, .reckon = [](Args a) { return -a[0]; }, .args = {Operation(SignRank)}};
        return Value();
    }

    Node Value()
    {
        if (Take("("))
        {
            Node inner = Operation(0);
            if (!Take(")")) Fail("\")\" is missing");
            return inner;
        }
        for (const std::string_view quote : {"\"", "'"})
            if (_rest.starts_with(quote)) return Text(quote[0]);
        if (const std::string_view digits = TakeWhile([](char c) { return std::isdigit(uint8_t(c)) || c == '.'; });
            !digits.empty())
        {
            const auto number = Decimal::Parse(digits);
            if (!number) Fail("a strange number");
            return {.kind = Kind::Number, .number = *number};
        }
        const std::string_view name = TakeWhile(IsNameLetter);
        if (name.empty()) Fail("a value is missing");
        return Take("(") ? Call(Lower(name)) : Named(name);
    }

    Node Text(char quote)
    {
        const size_t end = _rest.find(quote, 1);
        if (end == _rest.npos) Fail("a text has no end");
        Node text{.text = std::string(_rest.substr(1, end - 1))};
        _rest.remove_prefix(end + 1);
        return text;
    }

    Node Call(std::string_view name)
    {
        const Function* function = std::ranges::find(Functions, name, &Function::name);
        if (function == std::end(Functions)) Fail("an unknown function");
        Node call{.kind = function->kind, .reckon = function->reckon};
        do
            call.args.push_back(Operation(0));
        while (Take(","));
        if (!Take(")")) Fail("\")\" is missing");
        if (call.args.size() < function->least || call.args.size() > function->most) Fail("a wrong count of arguments");
        return call;
    }

    Node Named(std::string_view name)
    {
        const std::string key = Lower(name);
        if (key == "null") return {};
        if (key == "true" || key == "false") return {.kind = Kind::Number, .number = key == "true"};
        if (key == "pi") return {.kind = Kind::Number, .number = *Decimal::Parse("3.14159265358979323846")};
        if (key == "e") return {.kind = Kind::Number, .number = *Decimal::Parse("2.71828182845904523536")};

        if (std::ranges::find(_result.names, name) == _result.names.end()) _result.names.emplace_back(name);
        const auto known = std::ranges::find(_result.keys, key);
        Node variable{
            .kind = Kind::Variable, .text = std::string(name), .variable = size_t(known - _result.keys.begin())};
        if (known == _result.keys.end()) _result.keys.push_back(key);
        return variable;
    }

    std::string_view _rest;
    ParsedExpression _result;
    int _depth = 0;
};
}

ParsedExpression ParseExpression(std::string_view text) { return Parser(text).Parse(); }
}
