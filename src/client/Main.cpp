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

void EndAsDamaged(const std::string& file)
{
    Application::Fail(fmt::format("A part of the game is damaged. Please install it again.\n({})", file));
}

void Start()
{
    if (!Assets::Init() || !Assets::Exists(FirstScene)) return EndAsDamaged("file manifest.txt");
    if (const std::string damaged = Assets::FindDamaged(); !damaged.empty()) return EndAsDamaged(damaged);
    if (Options::Given.server == "local") LocalServer::Start();
    GameMain::RegisterGameComponents();
    AssetUpdates::Server = GameMain::API::WebSettings::Current().AssetServer;
    AssetUpdates::FirstScene = FirstScene;
    static const Lifetime Life;
    Scenes::Load(FirstScene, SceneMode::Single).OnEnd(Life, [](const auto& loading) {
        const bool hasNoScene = loading.Status() == TaskStatus::Done && !loading.Result();
        if (loading.Status() == TaskStatus::Faulted || hasNoScene) EndAsDamaged(FirstScene);
    });
}
}

int main(int argumentCount, char** arguments)
{
    constexpr int WrongArguments = 2; // exit code
    std::string error;
    const auto options = Options::Parse({arguments + 1, size_t(argumentCount - 1)}, error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n", error.c_str());
        return WrongArguments;
    }
    if (options->help)
    {
        std::fputs(Options::Help.data(), stdout);
        return 0;
    }
    if (options->server == "local" && !LocalServer::HasWorld())
    {
        std::fputs("--server local: there is no devserver/world.json here\n", stderr);
        return WrongArguments;
    }
    PlayCommands::Add();
    return Application::Main(*options, &Start);
}
