#include "LocalServer.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "machine/Options.h"
#include "runtime/Object.h"
#include "server/Console.h"
#include "server/Server.h"

using namespace Platform;

namespace
{
constexpr const char* World = "devserver/world.json";

// At the usual places, so that the player's last channel is there again; elsewhere if another game is running.
struct Host final : Component
{
    Host()
    {
        server.emplace(DevServer::World::Load(World), 11000, 13000, 12000);
        if (!server->AccountPort() || !server->GamePort() || !server->Web->Port()) server.emplace(DevServer::World::Load(World));
        if (const std::string characters = Folders::Data() + "/characters"; Files::Claim(characters)) server->KeepIn(characters); // or both would write
    }
    std::optional<DevServer::Server> server;
};
Ref<Host> host;
}

bool LocalServer::IsHere() { return Files::Exists(DevServer::ProjectFile(World)); }

void LocalServer::Start()
{
    const Ref<Object> object = Object::Create("Server");
    object->SetPersistent();
    host = object->Add<Host>();
    Options::Given.server = fmt::format("127.0.0.1:{}", host->server->Web->Port());
}

std::string LocalServer::Tell(const std::string& command) { return host ? DevServer::RunCommand(*host->server, command) : "There is no server here"; }

std::optional<glm::vec2> LocalServer::FindPlace(const std::string& name)
{
    const auto place = host ? host->server->Data.atlas.Find(name) : std::nullopt;
    return place ? std::optional(place->at) : std::nullopt;
}
