#include "assets/Scenes.h"
#include "assets/Template.h"
#include "assets/XmlFile.h"
#include "log/Log.h"
#include "machine/Application.h"
#include "runtime/Frame.h"
#include <algorithm>
#include <fmt/format.h>
#include <map>

namespace Platform
{
// A scene's file has the format of a template, but a kind of its own.
struct SceneTemplate : Template
{
    using Template::Template;
};
template<> struct AssetReader<SceneTemplate>
{
    static constexpr std::string_view Kind = "scene";
    static std::unique_ptr<XmlFile> Read(AssetFile file) { return std::make_unique<XmlFile>(std::move(file)); }
    static std::unique_ptr<SceneTemplate> Make(XmlFile& file) { return std::make_unique<SceneTemplate>(file); }
};

namespace
{
std::map<std::string, void (*)(), std::less<>> factories; // by address: functions that create a scene's objects
std::vector<std::unique_ptr<Scene>> ended; // freed at the end of the frame: Destroyed() may still use them

// Unregisters the scenes first, so that objects created in Destroyed() go into the scene that is active then.
void EndScenes(const std::vector<Scene*>& scenes)
{
    for (Scene* scene : scenes)
        scene->Unregister();
    Scene::DestroyRoots(scenes);
    for (Scene* scene : scenes)
        ended.emplace_back(scene);
    Frame::AddToStep(FrameStep::Saving, [] { ended.clear(); });
}

// Returns all scenes except that of the persistent objects.
std::vector<Scene*> LoadedScenes()
{
    std::vector<Scene*> scenes(Scene::All().begin(), Scene::All().end());
    std::erase(scenes, &Scene::Persistent());
    return scenes;
}
}

void Scenes::Add(std::string address, void (*build)()) { factories[std::move(address)] = build; }

Task<Ref<Scene>> Scenes::Load(std::string address, SceneMode mode, bool activate)
{
    const auto factory = factories.find(address);
    Asset<SceneTemplate> file;
    if (factory != factories.end())
        co_await Yield{};
    else
    {
        file = co_await Assets::Load<SceneTemplate>(address);
        if (!file)
        {
            if (!Assets::Exists(address))
                Log::Write(LogLevel::Error, fmt::format("Load - no scene \"{}\"", address), "Scenes");
            co_return nullptr;
        }
    }
    if (Application::Quitting())
        throw TaskCancelled(); // the program is ending: nobody would use the objects or destroy them
    const std::vector<Scene*> replaced = mode == SceneMode::Single ? LoadedScenes() : std::vector<Scene*>();
    Scene& previous = Scene::Active();
    Scene& scene = *new Scene(address);
    scene.Suspend();
    Scene::SetActive(scene); // new objects are created there
    EndScenes(replaced);
    if (file)
        Instantiate(file->Roots());
    else
        Guard("Scenes", factory->second);
    // The persistent scene is only active while there is no other: then the new one stays active.
    if (mode == SceneMode::Additive && &previous != &Scene::Persistent()) Scene::SetActive(previous);
    const Ref<Scene> result = scene; // before Activate(), which runs the objects' own code
    if (activate) scene.Activate();
    co_return result;
}

Task<> Scenes::Unload(Ref<Scene> scene)
{
    co_await Yield{};
    if (!scene || &*scene == &Scene::Persistent()) co_return;
    EndScenes({&*scene});
}

void Scenes::SetActive(Ref<Scene> scene)
{
    if (scene) Scene::SetActive(*scene);
}

bool Scenes::IsLoaded(std::string_view name)
{
    return std::ranges::any_of(LoadedScenes(), [&](const Scene* scene) { return scene->Name() == name; });
}
}
