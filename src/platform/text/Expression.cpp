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
    std::string Text() const { return isText ? text : number.Write(); }

    Decimal number;
    std::string text;
    bool isText = false;
};

// Compares numbers by value, anything else as text.
int Order(const Value& a, const Value& b)
{
    const auto order = a.isText || b.isText ? a.Text() <=> b.Text() : a.number <=> b.number;
    return order < 0 ? -1 : order > 0;
}

class Evaluation
{
public:
    explicit Evaluation(std::span<const double> values) : _values(values) {}

    Value operator()(const Node& node) const
    {
        const std::vector<Node>& args = node.args;
        switch (node.kind)
        {
        case Kind::Number: return node.number;
        case Kind::Text: return node.text;
        case Kind::Variable: return Variable(node);
        case Kind::Reckon: return Reckon(node);
        case Kind::Compare: return Decimal(node.test(Order((*this)(args[0]), (*this)(args[1]))));
        case Kind::Join: return (*this)(args[0]).Text() + (*this)(args[1]).Text();
        case Kind::And: return Decimal(IsTrue(args[0]) && IsTrue(args[1]));
        case Kind::Or: return Decimal(IsTrue(args[0]) || IsTrue(args[1]));
        case Kind::If: return (*this)(args[IsTrue(args[0]) ? 1 : 2]);
        case Kind::Case: return Choose(args, [this](const Node& test) { return IsTrue(test); });
        case Kind::Switch:
        {
            const Value wanted = (*this)(args[0]);
            return Choose(std::span(args).subspan(1),
                          [&](const Node& key) { return Order((*this)(key), wanted) == 0; });
        }
        }
        return Decimal();
    }

private:
    bool IsTrue(const Node& node) const { return (*this)(node).Number() != 0; }

    Value Variable(const Node& node) const
    {
        const double value = _values[node.variable];
        if (std::isnan(value)) throw std::domain_error("Formula: \"" + node.text + "\" has no value");
        return Decimal::From(value).Round(6);
    }

    Value Reckon(const Node& node) const
    {
        if (node.args.size() <= 2)
        {
            Decimal values[2];
            for (size_t i = 0; i < node.args.size(); i++)
                values[i] = (*this)(node.args[i]).Number();
            return node.reckon({values, node.args.size()});
        }
        std::vector<Decimal> values;
        for (const Node& arg : node.args)
            values.push_back((*this)(arg).Number());
        return node.reckon(values);
    }

    // Returns the value after the first key that fits; a last value without a key is the default.
    template<class Fits> Value Choose(std::span<const Node> pairs, Fits fits) const
    {
        for (; pairs.size() >= 2; pairs = pairs.subspan(2))
            if (fits(pairs[0])) return (*this)(pairs[1]);
        return pairs.empty() ? Value(std::string()) : (*this)(pairs[0]);
    }

    std::span<const double> _values;
};

// Parses a text once. Formulas are few and come back often, so the cache keeps all of them.
std::shared_ptr<const ParsedExpression> Parsed(std::string_view text)
{
    static std::mutex lock;
    static std::unordered_map<std::string, std::shared_ptr<const ParsedExpression>> known;
    const std::lock_guard hold(lock);
    auto& parsed = known[std::string(text)];
    if (!parsed) parsed = std::make_shared<ParsedExpression>(ParseExpression(text));
    return parsed;
}
}

Expression::Expression(std::string_view text) : _parsed(Parsed(text)), _values(_parsed->keys.size(), NAN) {}

std::span<const std::string> Expression::Variables() const { return _parsed->names; }

void Expression::Bind(std::string_view name, double value)
{
    const auto key = std::ranges::find(_parsed->keys, Lower(name));
    if (key != _parsed->keys.end()) _values[size_t(key - _parsed->keys.begin())] = value;
}

double Expression::Evaluate() const { return Evaluation(_values)(_parsed->root).Number().Round(6).ToDouble(); }
}
