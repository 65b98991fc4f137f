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

constexpr int SignPrecedence = 7; // of + and - before a value
constexpr int PowerPrecedence = 8;
constexpr size_t AnyCount = SIZE_MAX;
constexpr int MaxDepth = 200; // of nested operations; protects the stack
constexpr int MaxExactExponent = 1000;

Decimal Power(Decimal base, Decimal exponent)
{
    const bool isWhole = exponent == exponent.Round(0);
    if (!isWhole || exponent > MaxExactExponent || exponent < -MaxExactExponent)
        return Decimal::From(std::pow(base.ToDouble(), exponent.ToDouble()));
    if (exponent < 0) return Decimal(1) / Power(base, -exponent);
    Decimal result = 1;
    for (int remaining = int(exponent.ToDouble()); remaining > 0; remaining--)
        result = result * base;
    return result;
}

struct Operator
{
    std::string_view symbol;
    int precedence; // higher ones bind first
    Kind kind;
    Node::Calculation calculate = nullptr;
    Node::Comparison isTrueFor = nullptr;
};

// The parser takes the first match, so a longer symbol must come before the one that it begins with: <= before <.
constexpr Operator Operators[] = {
    {"||", 1, Kind::Or},
    {"&&", 2, Kind::And},
    {"==", 3, Kind::Comparison, nullptr, [](int order) { return order == 0; }},
    {"=", 3, Kind::Comparison, nullptr, [](int order) { return order == 0; }},
    {"!=", 3, Kind::Comparison, nullptr, [](int order) { return order != 0; }},
    {"<>", 3, Kind::Comparison, nullptr, [](int order) { return order != 0; }},
    {"<=", 3, Kind::Comparison, nullptr, [](int order) { return order <= 0; }},
    {"<", 3, Kind::Comparison, nullptr, [](int order) { return order < 0; }},
    {">=", 3, Kind::Comparison, nullptr, [](int order) { return order >= 0; }},
    {">", 3, Kind::Comparison, nullptr, [](int order) { return order > 0; }},
    {"&", 4, Kind::Concatenation},
    {"+", 5, Kind::Calculation, [](Args a) { return a[0] + a[1]; }},
    {"-", 5, Kind::Calculation, [](Args a) { return a[0] - a[1]; }},
    {"*", 6, Kind::Calculation, [](Args a) { return a[0] * a[1]; }},
    {"/", 6, Kind::Calculation, [](Args a) { return a[0] / a[1]; }},
    {"%", 6, Kind::Calculation, [](Args a) { return a[0] % a[1]; }},
    {"^", PowerPrecedence, Kind::Calculation, [](Args a) { return Power(a[0], a[1]); }},
};

struct Function
{
    std::string_view name;
    size_t minArgs, maxArgs;
    Kind kind;
    Node::Calculation calculate = nullptr;
};

constexpr Function Functions[] = {
    {"if", 3, 3, Kind::If},
    {"case", 2, AnyCount, Kind::Case},
    {"switch", 3, AnyCount, Kind::Switch},
    {"min", 1, AnyCount, Kind::Calculation, [](Args a) { return std::ranges::min(a); }},
    {"max", 1, AnyCount, Kind::Calculation, [](Args a) { return std::ranges::max(a); }},
    {"abs", 1, 1, Kind::Calculation, [](Args a) { return a[0] < 0 ? -a[0] : a[0]; }},
    {"floor", 1, 1, Kind::Calculation, [](Args a) { return a[0].Round(0, Decimal::Rounding::Down); }},
    {"ceil", 1, 1, Kind::Calculation, [](Args a) { return a[0].Round(0, Decimal::Rounding::Up); }},
    {"round", 1, 1, Kind::Calculation, [](Args a) { return a[0].Round(0); }},
    {"trunc", 1, 1, Kind::Calculation, [](Args a) { return a[0].Round(0, Decimal::Rounding::ToZero); }},
    {"sqrt", 1, 1, Kind::Calculation, [](Args a) { return Decimal::From(std::sqrt(a[0].ToDouble())); }},
    {"pow", 2, 2, Kind::Calculation, [](Args a) { return Power(a[0], a[1]); }},
    {"exp", 1, 1, Kind::Calculation, [](Args a) { return Decimal::From(std::exp(a[0].ToDouble())); }},
    {"log", 1, 1, Kind::Calculation, [](Args a) { return Decimal::From(std::log(a[0].ToDouble())); }},
};

// Letters outside ASCII count, too: all their bytes have the bit 0x80.
bool IsNameLetter(char letter) { return std::isalnum(uint8_t(letter)) || letter == '_' || letter & 0x80; }

