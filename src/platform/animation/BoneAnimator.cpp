#include "animation/BoneAnimator.h"

namespace Platform
{
void BoneAnimator::SetSkeleton(std::shared_ptr<const Skeleton> bones)
{
    _bones = std::move(bones);
    _turns.clear();
    for (const Skeleton::Bone& bone : _bones->bones)
        _turns.push_back(bone.rotation);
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

std::shared_ptr<const SkinPose> BoneAnimator::Hang(const std::shared_ptr<const MeshSkin>& skin)
{
    std::erase_if(_skins, [](const Hung& one) { return one.pose.expired(); });
    for (const Hung& one : _skins)
        if (const auto known = one.pose.lock(); known && known->skin == skin) return known;
    auto pose = std::make_shared<SkinPose>();
    pose->skin = skin;
    Hung& hung = _skins.emplace_back(Hung{pose});
    for (const MeshSkin::Joint& joint : skin->joints)
        hung.bones.push_back(uint8_t(std::max(0, _bones->Find(joint.bone))));
    pose->joints.resize(skin->joints.size());
    Settle(hung, *pose);
    return pose;
}

void BoneAnimator::Settle(const Hung& hung, SkinPose& pose) const
{
    glm::vec3 low(0), high(0);
    for (size_t i = 0; i < pose.joints.size(); ++i)
    {
        const BonePlace place = _places.empty() ? BonePlace() : _places[hung.bones[i]];
        const glm::mat4& toBone = pose.skin->joints[i].toBone;
        const glm::mat3 turn(place.rotation), turned = turn * glm::mat3(toBone);
        const glm::vec3 moved = turn * glm::vec3(toBone[3]) + place.position;
        for (int row = 0; row < 3; ++row)
            pose.joints[i].rows[row] = {turned[0][row], turned[1][row], turned[2][row], moved[row]};
        low = i ? glm::min(low, place.position) : place.position;
        high = i ? glm::max(high, place.position) : place.position;
    }
    pose.centre = (low + high) * 0.5f;
    pose.radius = glm::length(high - low) * 0.5f + pose.skin->reach;
}

void BoneAnimator::Settle()
{
    for (size_t i = 0; i < _places.size(); ++i)
    {
        const Skeleton::Bone& bone = _bones->bones[i];
        const glm::vec3 at = bone.position + _moves[i];
        if (bone.above < 0)
            _places[i] = {at, _turns[i]};
        else
        {
            const BonePlace& above = _places[size_t(bone.above)];
            _places[i] = {above.ToObject(at), above.rotation * _turns[i]};
        }
    }
    for (const Hung& hung : _skins)
        if (const auto pose = hung.pose.lock()) Settle(hung, *pose);
}

void BoneAnimator::MoveObject(Object& object, size_t bone) const
{
    object.SetLocalPosition(_places[bone].position);
    object.SetLocalRotation(_places[bone].rotation);
}

void BoneAnimator::MoveObjects()
{
    std::erase_if(_objects, [](const auto& one) { return !one.second; });
    for (const auto& [bone, object] : _objects)
        MoveObject(*object, bone);
}
}
