#pragma once
#include "runtime/Object.h"

namespace Platform
{
// What one destroy call took out of the scene, until its memory goes.
class Death
{
public:
    static void Of(std::vector<Object*> together, bool now); // siblings of any parents, hooks in common
    static void Of(Component& component, bool now);
    static void EndFrame(); // due delayed ones, last hooks, then memory

private:
    void Take(Object& object);
    void EndLife();
    void RunLastHooks();
    static void Finish(Death death, bool now);

    std::vector<std::unique_ptr<Object>> _roots; // or
    std::unique_ptr<Component> _component;       // alone
    std::vector<Object*> _objects;
    std::vector<Component*> _components;
};
}
