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
    const bool isAscii = !(line[0] & 0x80);
    if (isAscii) return line[0] == ' ' || (line[0] >= '\t' && line[0] <= '\r') ? 1 : 0;
    std::string_view rest = line;
    return IsWhite(TakeCodePoint(rest)) ? line.size() - rest.size() : 0;
}

// Lines with one of these marks are ignored.
bool IsRemark(std::string_view line) { return line.find("ScriptType") != line.npos || line.find("<<<") != line.npos; }

// Removes the text up to the first `separator` together with it, and returns the text before it.
std::string_view TakeUntil(std::string_view& text, char separator)
{
    const std::string_view taken = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

class Lexer
{
public:
    explicit Lexer(std::string_view text) : _file(text), _hasRemarks(IsRemark(text)) {} // searches all lines at once

    std::vector<Token> Read()
    {
        constexpr size_t UsualTokenSize = 8; // with the space around it
        _tokens.reserve(_file.size() / UsualTokenSize);
        while (!_file.empty())
        {
            std::string_view lines = TakeUntil(_file, '\n');
            if (lines.ends_with('\r')) lines.remove_suffix(1);
            for (bool hasMore = true; hasMore;) // a CR without LF separates lines, too
            {
                hasMore = lines.find('\r') != lines.npos;
                const std::string_view line = TakeUntil(lines, '\r');
                _lineNumber++;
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
        Add(TokenType::EOL);
    }

    void SkipWhite()
    {
        while (!_line.empty())
        {
            const size_t size = WhiteSize(_line);
            if (!size) return;
            _line.remove_prefix(size);
        }
    }

    std::string_view Take(size_t size)
    {
        const std::string_view taken = _line.substr(0, size);
        _line.remove_prefix(taken.size());
        return taken;
    }

    // Braces, quotes, comments and keywords count only at the start of a token. A keyword needn't be a whole word:
    // "Groups" is read as "Group s".
    void ReadToken()
    {
        if (_line[0] == '{')
        {
            _depth++;
            Add(TokenType::ScopeBegin);
            Take(1);
        }
        else if (_line[0] == '}')
        {
            if (--_depth < 0) throw LexerException("'}' unexpected", _lineNumber);
            Add(TokenType::ScopeEnd);
            Take(1);
        }
        else if (_line[0] == '"')
            ReadText();
        else if (_line[0] == '#')
            ReadComment();
        else if (_line.starts_with("Group"))
            ReadKeyword(TokenType::Group, "Group");
        else if (_line.starts_with("List"))
            ReadKeyword(TokenType::List, "List");
        else
            ReadWord();
    }

    void Add(TokenType type, std::string_view text = {}) { _tokens.emplace_back(type, text); }

    void ReadKeyword(TokenType type, std::string_view keyword)
    {
        Add(type);
        Take(keyword.size());
    }

    void ReadText()
    {
        Take(1);
        const size_t end = _line.find('"');
        if (end == _line.npos) throw LexerException("expected \", found eol", _lineNumber);
        Add(TokenType::StringLiteral, Take(end));
        Take(1);
    }

    void ReadComment()
    {
        Take(1);
        const size_t end = _line.find(CommentEnd); // without it the comment takes the rest of the line
        Add(TokenType::Comment, Take(end));
        Take(CommentEnd.size());
    }

    void ReadWord()
    {
        size_t size = 1;
        while (size < _line.size() && !WhiteSize(_line.substr(size)))
            size++;
        const std::string_view word = Take(size);
        if (IsNumber(word))
            Add(TokenType::Constant, word);
        else if (IsDigitText(word))
            Add(TokenType::StringLiteral, word.substr(0, word.size() - 1));
        else
            Add(TokenType::Identifier, word);
    }

    std::string_view _file, _line; // the unread rest of both
    std::vector<Token> _tokens;
    size_t _lineNumber = 0; // from 1, for error messages
    int _depth = 0;         // of open braces
    bool _hasRemarks;       // false: no line needs a search for remarks
};
}

LexerException::LexerException(std::string_view message, size_t line)
    : std::runtime_error(fmt::format("{} (Line: {})", message, line))
{
}

std::vector<Token> ReadTokens(std::string_view text) { return Lexer(text).Read(); }
}
