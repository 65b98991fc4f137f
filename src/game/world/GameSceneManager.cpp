#include "world/GameSceneManager.h"
#include "log/Analytics.h"
#include "model/GameData.h"
#include "runtime/Find.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

namespace GameMain
{
static std::string RemoveAll(std::string text, std::string_view part)
{
    for (size_t position = text.find(part); position != std::string::npos; position = text.find(part))
        text.erase(position, part.size());
    return text;
}

// "ruvek2_map_a1_rework" is in "map_a1/map_a1_rework.scene": a reworked map lies beside the old one.
std::string GameSceneManager::GetAssetPath(std::string_view mapName)
{
    const std::string name = RemoveAll(std::string(mapName), "ruvek2_");
    return Lower(fmt::format("{}/{}{}", RemoveAll(name, "_rework"), name, SceneExtension));
}

Task<Ref<Scene>> GameSceneManager::LoadSceneAsync(std::string mapName)
{
    if (_unloading) co_await *_unloading;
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
    std::erase_if(_scenes, [&](const auto& entry) { return entry.second == scene; });
    co_await Scenes::Unload(scene);
}

Task<> GameSceneManager::UnLoadAllScenesAsync()
{
    _unloading = UnLoadAll(_unloading);
    return *_unloading;
}

Task<> GameSceneManager::UnLoadAll(std::optional<Task<>> previous)
{
    if (previous) co_await *previous;
    while (!_scenes.empty())
        co_await UnLoadSceneAsync(_scenes.front().second);
    GameData::Instance().raceManager.ReleaseAll();
    Assets::UnloadUnused();
}
}
