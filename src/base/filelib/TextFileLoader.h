#pragma once
#include "filelib/TextValue.h"
#include <stdexcept>

namespace VuriZaz
{
namespace TextScript
{
// An error in the structure. The message ends with its line: "syntax error (Line: 3)". Blank lines and the headers of
// groups and lists aren't counted.
struct ParserException : std::runtime_error
{
    ParserException(std::string_view message, size_t line);
};

// Returns the root of a script, a Dictionary with its statements, groups and lists. Throws LexerException or
// ParserException.
Value Parse(std::string_view text);
}

// A script file. The constructor reads all of it, and throws if it can't be read or has mistakes.
class TextFileLoader
{
public:
    explicit TextFileLoader(std::string fileName);
    const std::string& FileName() const { return _fileName; }
    const TextScript::Value& Root() const { return _root; } // a Dictionary

private:
    std::string _fileName;
    TextScript::Value _root;
};
}
