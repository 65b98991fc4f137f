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
    static void Add(std::string address, void (*build)()); // call it at start-up

    // Ends in the main queue of the next frame at the earliest. Gives null on failure, and then nothing has changed.
    // Single: all objects but the persistent ones are destroyed together, then the new ones are created. These are
    // activated as one subtree; without `activate` only Scene::Wake does so.
    static Task<Ref<Scene>> Load(std::string address, SceneMode mode, bool activate = true);
    static Task<> Unload(Ref<Scene> scene);
    // The active one, afresh.
    static Task<Ref<Scene>> Reload() { return Load(Scene::Active().Address(), SceneMode::Single); }
    static void SetActive(Ref<Scene> scene);
    static bool IsLoaded(std::string_view name);
};
}
