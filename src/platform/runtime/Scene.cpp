#include "runtime/Scene.h"
#include "runtime/DestroyBatch.h"
#include <algorithm>

namespace Platform
{
namespace
{
std::vector<Scene*>& Scenes()
{
    static auto& scenes = *new std::vector<Scene*>; // never freed: scenes may end after static objects
    return scenes;
}
Scene* active = nullptr; // null = the persistent one
}

Scene::Scene(std::string address) : _address(std::move(address)), _root("Scene")
{
    const size_t nameStart = _address.rfind('/') + 1; // 0 without a folder, as npos + 1 is 0
    _name = _address.substr(nameStart, _address.find('.', nameStart) - nameStart);
    _root._activeInTree = true;
    Scenes().push_back(this);
}

Scene::~Scene() { Unregister(); }

void Scene::Unregister()
{
    std::erase(Scenes(), this);
    if (active == this)
    {
        active = nullptr;
        for (Scene* other : Scenes())
            if (other != &Persistent()) active = other;
    }
    Die();
}

Scene& Scene::Persistent()
{
    static Scene& persistent = *new Scene("Persistent");
    return persistent;
}

Scene& Scene::Active() { return active ? *active : Persistent(); }
void Scene::SetActive(Scene& scene) { active = &scene; }

std::span<Scene* const> Scene::All()
{
    Persistent(); // creates it if this is the first use, so that the list is complete
    return Scenes();
}

Ref<Object> Scene::Find(std::string_view name)
{
    for (const Scene* scene : All())
        if (auto found = scene->_root.FindDeep(name)) return found;
    return {};
}

void Scene::DestroyRoots(std::span<Scene* const> scenes)
{
    std::vector<Object*> roots;
    for (const Scene* scene : scenes)
        for (auto& root : scene->_root._children)
            roots.push_back(root.get());
    DestroyBatch::Run(std::move(roots), DestroyBatch::LastHooks::Now);
}
}
