#pragma once
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "core/Singleton.h"

namespace GameMain
{
// The scenes of maps, beside those of the screens. The next one comes when those that leave have gone.
class GameSceneManager : public Singleton<GameSceneManager>
{
public:
    static std::string GetAssetPath(std::string_view mapName); // the address of its scene

    // None and one log line when it fails. Unload a map before it is loaded again.
    Task<Ref<Scene>> LoadSceneAsync(std::string mapName);
    Task<> UnLoadSceneAsync(std::string mapName); // nothing happens when there is no such map
    Task<> UnLoadSceneAsync(Ref<Scene> scene);
    Task<> UnLoadAllScenesAsync(); // one after the other, then what their characters needed

private:
    Task<> UnLoadAll(std::optional<Task<>> before);
    std::optional<Task<>> _leaving;
    std::vector<std::pair<std::string, Ref<Scene>>> _scenes;

public:
    Lifetime Life;
};
}
