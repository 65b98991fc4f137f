#pragma once
#include "runtime/Object.h"

namespace Platform
{
// Everything that one destroy call removed from the scene, until its memory is freed.
class DestroyBatch
{
public:
    // Destroys these objects together, like one subtree; now = last hooks run inside the call.
    static void Run(std::vector<Object*> together, bool now);
    static void Run(Component& component, bool now);
    static void EndFrame(); // destroys delayed ones that are due, runs the last hooks, then frees memory

private:
    void Take(Object& object);
    void EndLife();
    void RunLastHooks();
    static void Finish(DestroyBatch batch, bool now);

    std::vector<std::unique_ptr<Object>> _roots; // if objects were destroyed
    std::unique_ptr<Component> _component;       // if only a component was destroyed
    std::vector<Object*> _objects;
    std::vector<Component*> _components;
};
}
