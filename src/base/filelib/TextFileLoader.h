#pragma once
#include "filelib/TextValue.h"
#include <stdexcept>

namespace VuriZaz
{
namespace TextScript
{
// "what is wrong (Line: 3)", counting statements, not lines of the file.
struct ParserException : std::runtime_error
{
    ParserException(std::string_view message, size_t line);
};

// The global group of a script. Throws LexerException or ParserException.
Value Parse(std::string_view text);
}

// Reads a script file. It throws when the file can't be read or is wrong; there are no half-read ones.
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
