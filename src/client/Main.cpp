#include "LocalServer.h"
#include "PlayCommands.h"
#include "assets/AssetUpdates.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "machine/Application.h"
#include "machine/Options.h"
#include "scenes/Components.h"
#include "webapi/WebSettings.h"
#include <cstdio>
#include <fmt/format.h>

using namespace Platform;

namespace
{
constexpr const char* FirstScene = "GamePlay/Scenes/PreIntro.scene";

void EndDamaged(const std::string& what)
{
    Application::Fail(fmt::format("A part of the game is damaged. Please install it again.\n({})", what));
}

void Start()
{
    if (!Assets::Init() || !Assets::Exists(FirstScene)) return EndDamaged("file manifest.txt");
    if (const std::string damaged = Assets::FindDamaged(); !damaged.empty()) return EndDamaged(damaged);
    if (Options::Given.server == "local") LocalServer::Start();
    GameMain::RegisterGameComponents();
    AssetUpdates::Server = GameMain::API::WebSettings::Current().AssetServer;
    AssetUpdates::FirstScene = FirstScene;
    static const Lifetime Life;
    Scenes::Load(FirstScene, SceneMode::Single).OnEnd(Life, [](const auto& loading) {
        if (loading.Status() == TaskStatus::Faulted || (loading.Status() == TaskStatus::Done && !loading.Result()))
            EndDamaged(FirstScene);
    });
}
}

int main(int count, char** words)
{
    std::string error;
    const auto options = Options::Parse({words + 1, size_t(count - 1)}, error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 2;
    }
    if (options->help)
    {
        std::fputs(Options::Help.data(), stdout);
        return 0;
    }
    if (options->server == "local" && !LocalServer::IsHere())
    {
        std::fputs("--server local: there is no devserver/world.json here\n", stderr);
        return 2;
    }
    PlayCommands::Add();
    return Application::Main(*options, &Start);
}
