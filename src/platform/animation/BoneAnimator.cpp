#include "animation/BoneAnimator.h"

namespace Platform
{
void BoneAnimator::SetSkeleton(std::shared_ptr<const Skeleton> skeleton)
{
    _skeleton = std::move(skeleton);
    _rotations.clear();
    for (const Skeleton::Bone& bone : _skeleton->bones)
        _rotations.push_back(bone.rotation);
    _offsets.assign(_rotations.size(), glm::vec3(0));
    _poses.resize(_rotations.size());
    UpdatePoses();
}

Ref<Object> BoneAnimator::Bone(int index)
{
    if (index < 0 || size_t(index) >= _poses.size()) return {};
    for (const auto& [bone, object] : _objects)
        if (bone == size_t(index) && object) return object;
    const Ref<Object> created = Object::Create(_skeleton->bones[size_t(index)].name, Host());
    if (!created) return {}; // the host is dying
    created->Layer = Host()->Layer;
    MoveObject(*created, size_t(index));
    _objects.emplace_back(size_t(index), created);
    return created;
}

std::shared_ptr<const SkinPose> BoneAnimator::AttachSkin(const std::shared_ptr<const MeshSkin>& skin)
{
    std::erase_if(_skins, [](const AttachedSkin& attached) { return attached.pose.expired(); });
    for (const AttachedSkin& attached : _skins)
        if (const auto known = attached.pose.lock(); known && known->skin == skin) return known;
    auto pose = std::make_shared<SkinPose>();
    pose->skin = skin;
    AttachedSkin& attached = _skins.emplace_back(AttachedSkin{pose});
    for (const MeshSkin::Joint& joint : skin->joints)
        attached.bones.push_back(uint8_t(std::max(0, _skeleton->Find(joint.bone))));
    pose->joints.resize(skin->joints.size());
    UpdateSkin(attached, *pose);
    return pose;
}

void BoneAnimator::UpdateSkin(const AttachedSkin& attached, SkinPose& pose) const
{
    glm::vec3 min(0), max(0); // box around the bones
    for (size_t i = 0; i < pose.joints.size(); ++i)
    {
        const BonePose bone = _poses.empty() ? BonePose() : _poses[attached.bones[i]];
        const glm::mat4& toBone = pose.skin->joints[i].toBone;
        const glm::mat3 boneRotation(bone.rotation);
        const glm::mat3 rotation = boneRotation * glm::mat3(toBone);
        const glm::vec3 translation = boneRotation * glm::vec3(toBone[3]) + bone.position;
        for (int row = 0; row < 3; ++row)
            pose.joints[i].rows[row] = {rotation[0][row], rotation[1][row], rotation[2][row], translation[row]};
        min = i ? glm::min(min, bone.position) : bone.position;
        max = i ? glm::max(max, bone.position) : bone.position;
    }
    pose.centre = (min + max) * 0.5f;
    pose.radius = glm::length(max - min) * 0.5f + pose.skin->reach;
}

void BoneAnimator::UpdatePoses()
{
    for (size_t i = 0; i < _poses.size(); ++i)
    {
        const Skeleton::Bone& bone = _skeleton->bones[i];
        const glm::vec3 position = bone.position + _offsets[i];
        if (bone.parent < 0)
            _poses[i] = {position, _rotations[i]};
        else
        {
            const BonePose& parent = _poses[size_t(bone.parent)];
            _poses[i] = {parent.ToObject(position), parent.rotation * _rotations[i]};
        }
    }
    for (const AttachedSkin& attached : _skins)
        if (const auto pose = attached.pose.lock()) UpdateSkin(attached, *pose);
}

void BoneAnimator::MoveObject(Object& object, size_t bone) const
{
    object.SetLocalPosition(_poses[bone].position);
    object.SetLocalRotation(_poses[bone].rotation);
}

void BoneAnimator::MoveObjects()
{
    std::erase_if(_objects, [](const auto& entry) { return !entry.second; });
    for (const auto& [bone, object] : _objects)
        MoveObject(*object, bone);
}
}
