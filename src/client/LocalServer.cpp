#include "LocalServer.h"
#include "drawing/Surface.h"
#include "locale/TR.h"
#include "log/Log.h"
#include "machine/Application.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "machine/Options.h"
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
constexpr const char* World = "devserver/world.json";

struct Ports
{
    uint16_t account = 11000, game = 13000, web = 12000;
};

// The first game that uses this data folder has the server. Others join it, and one of them takes over when it ends.
class Host final : public Component
{
public:
    std::optional<DevServer::Server> server;
    Ports ports;

    void Created() override
    {
        ReadPorts(); // the last ones, so that the player's last channel is there again
        try
        {
            if (Open()) return;
        }
        catch (const std::exception& e) // otherwise the game would look for another server
        {
            return Application::Fail(fmt::format("{}: {}", World, e.what()));
        }
        for (int tries = 0; !ReadPorts() && tries < 100; ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }

    void Update(float) override
    {
        constexpr double Pause = 0.5;
        if (server || Clock::RealTime() < _next) return;
        _next = Clock::RealTime() + Pause;
        Open();
    }

    void Destroyed() override
    {
        if (!server || server->Save()) return;
        const std::string why = GameMain::TR::LocalizeQuest("SAY_NOT_KEPT_AT_END");
        Log::Write(LogLevel::Error, why);
        if (!Options::Given.offscreen) Surface::ShowMessage(why); // afterwards the server tries once more
    }

private:
    static std::string Characters() { return Folders::Data() + "/characters"; }
    static std::string Place() { return Characters() + ".ports"; }

    bool Open()
    {
        if (!Files::Claim(Characters())) return false;
        Files::Write(Place(), ""); // other games wait until the ports are there
        server.emplace(DevServer::World::Load(World), ports.account, ports.game, ports.web);
        if (!server->AccountPort() || !server->GamePort() || !server->Web->Port())
            server.emplace(DevServer::World::Load(World)); // another program has these ports
        ports = {server->AccountPort(), server->GamePort(), server->Web->Port()};
        Files::Write(Place(), fmt::format("{} {} {}", ports.account, ports.game, ports.web));
        server->AutosaveTo(Characters());
        return true;
    }

    bool ReadPorts()
    {
        std::istringstream text(Files::Read(Place()).value_or(""));
        Ports read;
        const bool isWhole = bool(text >> read.account >> read.game >> read.web);
        if (isWhole) ports = read;
        return isWhole;
    }

    double _next = 0;
};
Ref<Host> host;
}

bool LocalServer::IsHere() { return Files::Exists(DevServer::ProjectFile(World)); }

void LocalServer::Start()
{
    const Ref<Object> object = Object::Create("Server");
    object->SetPersistent();
    host = object->Add<Host>();
    std::atexit([] { // Xlib ends the program when the display goes, as after a logout
        if (!host || !host->server) return;
        host->server->Save();
        std::_Exit(1); // what is left needs the display
    });
    Options::Given.server = fmt::format("127.0.0.1:{}", host->ports.web);
}

std::string LocalServer::Tell(const std::string& command)
{
    return host && host->server ? DevServer::RunCommand(*host->server, command) : "There is no server here";
}

std::optional<glm::vec2> LocalServer::FindPlace(const std::string& name)
{
    const auto place = host && host->server ? host->server->Data.atlas.Find(name) : std::nullopt;
    return place ? std::optional(place->at) : std::nullopt;
}
