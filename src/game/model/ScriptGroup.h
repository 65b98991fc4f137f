#pragma once
#include "core/Names.h"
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

// The commands of a quest script, taken from the front. Scripts are texts with tags: "Hello, stranger.[QUESTION 1;Yes|2;No]".
class ScriptGroup
{
public:
    // Keeps what stands in front of a mistake. False only for a script without anything. What no tag follows is left out.
    bool Create(std::string_view source);
    void AddCommand(ScriptCommand command) { _commands.push_back(std::move(command)); }
    bool ReadCmd(ScriptCommand& command) const; // the first one, which stays; false and an empty one if there is none
    std::optional<ScriptCommand> GetCmd();      // none behind the last one and for a tag without a name

    // "name;value|name;value"; the last one only with both.
    static std::vector<ScriptArgument> GetArg(std::string_view text);

private:
    std::deque<ScriptCommand> _commands;
};
}
