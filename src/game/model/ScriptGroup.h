#pragma once
#include "core/Namespaces.h"
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
struct ScriptArgument
{
    std::string Name, Value;
};

struct ScriptCommand
{
    std::string Name; // the tag as written, also "/COLOR"
    std::vector<ScriptArgument> Args;
};

// The commands of a quest script, taken from the front. A script is text with tags in brackets, which may have
// arguments:
//
//     Hello, stranger.[QUESTION 1;Yes|2;No]
//
// Text becomes the command "LETTER" with the argument "value".
class ScriptGroup
{
public:
    // Keeps the commands before a syntax error and ignores text after the last tag. Returns false only for a blank
    // script.
    bool Create(std::string_view source);
    void AddCommand(ScriptCommand command) { _commands.push_back(std::move(command)); }
    bool ReadCmd(ScriptCommand& command) const; // copies the first command; false if there is none
    // Removes and returns the first command; none at the end, and for a tag without a name.
    std::optional<ScriptCommand> GetCmd();

    // Parses "name;value|name;value". The last argument needs both a name and a value.
    static std::vector<ScriptArgument> GetArg(std::string_view text);

private:
    std::deque<ScriptCommand> _commands;
};
}
