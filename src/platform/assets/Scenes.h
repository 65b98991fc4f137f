#pragma once
#include "runtime/Scene.h"
#include "runtime/Task.h"

namespace Platform
{
enum class SceneMode : uint8_t { Single, Additive };

// Scenes by address: a file with a <scene>, or a function of the game that creates the objects. Name is the address
// without folder and extension.
class Scenes
{
public:
    static void Add(std::string address, void (*build)()); // for start-up

    // Ends beside the main queue of the next frame at the earliest; none when it fails, and then nothing has changed.
    // Single: all objects but the persistent ones go together, then the new ones come. The new ones wake as one subtree,
    // without `activate` not before Scene::Wake.
    static Task<Ref<Scene>> Load(std::string address, SceneMode mode, bool activate = true);
    static Task<> Unload(Ref<Scene> scene);
    static Task<Ref<Scene>> Reload() { return Load(Scene::Active().Address(), SceneMode::Single); } // the active one, afresh
    static void SetActive(Ref<Scene> scene);
    static bool IsLoaded(std::string_view name);
};
}
