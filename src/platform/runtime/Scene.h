#pragma once
#include "runtime/Object.h"
#include <array>
#include <span>

namespace Platform
{
// A loaded scene: root objects that are destroyed together. New objects go into the active scene. The persistent scene
// is never unloaded.
class Scene final : public Referable
{
public:
    explicit Scene(std::string address);
    ~Scene(); // its objects must have been destroyed

    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene& Persistent();
    static std::span<Scene* const> All(); // in the order of loading

    static Ref<Object> Find(std::string_view name); // over all scenes, depth first
    template<class T> static std::vector<Ref<T>> FindAll(bool withInactive = false)
    {
        std::vector<Ref<T>> all;
        for (const Scene* scene : All())
            for (const auto& root : scene->_root._children)
                for (auto& found : root->AllInChildren<T>(withInactive))
                    all.push_back(found);
        return all;
    }

    const std::string& Address() const { return _address; }
    const std::string& Name() const { return _name; } // the address without folder and extension
    size_t RootCount() const { return _root.ChildCount(); }
    Ref<Object> Root(size_t i) const { return _root.Child(i); } // null if there is no such root
    void DestroyRoots() { DestroyRoots(std::array{this}); }     // all with one DestroyNow
    static void DestroyRoots(std::span<Scene* const> scenes);   // the same for several scenes together

    // For loading: between these two calls, new objects stay inactive. Then all are activated together, as one subtree.
    void Suspend() { _root._activeInTree = false; }
    void Activate() { _root.Refresh(); }
    void Unregister(); // marks it dead and removes it from All(); the scene may be deleted a frame later

private:
    friend class Object;
    std::string _address, _name;
    Object _root; // invisible: it isn't in Parent() or Find()
};
}
