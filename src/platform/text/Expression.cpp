#include "text/Expression.h"
#include "text/Encoding.h"
#include "text/ParsedExpression.h"
#include <algorithm>
#include <cmath>
#include <mutex>
#include <stdexcept>
#include <unordered_map>

namespace Platform
{
namespace
{
using Node = ExpressionNode;
using Kind = Node::Kind;

struct Value
{
    Value(Decimal value) : number(value) {}
    Value(std::string value) : text(std::move(value)), isText(true) {}

    Decimal Number() const
    {
        if (!isText || text.empty()) return number;
        const auto read = Decimal::Parse(text);
        if (!read) throw std::domain_error("Formula: \"" + text + "\" is no number");
        return *read;
    }
    std::string Text() const { return isText ? text : number.ToString(); }

    Decimal number;
    std::string text;
    bool isText = false;
};

// Compares numbers by value, anything else as text. Returns -1, 0 or 1.
int Compare(const Value& a, const Value& b)
{
    const auto order = a.isText || b.isText ? a.Text() <=> b.Text() : a.number <=> b.number;
    return order < 0 ? -1 : order > 0;
}

class Evaluator
{
public:
    explicit Evaluator(std::span<const double> variables) : _variables(variables) {}

    Value Evaluate(const Node& node) const
    {
        const std::vector<Node>& args = node.args;
        switch (node.kind)
        {
        case Kind::Number: return node.number;
        case Kind::Text: return node.text;
        case Kind::Variable: return VariableValue(node);
        case Kind::Calculation: return Calculate(node);
        case Kind::Comparison: return Decimal(node.isTrueFor(Compare(Evaluate(args[0]), Evaluate(args[1]))));
        case Kind::Concatenation: return Evaluate(args[0]).Text() + Evaluate(args[1]).Text();
        case Kind::And: return Decimal(IsTrue(args[0]) && IsTrue(args[1]));
        case Kind::Or: return Decimal(IsTrue(args[0]) || IsTrue(args[1]));
        case Kind::If: return Evaluate(args[IsTrue(args[0]) ? 1 : 2]);
        case Kind::Case: return SelectValue(args, [this](const Node& test) { return IsTrue(test); });
        case Kind::Switch:
        {
            const Value value = Evaluate(args[0]);
            return SelectValue(std::span(args).subspan(1),
                               [&](const Node& key) { return Compare(Evaluate(key), value) == 0; });
        }
        }
        return Decimal();
    }

private:
    bool IsTrue(const Node& node) const { return Evaluate(node).Number() != 0; }

    Value VariableValue(const Node& node) const
    {
        const double value = _variables[node.variable];
        if (std::isnan(value)) throw std::domain_error("Formula: \"" + node.text + "\" has no value");
        return Decimal::From(value).Round(6);
    }

    Value Calculate(const Node& node) const
    {
        if (node.args.size() <= 2) // nearly always; saves the allocation
        {
            Decimal values[2];
            for (size_t i = 0; i < node.args.size(); i++)
                values[i] = Evaluate(node.args[i]).Number();
            return node.calculate({values, node.args.size()});
        }
        std::vector<Decimal> values;
        for (const Node& arg : node.args)
            values.push_back(Evaluate(arg).Number());
        return node.calculate(values);
    }

    // `pairs` are keys and values by turns. Returns the value after the first key that matches; a last value without a
    // key is the default.
    template<class Matches> Value SelectValue(std::span<const Node> pairs, Matches matches) const
    {
        for (; pairs.size() >= 2; pairs = pairs.subspan(2))
            if (matches(pairs[0])) return Evaluate(pairs[1]);
        return pairs.empty() ? Value(std::string()) : Evaluate(pairs[0]);
    }

    std::span<const double> _variables;
};

// Parses a text once. Formulas are few and come back often, so the cache keeps all of them.
std::shared_ptr<const ParsedExpression> ParseCached(std::string_view text)
{
    static std::mutex mutex;
    static std::unordered_map<std::string, std::shared_ptr<const ParsedExpression>> cache;
    const std::lock_guard lock(mutex);
    auto& parsed = cache[std::string(text)]; // stays null if parsing throws
    if (!parsed) parsed = std::make_shared<ParsedExpression>(ParseExpression(text));
    return parsed;
}
}

Expression::Expression(std::string_view text) : _parsed(ParseCached(text)), _values(_parsed->keys.size(), NAN) {}

std::span<const std::string> Expression::Variables() const { return _parsed->names; }

void Expression::Bind(std::string_view name, double value)
{
    const auto key = std::ranges::find(_parsed->keys, Lower(name));
    if (key != _parsed->keys.end()) _values[size_t(key - _parsed->keys.begin())] = value;
}

double Expression::Evaluate() const { return Evaluator(_values).Evaluate(_parsed->root).Number().Round(6).ToDouble(); }
}
