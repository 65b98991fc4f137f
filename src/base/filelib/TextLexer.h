#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace VuriZaz::TextScript
{
ENUMERATION(TokenType, int32_t, Group, List, StringLiteral, Constant, Comment, Identifier, ScopeBegin, ScopeEnd, EOL)

struct Token
{
    TokenType type;
    std::string_view text; // part of the script; numbers as written
};

// An error in the text. The message ends with its line: "expected ", found eol (Line: 3)".
struct LexerException : std::runtime_error
{
    LexerException(std::string_view message, size_t line);
};

// Splits a legacy script (TextValue.h) into tokens, which point into the text. Throws LexerException.
std::vector<Token> ReadTokens(std::string_view text);
}
