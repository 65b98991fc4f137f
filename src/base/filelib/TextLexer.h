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

// "what is wrong (Line: 3)"
struct LexerException : std::runtime_error
{
    LexerException(std::string_view message, size_t line);
};

// Splits a script into tokens, line by line; the text must outlive them. Throws LexerException with the line of the
// file.
std::vector<Token> ReadTokens(std::string_view text);
}
