#include "core/UpdateManager.h"
#include "runtime/Scene.h"

namespace GameMain
{
void UpdateManager::RegisterUpdateableObject(Ref<IUpdateable> object)
{
    if (std::ranges::find(_objects, object) == _objects.end()) _objects.push_back(object);
}

void UpdateManager::DeregisterUpdateableObject(Ref<IUpdateable> object) { std::erase(_objects, object); }

void UpdateManager::Created()
{
    if (Singleton<UpdateManager>::Instantiated()) return Destroy(Host());
    Singleton<UpdateManager>::Create(*this);
}

void UpdateManager::Update(float time)
{
    // Updates may register and deregister objects. After a deregistration, the next object may miss this frame.
    for (size_t i = 0; i < _objects.size(); ++i)
        if (IUpdateable* object = _objects[i].Get()) object->OnUpdate(time);
}

void UpdateableBehaviour::Activated()
{
    UpdateManager::Instance().RegisterUpdateableObject(Ref<IUpdateable>(this, *this));
    OnEnabled();
}

void UpdateableBehaviour::Deactivated()
{
    if (Singleton<UpdateManager>::Instantiated())
        UpdateManager::Instance().DeregisterUpdateableObject(Ref<IUpdateable>(this, *this));
    OnDisabled();
}
}
