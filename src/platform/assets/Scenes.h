#pragma once
#include "runtime/Scene.h"
#include "runtime/Task.h"

namespace Platform
{
enum class SceneMode : uint8_t { Single, Additive };

// Loads scenes by address: a file with a <scene>, or a function of the game that creates the objects. A scene's name is
// its address without folder and extension.
class Scenes
{
public:
    // Registers the function that creates the objects of a scene without a file. Call it at start-up.
    static void Add(std::string address, void (*build)());

    // Ends in the main queue of the next frame at the earliest. The result is null on failure, and then nothing has
    // changed. Single: all objects but the persistent ones are destroyed together, then the new ones are created.
    // Additive: the other scenes stay. The new objects are activated together; without `activate`, call
    // Scene::Activate() later.
    static Task<Ref<Scene>> Load(std::string address, SceneMode mode, bool activate = true);
    static Task<> Unload(Ref<Scene> scene);
    // Loads the active scene again, in its initial state.
    static Task<Ref<Scene>> Reload() { return Load(Scene::Active().Address(), SceneMode::Single); }
    static void SetActive(Ref<Scene> scene);
    static bool IsLoaded(std::string_view name);
};
}
