#include "LocalServer.h"
#include "assets/AssetUpdates.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "machine/Application.h"
#include "machine/Options.h"
#include "scenes/Components.h"
#include "webapi/WebSettings.h"
#include <cstdio>

using namespace Platform;

namespace
{
void Start()
{
    if (Options::Given.server == "local") LocalServer::Start();
    GameMain::RegisterGameComponents();
    AssetUpdates::Server = GameMain::API::WebSettings::Current().AssetServer;
    if (Assets::Init()) (void)Scenes::Load("GamePlay/Scenes/PreIntro.scene", SceneMode::Single);
}
}

int main(int count, char** words)
{
    std::string error;
    const auto options = Options::Parse({words + 1, size_t(count - 1)}, error);
    if (!options) return std::fprintf(stderr, "%s\n", error.c_str()), 2;
    if (options->help) return std::fputs(Options::Help.data(), stdout), 0;
    if (options->server == "local" && !LocalServer::IsHere()) return std::fputs("--server local: there is no devserver/world.json here\n", stderr), 2;
    return Application::Main(*options, &Start);
}
