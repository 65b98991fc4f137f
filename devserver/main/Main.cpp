#include "assets/Assets.h"
#include "core/Log.h"
#include "data/Tables.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "server/Console.h"
#include "server/Server.h"
#include "tables/TableDatabase.h"
#include "text/ReadNumber.h"
#include <csignal>
#include <iostream>
#include <thread>

namespace
{
constexpr std::string_view Help =
    R"(devserver [--world FILE] [--account-port N] [--game-port N] [--web-port N] [--keep FILE]
Account server, game server and web services for one machine. Port 0 takes any free one.
With a file to keep them in, characters outlive the program.
Each line that is typed is a command: "help" lists them. In the background it needs `< /dev/null`.
)";

volatile std::sig_atomic_t stopped = 0;

uint16_t ReadPort(std::string_view text)
{
    uint16_t port;
    if (!Platform::ReadNumber(text, port)) throw std::runtime_error("No port: " + std::string(text));
    return port;
}

// Loads the game's tables, such as items and skills.
void LoadTables()
{
    using namespace GameMain::MetaData;
    RegisterTables();
    const auto database = Platform::Assets::Init() ? Platform::Assets::LoadNow<std::string>(DatabaseAddress) : nullptr;
    if (const auto refused =
            database ? Platform::TableDatabase::Load(*database) : "there is no game database: build the assets")
        throw std::runtime_error(*refused);
}

// Reading blocks, so it has a thread of its own, which ends with the input or with the process.
void ReadCommands(DevServer::Server& server)
{
    std::thread([&server] {
        for (std::string line; std::getline(std::cin, line);)
            Platform::MainQueue::Post(
                [&server, line] { std::cout << DevServer::RunCommand(server, line) << std::flush; });
    }).detach();
}

int Run(std::span<char*> arguments)
{
    std::string world = "devserver/world.json", keep;
    uint16_t accountPort = 11000, gamePort = 13000, webPort = 12000;
    for (size_t i = 1; i < arguments.size(); ++i)
    {
        const std::string_view name = arguments[i];
        if (name == "--help")
        {
            std::cout << Help;
            return 0;
        }
        const char* value = i + 1 < arguments.size() ? arguments[++i] : "";
        if (name == "--world")
            world = value;
        else if (name == "--keep")
            keep = value;
        else if (name == "--account-port")
            accountPort = ReadPort(value);
        else if (name == "--game-port")
            gamePort = ReadPort(value);
        else if (name == "--web-port")
            webPort = ReadPort(value);
        else
        {
            std::cerr << Help;
            return 2;
        }
    }
    LoadTables();
    DevServer::Server server(DevServer::World::Load(world), accountPort, gamePort, webPort);
    if (!keep.empty()) server.AutosaveTo(keep);
    if (!server.AccountPort() || !server.GamePort() || !server.Web->Port()) return 1;
    std::cout << "Account server 127.0.0.1:" << server.AccountPort() << ", game server 127.0.0.1:" << server.GamePort()
              << ", web services 127.0.0.1:" << server.Web->Port() << std::endl;
    ReadCommands(server);
    for (constexpr double Step = 0.005; !stopped; Platform::Frame::Run(Step))
        std::this_thread::sleep_for(std::chrono::duration<double>(Step));
    return 0;
}
}

int main(int count, char** arguments)
{
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int) { stopped = 1; });
    try
    {
        return Run({arguments, size_t(count)});
    }
    catch (const std::exception& failure)
    {
        std::cerr << "devserver: " << failure.what() << "\n";
        return 1;
    }
}
