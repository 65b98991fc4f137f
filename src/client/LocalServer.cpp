#include "LocalServer.h"
#include "drawing/Surface.h"
#include "locale/TR.h"
#include "log/Log.h"
#include "machine/Application.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "machine/Options.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"
#include "server/Console.h"
#include "server/Server.h"
#include <cstdlib>
#include <sstream>
#include <thread>

using namespace Platform;

namespace
{
constexpr const char* WorldFile = "devserver/world.json";

struct Ports
{
    uint16_t account = 11000, game = 13000, web = 12000;
};

// Several games may use the same data folder. The first one runs the server. The others join it, and one of them takes
// over when it ends.
class ServerHost final : public Component
{
public:
    std::optional<DevServer::Server> server; // empty while another game runs it
    Ports ports;

    void Created() override
    {
        ReadPorts(); // reuses the last ones, so that the player's last channel exists again
        try
        {
            if (TryStart()) return;
        }
        catch (const std::exception& e) // otherwise the game would start without its server
        {
            return Application::Fail(fmt::format("{}: {}", WorldFile, e.what()));
        }
        // Another game runs the server, but may not have written its ports yet.
        constexpr int MaxTries = 100;
        for (int tries = 0; !ReadPorts() && tries < MaxTries; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }

    void Update(float) override
    {
        constexpr double SecondsBetweenTries = 0.5;
        if (server || Clock::RealTime() < _nextTry) return;
        _nextTry = Clock::RealTime() + SecondsBetweenTries;
        TryStart();
    }

    void Destroyed() override
    {
        if (!server || server->Save()) return;
        const std::string message = GameMain::TR::LocalizeQuest("SAY_NOT_KEPT_AT_END");
        Log::Write(LogLevel::Error, message);
        if (!Options::Given.offscreen) Surface::ShowMessage(message); // afterwards the server tries once more
    }

private:
    static std::string CharactersFile() { return Folders::Data() + "/characters"; }
    static std::string PortsFile() { return CharactersFile() + ".ports"; }

    // Returns false if another game runs the server.
    bool TryStart()
    {
        if (!Files::Claim(CharactersFile())) return false;
        Files::Write(PortsFile(), ""); // makes other games wait until the ports are there
        server.emplace(DevServer::World::Load(WorldFile), ports.account, ports.game, ports.web);
        const bool hasAllPorts = server->AccountPort() && server->GamePort() && server->Web->Port();
        if (!hasAllPorts) server.emplace(DevServer::World::Load(WorldFile)); // takes free ones
        const bool isScripted = !Options::Given.script.empty();              // scripts always play in the same world
        if (!isScripted) server->GameWorld.random.Seed(uint32_t(Random::Int(0, std::numeric_limits<int32_t>::max())));
        ports = {server->AccountPort(), server->GamePort(), server->Web->Port()};
        Files::Write(PortsFile(), fmt::format("{} {} {}", ports.account, ports.game, ports.web));
        server->LoadAndAutosave(CharactersFile());
        return true;
    }

    // Returns false, and leaves the ports as they are, while the file isn't complete.
    bool ReadPorts()
    {
        std::istringstream text(Files::Read(PortsFile()).value_or(""));
        Ports read;
        const bool isComplete = bool(text >> read.account >> read.game >> read.web);
        if (isComplete) ports = read;
        return isComplete;
    }

    double _nextTry = 0; // in Clock::RealTime()
};
Ref<ServerHost> host;
}

bool LocalServer::HasWorld() { return Files::Exists(DevServer::ProjectFile(WorldFile)); }

void LocalServer::Start()
{
    const Ref<Object> object = Object::Create("Server");
    object->SetPersistent();
    host = object->Add<ServerHost>();
    // When the display disappears, as after a logout, Xlib ends the program without destroying any object.
    std::atexit([] {
        if (!host || !host->server) return;
        host->server->Save();
        std::_Exit(1); // all other exit handlers need the display
    });
    Options::Given.server = fmt::format("127.0.0.1:{}", host->ports.web);
}

std::string LocalServer::RunCommand(const std::string& command)
{
    return host && host->server ? DevServer::RunCommand(*host->server, command) : "There is no server here";
}

std::optional<glm::vec2> LocalServer::FindPlace(const std::string& name)
{
    if (!host || !host->server) return {};
    const auto place = host->server->GameWorld.atlas.Find(name);
    return place ? std::optional(place->position) : std::nullopt;
}
