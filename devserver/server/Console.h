#pragma once
#include <string>
#include <string_view>

namespace DevServer
{
class Server;

// Runs a line such as "give 27001 5" for the player who entered the game last, or for another one: "as Selka give 27001
// 5". Returns the lines to show, which may be none. An error is one line. "help" lists all commands.
std::string RunCommand(Server& server, std::string_view line);
}
