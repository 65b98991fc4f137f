#include "actors/ActorView.h"
#include "model/GameData.h"

namespace GameMain
{
void ActorView::Created()
{
    if (!GameData::Instantiated()) return; // races need the game's tables
    _actor = CreateDisplayActor("Figure", Host(), _outfit);
    _actor->SetMotionMode(_mode);
    Update(0);
    _actor->InterceptLoopMotion(_motion, 0);
}

void ActorView::SetOutfit(const Outfit& outfit)
{
    _outfit = outfit;
    if (_actor) Destroy(_actor->Host());
    Created();
}

void ActorView::Update(float)
{
    if (_actor) _actor->SetPixelPosition(Host()->Position());
}

void ActorView::LateUpdate(float)
{
    if (_actor) _actor->Host()->SetPosition(Host()->Position()); // its ActorStepper has put it on the ground of the map
}
}
