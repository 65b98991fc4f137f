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
std::map<std::string, void (*)(), std::less<>> factories;
std::vector<std::unique_ptr<Scene>> ended; // freed when the frame ends: last hooks may still look at them

// Ends scenes. They leave first, so that objects created by last hooks go into the scene that is active then.
void End(const std::vector<Scene*>& scenes)
{
    for (Scene* scene : scenes)
        scene->Unregister();
    Scene::DestroyRoots(scenes);
    for (Scene* scene : scenes)
        ended.emplace_back(scene);
    Frame::AddToStep(FrameStep::Saving, [] { ended.clear(); });
}

std::vector<Scene*> Loaded()
{
    std::vector<Scene*> all(Scene::All().begin(), Scene::All().end());
    std::erase(all, &Scene::Persistent());
    return all;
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
    const std::vector<Scene*> old = mode == SceneMode::Single ? Loaded() : std::vector<Scene*>();
    Scene& before = Scene::Active();
    Scene& made = *new Scene(address);
    made.Sleep();
    Scene::SetActive(made); // new objects go there
    End(old);
    if (file)
        Instantiate(file->Roots());
    else
        Guard("Scenes", factory->second);
    if (mode == SceneMode::Additive && &before != &Scene::Persistent()) Scene::SetActive(before);
    const Ref<Scene> loaded = made;
    if (activate) made.Wake();
    co_return loaded;
}

Task<> Scenes::Unload(Ref<Scene> scene)
{
    co_await Yield{};
    if (!scene || &*scene == &Scene::Persistent()) co_return;
    End({&*scene});
}

void Scenes::SetActive(Ref<Scene> scene)
{
    if (scene) Scene::SetActive(*scene);
}

bool Scenes::IsLoaded(std::string_view name)
{
    return std::ranges::any_of(Loaded(), [&](const Scene* scene) { return scene->Name() == name; });
}
}
