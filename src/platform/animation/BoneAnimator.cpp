#include "animation/BoneAnimator.h"

namespace Platform
{
void BoneAnimator::SetSkeleton(std::shared_ptr<const Skeleton> bones)
{
    _bones = std::move(bones);
    _turns.clear();
    for (const Skeleton::Bone& bone : _bones->bones) _turns.push_back(bone.rotation);
    _moves.assign(_turns.size(), glm::vec3(0));
    _places.resize(_turns.size());
    Settle();
}

Ref<Object> BoneAnimator::Bone(int index)
{
    if (index < 0 || size_t(index) >= _places.size()) return {};
    for (const auto& [bone, object] : _objects)
        if (bone == size_t(index) && object) return object;
    const Ref<Object> made = Object::Create(_bones->bones[size_t(index)].name, Host());
    if (!made) return {};
    made->Layer = Host()->Layer;
    MoveObject(*made, size_t(index));
    _objects.emplace_back(size_t(index), made);
    return made;
}

void BoneAnimator::Settle()
{
    for (size_t i = 0; i < _places.size(); ++i)
    {
        const Skeleton::Bone& bone = _bones->bones[i];
        const glm::vec3 at = bone.position + _moves[i];
        if (bone.above < 0) _places[i] = {at, _turns[i]};
        else
        {
            const Place& above = _places[size_t(bone.above)];
            _places[i] = {above.position + above.rotation * at, above.rotation * _turns[i]};
        }
    }
}

void BoneAnimator::MoveObject(Object& object, size_t bone) const
{
    object.SetLocalPosition(_places[bone].position);
    object.SetLocalRotation(_places[bone].rotation);
}

void BoneAnimator::MoveObjects()
{
    std::erase_if(_objects, [](const auto& one) { return !one.second; });
    for (const auto& [bone, object] : _objects) MoveObject(*object, bone);
}
}
