#pragma once
#include <string>
#include <string_view>

namespace DevServer
{
class Server;

// Does what one line says, "give 27001 5", to who entered the game last, or to whom "as Selka give 27001 5" names. Answers with
// what there is to show: nothing, or lines; what went wrong is one line. "help" lists all commands.
std::string RunCommand(Server& server, std::string_view line);
}
