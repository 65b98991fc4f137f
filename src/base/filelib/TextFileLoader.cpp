#include "filelib/TextFileLoader.h"
#include "filelib/TextLexer.h"
#include "machine/Files.h"
#include "text/Encoding.h"
#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <limits>

namespace VuriZaz
{
namespace TextScript
{
namespace
{
constexpr size_t MaxDepth = 1000; // of nested groups

float ToNumber(std::string_view text)
{
    if (text[0] == '+') text.remove_prefix(1);
    float number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number).ec == std::errc()) return number;
    // Out of range: infinite if there is another digit than 0 before the point, otherwise 0.
    const bool isTooLarge = text.find_first_of("123456789") < text.find('.');
    const float limit = isTooLarge ? std::numeric_limits<float>::infinity() : 0;
    return text[0] == '-' ? -limit : limit;
}

// Builds the tree of a script. _scopes are the nodes that are open at the current token, the innermost last.
class Parser
{
public:
    explicit Parser(const std::vector<Token>& tokens) : _next(tokens.data()), _end(_next + tokens.size()) {}

    Value Read()
    {
        Value root(ValueType::Dictionary);
        _scopes = {&root};
        while (_next < _end)
            Handle(*_next++);
        return root;
    }

private:
    [[noreturn]] void Fail(std::string_view message) const { throw ParserException(message, _line); }

    bool IsInside(ValueType type) const { return !_scopes.empty() && _scopes.back()->Type() == type; }

    void Handle(const Token& token)
    {
        switch (token.type)
        {
        case TokenType::Group: return BeginGroup();
        case TokenType::List: return BeginList();
        case TokenType::StringLiteral: return AddValue(Value(std::string(token.text)));
        case TokenType::Constant: return AddValue(Value(ToNumber(token.text)));
        case TokenType::Identifier: return BeginStatement(token.text);
        case TokenType::ScopeEnd: return EndScope();
        case TokenType::EOL: return EndLine();
        case TokenType::Comment:
        case TokenType::ScopeBegin: return; // a brace without a header is ignored, but its closing brace ends a scope
        }
    }

    void Push(Value& scope)
    {
        if (_scopes.size() > MaxDepth) Fail("too many groups in groups");
        _scopes.push_back(&scope);
    }

    // Adds an empty node to the current group, which is the only place for it. `error` is for other places.
    Value& Declare(std::string_view name, ValueType type, std::string_view error)
    {
        if (!IsInside(ValueType::Dictionary)) Fail(error);
        Value* const value = _scopes.back()->DictionaryValue()->TryAdd(name, Value(type));
        if (!value) Fail(fmt::format("\"{}\" is there already", name));
        return *value;
    }

    void BeginStatement(std::string_view name)
    {
        Value& values = Declare(name, ValueType::ValueArray, "a name is not expected here");
        const auto isLineEnd = [](const Token& token) { return token.type == TokenType::EOL; };
        values.ArrayValue()->reserve(size_t(std::find_if(_next, _end, isLineEnd) - _next));
        Push(values);
    }

    void AddValue(Value value)
    {
        if (!IsInside(ValueType::ValueArray)) Fail("syntax error");
        _scopes.back()->AddToArray(std::move(value));
    }

    // Ends a statement or a line of a list. Lines without values are dropped.
    void EndValues()
    {
        if (!IsInside(ValueType::ValueArray)) return;
        _scopes.pop_back();
        if (!IsInside(ValueType::List) || _listLine.ArrayValue()->empty()) return;
        _scopes.back()->AddToList(std::exchange(_listLine, Value(ValueType::ValueArray)));
    }

    void EndLine()
    {
        _line++;
        EndValues();
        if (IsInside(ValueType::List)) _scopes.push_back(&_listLine);
    }

    void EndScope()
    {
        EndValues();
        if (_scopes.empty()) Fail("'}' unexpected");
        _scopes.pop_back();
    }

    Token Take()
    {
        if (_next == _end) Fail("the file ends too early");
        return *_next++;
    }

    std::string_view TakeName()
    {
        const Token name = Take();
        if (name.type != TokenType::Identifier) Fail(fmt::format("expected identifier, got {}", EnumName(name.type)));
        return name.text;
    }

    // Takes the brace after a name, perhaps some lines later, and the end of its line.
    void TakeBrace()
    {
        Token token = Take();
        while (token.type == TokenType::EOL)
            token = Take();
        if (token.type != TokenType::ScopeBegin) Fail(fmt::format("expected {{, got {}", EnumName(token.type)));
        token = Take();
        if (token.type != TokenType::EOL) Fail(fmt::format("expected EOL got {}", EnumName(token.type)));
    }

    void BeginGroup()
    {
        const std::string_view name = TakeName();
        if (!IsInside(ValueType::Dictionary)) Fail("Group is not expected here");
        Value& group = AddGroup(*_scopes.back()->DictionaryValue(), name);
        TakeBrace();
        Push(group);
    }

    // Groups with the same name form an array, in the order of the file.
    Value& AddGroup(Dictionary& parent, std::string_view name)
    {
        Value* known = parent.Find(name);
        if (!known) return parent.Add(name, Value(ValueType::Dictionary));
        if (known->Type() == ValueType::Dictionary)
        {
            Value first = std::exchange(*known, Value(ValueType::ValueArray));
            known->ArrayValue()->push_back(std::move(first));
        }
        const auto isGroup = [](const Value& value) { return value.Type() == ValueType::Dictionary; };
        if (known->Type() != ValueType::ValueArray || !std::ranges::all_of(*known->ArrayValue(), isGroup))
            Fail("identifier already declared as non-group");
        return known->ArrayValue()->emplace_back(ValueType::Dictionary);
    }

    void BeginList()
    {
        Value& list = Declare(TakeName(), ValueType::List, "List is not expected here");
        TakeBrace();
        Push(list);
        _scopes.push_back(&_listLine);
    }

    const Token *_next, *_end; // the tokens that aren't read yet
    std::vector<Value*> _scopes;
    Value _listLine{ValueType::ValueArray}; // the current line of a list; moves into the list when the line ends
    size_t _line = 1;                       // for error messages; skips blank lines and headers of groups and lists
};
}

ParserException::ParserException(std::string_view message, size_t line)
    : std::runtime_error(fmt::format("{} (Line: {})", message, line))
{
}

Value Parse(std::string_view text)
{
    const std::string whole = ReadUnicode(text);
    return Parser(ReadTokens(whole)).Read();
}
}

namespace
{
TextScript::Value ReadScript(const std::string& fileName)
{
    const auto text = Files::Read(fileName);
    if (!text) throw std::runtime_error(fileName + " can't be read");
    return TextScript::Parse(*text);
}
}

TextFileLoader::TextFileLoader(std::string fileName) : _fileName(std::move(fileName)), _root(ReadScript(_fileName)) {}
}