class Parser
{
public:
    explicit Parser(std::string_view text) : _rest(text) {}

    ParsedExpression Parse()
    {
        _result.root = ParseOperation(0);
        if (!_rest.empty()) Fail("an operator was expected");
        return std::move(_result);
    }

private:
    [[noreturn]] void Fail(std::string_view reason)
    {
        throw std::invalid_argument("Formula: " + std::string(reason) + " before \"" + std::string(_rest) + "\"");
    }

    void SkipBlanks() { _rest.remove_prefix(std::min(_rest.find_first_not_of(" \t\r\n"), _rest.size())); }

    // Returns false, and takes only blanks, if something else comes next.
    bool Take(std::string_view symbol)
    {
        SkipBlanks();
        if (!_rest.starts_with(symbol)) return false;
        _rest.remove_prefix(symbol.size());
        SkipBlanks();
        return true;
    }

    // Takes characters up to the first one that doesn't match.
    std::string_view TakeWhile(bool (*matches)(char))
    {
        const std::string_view word = _rest.substr(0, size_t(std::ranges::find_if_not(_rest, matches) - _rest.begin()));
        _rest.remove_prefix(word.size());
        return word;
    }

    // Parses a value and the operators after it that have at least this precedence.
    Node ParseOperation(int minPrecedence)
    {
        if (++_depth > MaxDepth) Fail("too many levels");
        Node left = ParseSignedValue();
        while (const Operator* found = TakeOperator(minPrecedence))
        {
            // The right side of ^ may contain another ^, so that 2^3^2 is 2^(3^2). All others go from left to right.
            const bool isRightAssociative = found->precedence == PowerPrecedence;
            Node right = ParseOperation(isRightAssociative ? found->precedence : found->precedence + 1);
            left = {.kind = found->kind,
                    .calculate = found->calculate,
                    .isTrueFor = found->isTrueFor,
                    .args = {std::move(left), std::move(right)}};
        }
        _depth--;
        return left;
    }

    // Returns null, and takes only blanks, if there is no operator with at least this precedence.
    const Operator* TakeOperator(int minPrecedence)
    {
        SkipBlanks();
        const Operator* found =
            std::ranges::find_if(Operators, [this](const Operator& o) { return _rest.starts_with(o.symbol); });
        if (found == std::end(Operators) || found->precedence < minPrecedence) return nullptr;
        Take(found->symbol);
        return found;
    }

    Node ParseSignedValue()
    {
        if (Take("+")) return ParseOperation(SignPrecedence);
        if (Take("-"))
            return {.kind = Kind::Calculation,
                    .calculate = [](Args a) { return -a[0]; },
                    .args = {ParseOperation(SignPrecedence)}};
        return ParseValue();
    }

    Node ParseValue()
    {
        if (Take("("))
        {
            Node inner = ParseOperation(0);
            if (!Take(")")) Fail("\")\" is missing");
            return inner;
        }
        for (const std::string_view quote : {"\"", "'"})
            if (_rest.starts_with(quote)) return ParseText(quote[0]);
        if (const std::string_view digits = TakeWhile([](char c) { return std::isdigit(uint8_t(c)) || c == '.'; });
            !digits.empty())
        {
            const auto number = Decimal::Parse(digits);
            if (!number) Fail("an invalid number");
            return {.kind = Kind::Number, .number = *number};
        }
        const std::string_view name = TakeWhile(IsNameLetter);
        if (name.empty()) Fail("a value is missing");
        return Take("(") ? ParseCall(Lower(name)) : ParseName(name);
    }

    Node ParseText(char quote)
    {
        const size_t end = _rest.find(quote, 1);
        if (end == _rest.npos) Fail("a text has no end");
        Node text{.text = std::string(_rest.substr(1, end - 1))};
        _rest.remove_prefix(end + 1);
        return text;
    }

    // Parses the arguments of a function, whose "(" has been taken.
    Node ParseCall(std::string_view name)
    {
        const Function* function = std::ranges::find(Functions, name, &Function::name);
        if (function == std::end(Functions)) Fail("an unknown function");
        Node call{.kind = function->kind, .calculate = function->calculate};
        do
            call.args.push_back(ParseOperation(0));
        while (Take(","));
        if (!Take(")")) Fail("\")\" is missing");
        const size_t count = call.args.size();
        if (count < function->minArgs || count > function->maxArgs) Fail("a wrong number of arguments");
        return call;
    }

    // Returns a constant or a variable.
    Node ParseName(std::string_view name)
    {
        const std::string key = Lower(name);
        if (key == "null") return {}; // an empty text, which counts as 0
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
