#pragma once
#include "runtime/Object.h"

namespace Platform
{
// Everything that one call of Destroy() removed from the scene, until its memory is freed.
class DestroyBatch
{
public:
    enum class LastHooks : uint8_t { AtEndOfFrame, Now }; // when Deactivated and Destroyed run; Now = inside the call

    static void Run(std::vector<Object*> together, LastHooks when); // destroys these objects like one subtree
    static void Run(Component& component, LastHooks when);
    static void EndFrame(); // destroys delayed ones that are due, runs the last hooks, then frees memory

private:
    void AddTree(Object& object); // with everything below it; removes it from its parent
    void AddSubtree(Object& object);
    void EndLife();
    void RunLastHooks();
    static void Finish(DestroyBatch batch, LastHooks when);

    std::vector<std::unique_ptr<Object>> _roots; // if objects were destroyed
    std::unique_ptr<Component> _component;       // if only a component was destroyed
    std::vector<Object*> _objects;
    std::vector<Component*> _components;
};
}
