#include "app/GameSceneManager.h"
#include "log/Analytics.h"
#include "model/GameData.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

namespace GameMain
{
static std::string Without(std::string text, std::string_view part)
{
    for (size_t at; (at = text.find(part)) != std::string::npos;) text.erase(at, part.size());
    return text;
}

// Maps of one region share a folder; a reworked map lies beside the old one.
std::string GameSceneManager::GetAssetPath(std::string_view mapName)
{
    const std::string name = Without(std::string(mapName), "ruvek2_");
    return Lower(fmt::format("{}/{}{}", Without(name, "_rework"), name, SceneExtension));
}

Task<Ref<Scene>> GameSceneManager::LoadSceneAsync(std::string mapName)
{
    Assets::UnloadUnused();
    const std::string user = GameNetworkStream::Instantiated() ? GameNetworkStream::Instance().GetUsername() : "";
    Analytics::Event("level_name", {{"user", user}, {"map", mapName}});
    const Ref<Scene> scene = co_await Scenes::Load(GetAssetPath(mapName), SceneMode::Additive);
    if (scene) _scenes.emplace_back(mapName, scene);
    else Log::Error(" Failed to load map: {}", mapName);
    co_return scene;
}

Task<> GameSceneManager::UnLoadSceneAsync(std::string mapName)
{
    const auto found = std::ranges::find(_scenes, mapName, &std::pair<std::string, Ref<Scene>>::first);
    if (found == _scenes.end()) co_return;
    const Ref<Scene> scene = found->second;
    _scenes.erase(found);
    co_await Scenes::Unload(scene);
}

Task<> GameSceneManager::UnLoadAllScenesAsync()
{
    const auto scenes = _scenes;
    for (const auto& [mapName, scene] : scenes) co_await UnLoadSceneAsync(mapName);
    GameData::Instance().raceManager.ReleaseAll();
}
}
