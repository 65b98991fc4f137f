#include "drawing/Backdrop.h"

namespace Platform
{
void Backdrop::Show(const Asset<Template>& world)
{
    Destroyed();
    _world = world;
    _shown = Instantiate(world);
    Turn(IsActive());
}

void Backdrop::Created()
{
    if (!_shown) Show(_world);
}

void Backdrop::Turn(bool on)
{
    if (_shown) _shown->SetActive(on);
}

void Backdrop::Destroyed()
{
    if (_shown) Destroy(_shown);
}
}
