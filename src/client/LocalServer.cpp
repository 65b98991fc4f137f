#include "LocalServer.h"
#include "machine/Files.h"
#include "machine/Options.h"
#include "runtime/Object.h"
#include "server/Server.h"

using namespace Platform;

namespace
{
constexpr const char* World = "devserver/world.json";

struct Host final : Component
{
    DevServer::Server server{DevServer::World::Load(World)};
};
}

bool LocalServer::IsHere() { return Files::Exists(World); }

void LocalServer::Start()
{
    const Ref<Object> object = Object::Create("Server");
    object->SetPersistent();
    Options::Given.server = fmt::format("127.0.0.1:{}", object->Add<Host>()->server.Web->Port());
}
