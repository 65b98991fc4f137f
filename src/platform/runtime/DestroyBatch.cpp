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
struct Delayed
{
    double due;
    Ref<Object> object;
    Ref<Component> component;
};
std::vector<Delayed> delayed;
std::vector<DestroyBatch> dying, ended; // waiting for their last hooks; waiting to be freed
}

void DestroyBatch::Take(Object& object)
{
    const auto walk = [&](auto& self, Object& o) -> void {
        o.Die();
        _objects.push_back(&o);
        for (auto& c : o._components)
            _components.push_back(c.get());
        for (auto& child : o._children)
            self(self, *child);
    };
    walk(walk, object);
    _roots.push_back(object.Leave());
}

void DestroyBatch::EndLife()
{
    for (Component* c : _components)
        c->Die(); // all dead before any code of theirs runs
    for (Component* c : _components)
    {
        for (StepList& list : Steps::_lists)
            list.Switch(*c, false);
        StopAll(*c);
    }
}

void DestroyBatch::RunLastHooks()
{
    for (Object* o : _objects)
        o->OpenForLastHooks();
    for (Component* c : _components)
        c->OpenForLastHooks();
    std::ranges::sort(_components, {}, &Component::_born);
    for (Component* c : _components)
        if (std::exchange(c->_active, false)) Guard(c->Type().name(), [&] { c->Deactivated(); });
    for (Component* c : _components)
        if (c->_born) Guard(c->Type().name(), [&] { c->Destroyed(); });
    for (Object* o : _objects)
        o->Die();
    for (Component* c : _components)
        c->Die();
}

void DestroyBatch::Finish(DestroyBatch batch, bool now)
{
    batch.EndLife();
    if (now) batch.RunLastHooks();
    (now ? ended : dying).push_back(std::move(batch));
}

void DestroyBatch::Run(std::vector<Object*> together, bool now)
{
    DestroyBatch batch;
    for (Object* object : together)
        if (IsAlive(object->Id())) batch.Take(*object);
    if (!batch._roots.empty()) Finish(std::move(batch), now);
}

void DestroyBatch::Run(Component& component, bool now)
{
    auto& all = component._object->_components;
    const auto at = std::ranges::find(all, &component, &std::unique_ptr<Component>::get);
    DestroyBatch batch;
    batch._components = {&component};
    batch._component = std::move(*at);
    all.erase(at);
    Finish(std::move(batch), now);
}

void DestroyBatch::EndFrame()
{
    for (size_t i = 0; i < delayed.size();) // in the order of the calls
        if (delayed[i].due > Clock::Time())
            ++i;
        else
        {
            const Delayed due = delayed[i];
            delayed.erase(delayed.begin() + ptrdiff_t(i));
            Destroy(due.object);
            Destroy(due.component);
        }
    for (size_t i = 0; i < dying.size(); ++i) // hooks may destroy more
    {
        DestroyBatch batch = std::move(dying[i]);
        batch.RunLastHooks();
        ended.push_back(std::move(batch));
    }
    dying.clear();
    for (DestroyBatch& batch : ended)
        for (Component* c : batch._components)
            for (StepList& list : Steps::_lists)
                list.Remove(*c);
    const std::vector<DestroyBatch> freed = std::exchange(ended, {});
    Steps::Pack();
}

void Destroy(Ref<Object> object, float delay)
{
    if (!IsAlive(object.Id())) return;
    if (delay > 0)
        delayed.push_back({Clock::Time() + double(delay), object, {}});
    else
        DestroyBatch::Run({&*object}, false);
}

void Destroy(Ref<Component> component, float delay)
{
    if (!IsAlive(component.Id())) return;
    if (delay > 0)
        delayed.push_back({Clock::Time() + double(delay), {}, component});
    else
        DestroyBatch::Run(*component, false);
}

void DestroyNow(Ref<Object> object)
{
    if (IsAlive(object.Id())) DestroyBatch::Run({&*object}, true);
}
void DestroyNow(Ref<Component> component)
{
    if (IsAlive(component.Id())) DestroyBatch::Run(*component, true);
}
}
