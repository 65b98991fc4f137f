#include "model/ScriptGroup.h"
#include "core/Log.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
constexpr size_t MaxTagLength = 1023; // characters between the brackets
}

bool ScriptGroup::Create(std::string_view source)
{
    _commands.clear();
    if (IsBlank(source)) return false;
    for (std::string_view rest = source; !rest.empty();)
    {
        const size_t begin = rest.find('[');
        if (begin == rest.npos) break;
        if (std::string text = Trim(rest.substr(0, begin)); !text.empty())
            AddCommand({"LETTER", {{"value", std::move(text)}}});
        rest.remove_prefix(begin + 1);

        const size_t end = rest.find(']');
        if (end == rest.npos)
        {
            Log::Error("Script parsing error");
            break;
        }
        const std::string_view tag = rest.substr(0, end);
        if (tag.size() > MaxTagLength && Length(tag) > MaxTagLength) // bytes first: counting characters is slow
        {
            Log::Warning(source);
            Log::Error("Script buffer overflow");
            break;
        }
        const size_t nameLength = std::min(tag.find(' '), tag.size());
        AddCommand({std::string(tag.substr(0, nameLength)), GetArg(tag.substr(nameLength))});
        rest.remove_prefix(end + 1);
    }
    return true;
}

std::vector<ScriptArgument> ScriptGroup::GetArg(std::string_view text)
{
    std::vector<ScriptArgument> args;
    std::string name, value;
    bool isInValue = false; // after the ';'
    const auto finishArgument = [&] {
        args.push_back({Trim(name), Trim(value)});
        name.clear();
        value.clear();
        isInValue = false;
    };
    for (const char letter : Trim(text))
    {
        const bool isLeadingSpace = letter == ' ' && name.empty() && !isInValue;
        if (letter == '\n' || letter == '\r' || isLeadingSpace) continue;
        if (letter == ';')
            isInValue = true;
        else if (letter != '|')
            (isInValue ? value : name) += letter;
        else if (!name.empty())
            finishArgument();
        else
        {
            Log::Error("no argument name");
            return args;
        }
    }
    if (!name.empty() && !value.empty()) finishArgument();
    return args;
}

bool ScriptGroup::ReadCmd(ScriptCommand& command) const
{
    command = _commands.empty() ? ScriptCommand() : _commands.front();
    return !_commands.empty();
}

std::optional<ScriptCommand> ScriptGroup::GetCmd()
{
    if (_commands.empty()) return {};
    ScriptCommand command = std::move(_commands.front());
    _commands.pop_front();
    if (IsBlank(command.Name)) return {};
    return command;
}
}
