#include "effects/FlyTarget.h"
#include <utility>

namespace GameMain
{
void IFlyTargetableObject::ClearFlyTargeter()
{
    for (FlyTarget* fly : std::exchange(_targeters, {}))
        fly->NotifyTargetClear();
}

void IFlyTargetableObject::AddFlyTargeter(FlyTarget& fly) { _targeters.push_back(&fly); }
void IFlyTargetableObject::RemoveFlyTargeter(FlyTarget& fly) { std::erase(_targeters, &fly); }

FlyTarget::FlyTarget(IFlyTargetableObject& object) : _object(&object), _type(EnumFlyTargetType::TYPE_OBJECT)
{
    object.AddFlyTargeter(*this);
    TargetPosition(); // stores the position, in case the object leaves
}

FlyTarget& FlyTarget::operator=(const FlyTarget& other)
{
    if (this == &other) return *this;
    Clear();
    _position = other._position;
    _object = other._object;
    _type = other._type;
    if (_object) _object->AddFlyTargeter(*this);
    return *this;
}

glm::vec3 FlyTarget::TargetPosition()
{
    if (_object) _position = _object->OnGetFlyTargetPosition();
    return _position;
}

void FlyTarget::Clear()
{
    if (_object) _object->RemoveFlyTargeter(*this);
    _object = nullptr;
    _type = EnumFlyTargetType::TYPE_NONE;
}

void FlyTarget::NotifyTargetClear()
{
    _object = nullptr;
    _type = EnumFlyTargetType::TYPE_POSITION;
}
}
