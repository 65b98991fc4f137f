#include "assets/Assets.h"
#include "core/Log.h"
#include "data/Tables.h"
#include "machine/Random.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "server/Console.h"
#include "server/Server.h"
#include "tables/TableDatabase.h"
#include "text/ReadNumber.h"
#include <csignal>
#include <iostream>
#include <random>
#include <thread>

namespace
{
constexpr std::string_view Help =
    R"(devserver [--world FILE] [--account-port N] [--game-port N] [--web-port N] [--keep FILE]
Account server, game server and web services for one machine. Port 0 takes any free one.
With a file to keep them in, characters outlive the program.
Each line that is typed is a command: "help" lists them. In the background it needs `< /dev/null`.
)";

volatile std::sig_atomic_t isStopped = 0; // set by signals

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

struct Options
{
    std::string worldFile = "devserver/world.json", saveFile; // without a saveFile, the game isn't saved
    uint16_t accountPort = 11000, gamePort = 13000, webPort = 12000;
};

// Returns none if there is an unknown option.
std::optional<Options> ReadOptions(std::span<char*> arguments)
{
    Options options;
    for (size_t i = 1; i < arguments.size(); i += 2)
    {
        const std::string_view name = arguments[i];
        const char* value = i + 1 < arguments.size() ? arguments[i + 1] : "";
        if (name == "--world")
            options.worldFile = value;
        else if (name == "--keep")
            options.saveFile = value;
        else if (name == "--account-port")
            options.accountPort = ReadPort(value);
        else if (name == "--game-port")
            options.gamePort = ReadPort(value);
        else if (name == "--web-port")
            options.webPort = ReadPort(value);
        else
            return {};
    }
    return options;
}

// Returns the exit code of the program.
int Run(std::span<char*> arguments)
{
    if (std::ranges::count(arguments, std::string_view("--help")))
    {
        std::cout << Help;
        return 0;
    }
    const auto options = ReadOptions(arguments);
    if (!options)
    {
        std::cerr << Help;
        return 2;
    }
    LoadTables();
    DevServer::World world = DevServer::World::Load(options->worldFile);
    std::random_device machine;
    Platform::Random::Seed(machine()); // for upgrades and the card game
    world.random.Seed(machine());      // for everything else
    DevServer::Server server(std::move(world), options->accountPort, options->gamePort, options->webPort);
    if (!options->saveFile.empty()) server.LoadAndAutosave(options->saveFile);
    if (!server.AccountPort() || !server.GamePort() || !server.Web->Port()) return 1;
    std::cout << "Account server 127.0.0.1:" << server.AccountPort() << ", game server 127.0.0.1:" << server.GamePort()
              << ", web services 127.0.0.1:" << server.Web->Port() << std::endl;
    ReadCommands(server);
    constexpr double FrameTime = 0.005; // seconds
    while (!isStopped)
    {
        std::this_thread::sleep_for(std::chrono::duration<double>(FrameTime));
        Platform::Frame::Run(FrameTime);
    }
    return 0;
}
}

int main(int count, char** arguments)
{
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int) { isStopped = 1; });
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
