#include "runtime/DestroyBatch.h"
#include "runtime/Clock.h"
#include "runtime/Guard.h"
#include "runtime/Routine.h"
#include "runtime/Steps.h"
#include <algorithm>

namespace Platform
{
namespace
{
struct DelayedDestroy
{
    double due;               // game time, seconds
    Ref<Object> object;       // either this
    Ref<Component> component; // or this
};
std::vector<DelayedDestroy> delayed;
std::vector<DestroyBatch> waitingForHooks, waitingForRelease; // both emptied by EndFrame()
}

void DestroyBatch::AddTree(Object& object)
{
    AddSubtree(object);
    _roots.push_back(object.LeaveParent());
}

void DestroyBatch::AddSubtree(Object& object)
{
    object.Die();
    _objects.push_back(&object);
    for (auto& component : object._components)
        _components.push_back(component.get());
    for (auto& child : object._children)
        AddSubtree(*child);
}

void DestroyBatch::EndLife()
{
    for (Component* c : _components)
        c->Die(); // all are dead before any code of theirs runs, such as destructors in StopAll
    for (Component* c : _components)
    {
        for (StepList& list : Steps::_lists)
            list.SetRunning(*c, false);
        StopAll(*c);
    }
}

void DestroyBatch::RunLastHooks()
{
    for (Object* o : _objects)
        o->OpenForLastHooks();
    for (Component* c : _components)
        c->OpenForLastHooks();
    // In the order of their Created() calls. Components without such a call have the number 0.
    std::ranges::sort(_components, {}, &Component::_createdNumber);
    for (Component* c : _components)
        if (std::exchange(c->_active, false)) Guard(c->Type().name(), [&] { c->Deactivated(); });
    for (Component* c : _components)
        if (c->_createdNumber) Guard(c->Type().name(), [&] { c->Destroyed(); });
    for (Object* o : _objects)
        o->Die();
    for (Component* c : _components)
        c->Die();
}

void DestroyBatch::Finish(DestroyBatch batch, LastHooks when)
{
    batch.EndLife();
    if (when == LastHooks::Now)
    {
        batch.RunLastHooks();
        waitingForRelease.push_back(std::move(batch));
    }
    else
        waitingForHooks.push_back(std::move(batch));
}

void DestroyBatch::Run(std::vector<Object*> together, LastHooks when)
{
    DestroyBatch batch;
    for (Object* object : together)
        if (IsAlive(object->Id())) batch.AddTree(*object);
    if (!batch._roots.empty()) Finish(std::move(batch), when);
}

void DestroyBatch::Run(Component& component, LastHooks when)
{
    auto& all = component._object->_components;
    const auto entry = std::ranges::find(all, &component, &std::unique_ptr<Component>::get);
    DestroyBatch batch;
    batch._components = {&component};
    batch._component = std::move(*entry);
    all.erase(entry);
    Finish(std::move(batch), when);
}

void DestroyBatch::EndFrame()
{
    for (size_t i = 0; i < delayed.size();) // in the order of the calls
        if (delayed[i].due > Clock::Time())
            ++i;
        else
        {
            const DelayedDestroy due = delayed[i];
            delayed.erase(delayed.begin() + ptrdiff_t(i));
            Destroy(due.object);
            Destroy(due.component);
        }
    for (size_t i = 0; i < waitingForHooks.size(); ++i) // hooks may destroy more
    {
        DestroyBatch batch = std::move(waitingForHooks[i]);
        batch.RunLastHooks();
        waitingForRelease.push_back(std::move(batch));
    }
    waitingForHooks.clear();
    for (DestroyBatch& batch : waitingForRelease)
        for (Component* c : batch._components)
            for (StepList& list : Steps::_lists)
                list.Remove(*c);
    // Freed when this function returns. Taken out of the list first, because destructors may add others to it.
    const std::vector<DestroyBatch> freed = std::exchange(waitingForRelease, {});
    Steps::RemoveFreed();
}

void Destroy(Ref<Object> object, float delay)
{
    if (!IsAlive(object.Id())) return;
    if (delay > 0)
        delayed.push_back({Clock::Time() + double(delay), object, {}});
    else
        DestroyBatch::Run({&*object}, DestroyBatch::LastHooks::AtEndOfFrame);
}

void Destroy(Ref<Component> component, float delay)
{
    if (!IsAlive(component.Id())) return;
    if (delay > 0)
        delayed.push_back({Clock::Time() + double(delay), {}, component});
    else
        DestroyBatch::Run(*component, DestroyBatch::LastHooks::AtEndOfFrame);
}

void DestroyNow(Ref<Object> object)
{
    if (IsAlive(object.Id())) DestroyBatch::Run({&*object}, DestroyBatch::LastHooks::Now);
}
void DestroyNow(Ref<Component> component)
{
    if (IsAlive(component.Id())) DestroyBatch::Run(*component, DestroyBatch::LastHooks::Now);
}
}
