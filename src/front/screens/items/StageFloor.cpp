#include "screens/items/StageFloor.h"
#include "assets/Assets.h"
#include "core/LayerExtensions.h"
#include "drawing/Model.h"
#include "runtime/Layers.h"

namespace GameMain
{
void StageFloor::Activated()
{
    _floor = Object::Create("Floor of " + Host()->Name);
    _floor->SetPersistent(); // like the image's camera
    _floor->SetLocalPosition(_image->Stage);
    _floor->Add<ModelView>()->Show(Assets::LoadNow<Model>("models/stage.glb"));
    if (const auto layer = Layers::Find(_image->Layer)) SetLayer(*_floor, int(*layer), true);
}

void StageFloor::Deactivated()
{
    if (_floor) Destroy(_floor);
}
}
