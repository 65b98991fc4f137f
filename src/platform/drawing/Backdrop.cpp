#include "drawing/Backdrop.h"

namespace Platform
{
void Backdrop::Show(const Asset<Template>& world)
{
    if (_object) Destroy(_object);
    _world = world;
    _object = Instantiate(world);
    SetWorldActive(IsActive());
}

void Backdrop::Created()
{
    if (!_object) Show(_world);
}

void Backdrop::SetWorldActive(bool isActive)
{
    if (_object) _object->SetActive(isActive);
}

void Backdrop::Destroyed()
{
    if (_object) Destroy(_object);
}
}
