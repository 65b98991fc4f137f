#include "net/packets/GCChat.h"
#include "runtime/Clock.h"
#include "server/GameVisitor.h"

namespace DevServer
{
void GameVisitor::Inform(std::string text) { Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = std::move(text), .Buffer = {}}); }

// Commands to the server. Nobody else is here to hear what is said.
void GameVisitor::Talk(const PacketCGChat& line)
{
    if (line.Message != "/in_game_mall") return;
    // With this link the player is known to the web services.
    const std::string link = fmt::format("http://127.0.0.1:{}/mall?pid={}&c=en&sid=1&e={}&sas=development&r={}", _world.webPort, _character->info.Id,
                                         Clock::UnixSeconds(), _character->info.Job);
    Send(PacketGCChat{.Type = CHAT_TYPE_COMMAND, .Message = "mall " + link, .Buffer = {}});
}
}
