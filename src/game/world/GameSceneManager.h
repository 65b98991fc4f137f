#pragma once
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "core/Singleton.h"

namespace GameMain
{
// Loads and unloads the scenes of maps, beside those of the screens. A load first waits for the end of
// UnLoadAllScenesAsync().
class GameSceneManager : public Singleton<GameSceneManager>
{
public:
    static std::string GetAssetPath(std::string_view mapName); // the address of the map's scene

    // Returns null and logs an error on failure. Unload a map before you load it again.
    Task<Ref<Scene>> LoadSceneAsync(std::string mapName);
    Task<> UnLoadSceneAsync(std::string mapName); // ignored if the map isn't loaded
    Task<> UnLoadSceneAsync(Ref<Scene> scene);
    Task<> UnLoadAllScenesAsync(); // one after the other, then the models of their characters

private:
    Task<> UnLoadAll(std::optional<Task<>> previous);
    std::optional<Task<>> _unloading; // the latest task that unloads all
    std::vector<std::pair<std::string, Ref<Scene>>> _scenes;

public:
    Lifetime Life;
};
}
