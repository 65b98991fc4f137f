#include "filelib/TextLexer.h"
#include "text/Encoding.h"
#include <algorithm>
#include <fmt/format.h>

namespace VuriZaz::TextScript
{
namespace
{
constexpr std::string_view CommentEnd = "#--#";

bool IsDigit(char letter) { return letter >= '0' && letter <= '9'; }

// [+-]?([0-9]*[.])?[0-9]+
bool IsNumber(std::string_view word)
{
    if (word.starts_with('+') || word.starts_with('-')) word.remove_prefix(1);
    if (word.empty() || !IsDigit(word.back())) return false;
    return std::ranges::all_of(word, [](char letter) { return IsDigit(letter) || letter == '.'; }) &&
           std::ranges::count(word, '.') <= 1;
}

// Digits followed by "d" are a text, not a number.
bool IsDigitText(std::string_view word)
{
    return word.size() > 1 && word.back() == 'd' && std::ranges::all_of(word.substr(0, word.size() - 1), IsDigit);
}

// Returns the size of the first character if it's white space, otherwise 0.
size_t WhiteSize(std::string_view line)
{
    if (!(line[0] & 0x80)) return line[0] == ' ' || (line[0] >= '\t' && line[0] <= '\r');
    std::string_view rest = line;
    return IsWhite(TakeCodePoint(rest)) ? line.size() - rest.size() : 0;
}

bool IsRemark(std::string_view line) { return line.find("ScriptType") != line.npos || line.find("<<<") != line.npos; }

class Lexer
{
public:
    explicit Lexer(std::string_view text) : _file(text), _hasRemarks(IsRemark(text)) {}

    std::vector<Token> Read()
    {
        constexpr size_t UsualLetters = 8; // per token, with the space around it
        _tokens.reserve(_file.size() / UsualLetters);
        while (!_file.empty())
        {
            std::string_view lines = _file.substr(0, _file.find('\n'));
            _file.remove_prefix(std::min(lines.size() + 1, _file.size()));
            if (lines.ends_with('\r')) lines.remove_suffix(1);
            for (size_t end = 0; end != lines.npos;) // CR alone ends a line, too
            {
                end = lines.find('\r');
                const std::string_view line = lines.substr(0, end);
                lines.remove_prefix(std::min(line.size() + 1, lines.size()));
                _number++;
                if (!_hasRemarks || !IsRemark(line)) ReadLine(line);
            }
        }
        return std::move(_tokens);
    }

private:
    void ReadLine(std::string_view line)
    {
        _line = line;
        SkipWhite();
        if (_line.empty()) return; // blank lines are numbered, but have no tokens
        for (; !_line.empty(); SkipWhite())
            ReadToken();
        Put(TokenType::EOL);
    }

    void SkipWhite()
    {
        while (!_line.empty())
            if (const size_t size = WhiteSize(_line))
                _line.remove_prefix(size);
            else
                return;
    }

    std::string_view Take(size_t size)
    {
        const std::string_view taken = _line.substr(0, size);
        _line.remove_prefix(taken.size());
        return taken;
    }

    // Signs and keywords count only at the start of a token. A keyword needn't be a whole word: "Groups" is read as
    // "Group s".
    void ReadToken()
    {
        if (_line[0] == '{')
        {
            _depth++;
            Put(TokenType::ScopeBegin);
            Take(1);
        }
        else if (_line[0] == '}')
        {
            if (--_depth < 0) throw LexerException("'}' unexpected", _number);
            Put(TokenType::ScopeEnd);
            Take(1);
        }
        else if (_line[0] == '"')
            ReadText();
        else if (_line[0] == '#')
            ReadComment();
        else if (_line.starts_with("Group"))
            Keyword(TokenType::Group, 5);
        else if (_line.starts_with("List"))
            Keyword(TokenType::List, 4);
        else
            ReadWord();
    }

    void Put(TokenType type, std::string_view text = {}) { _tokens.emplace_back(type, text); }

    void Keyword(TokenType type, size_t size)
    {
        Put(type);
        Take(size);
    }

    void ReadText()
    {
        Take(1);
        const size_t end = _line.find('"');
        if (end == _line.npos) throw LexerException("expected \", found eol", _number);
        Put(TokenType::StringLiteral, Take(end));
        Take(1);
    }

    void ReadComment()
    {
        Take(1);
        const size_t end = _line.find(CommentEnd); // without it the comment takes the rest of the line
        Put(TokenType::Comment, Take(end));
        Take(CommentEnd.size());
    }

    void ReadWord()
    {
        size_t size = 1;
        while (size < _line.size() && !WhiteSize(_line.substr(size)))
            size++;
        const std::string_view word = Take(size);
        if (IsNumber(word))
            Put(TokenType::Constant, word);
        else if (IsDigitText(word))
            Put(TokenType::StringLiteral, word.substr(0, word.size() - 1));
        else
            Put(TokenType::Identifier, word);
    }

    std::string_view _file, _line; // the unread rest of both
    std::vector<Token> _tokens;
    size_t _number = 0; // of the line
    int _depth = 0;
    bool _hasRemarks;
};
}

LexerException::LexerException(std::string_view message, size_t line)
    : std::runtime_error(fmt::format("{} (Line: {})", message, line))
{
}

std::vector<Token> ReadTokens(std::string_view text) { return Lexer(text).Read(); }
}
