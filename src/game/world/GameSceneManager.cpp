#include "world/GameSceneManager.h"
#include "log/Analytics.h"
#include "model/GameData.h"
#include "runtime/Find.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

namespace GameMain
{
static std::string Without(std::string text, std::string_view part)
{
    for (size_t at; (at = text.find(part)) != std::string::npos;)
        text.erase(at, part.size());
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
    if (_leaving) co_await *_leaving;
    Assets::UnloadUnused();
    const std::string user = GameNetworkStream::Instantiated() ? GameNetworkStream::Instance().GetUsername() : "";
    Analytics::Event("level_name", {{"user", user}, {"map", mapName}});
    const Ref<Scene> scene = co_await Scenes::Load(GetAssetPath(mapName), SceneMode::Additive);
    if (scene)
        _scenes.emplace_back(mapName, scene);
    else
        Log::Error(" Failed to load map: {}", mapName);
    co_return scene;
}

Task<> GameSceneManager::UnLoadSceneAsync(std::string mapName)
{
    const auto* found = FindBy(_scenes, mapName, &std::pair<std::string, Ref<Scene>>::first);
    if (found) co_await UnLoadSceneAsync(found->second);
}

Task<> GameSceneManager::UnLoadSceneAsync(Ref<Scene> scene)
{
    std::erase_if(_scenes, [&](const auto& one) { return one.second == scene; });
    co_await Scenes::Unload(scene);
}

Task<> GameSceneManager::UnLoadAllScenesAsync()
{
    _leaving = UnLoadAll(_leaving);
    return *_leaving;
}

Task<> GameSceneManager::UnLoadAll(std::optional<Task<>> before)
{
    if (before) co_await *before;
    while (!_scenes.empty())
        co_await UnLoadSceneAsync(_scenes.front().second);
    GameData::Instance().raceManager.ReleaseAll();
    Assets::UnloadUnused();
}
}
