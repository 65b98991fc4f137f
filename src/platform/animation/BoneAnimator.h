#pragma once
#include "animation/MeshSkin.h"
#include "drawing/SkinView.h"

namespace Platform
{
// Position and rotation of a bone, relative to the animator's object.
struct BonePose
{
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};

    glm::vec3 ToObject(glm::vec3 point) const { return position + rotation * point; } // from the bone's space
};

// Bones below its object, which an animation graph moves. Their pose is kept in flat arrays. A bone becomes an object
// of the scene when Bone() asks for it, and from then on follows the pose, each time before `LateUpdate` begins.
class BoneAnimator final : public Component
{
public:
    float Speed = 1;     // only stored: clips have a speed of their own
    bool IsPosed = true; // false: the bones stay where they are, while clips go on

    void SetSkeleton(std::shared_ptr<const Skeleton> skeleton); // at rest
    const Skeleton& Bones() const { return *_skeleton; }
    Ref<Object> Bone(int index);                                                    // null if there is no such bone
    Ref<Object> Bone(std::string_view name) { return Bone(_skeleton->Find(name)); } // ignores case

    // `index` must be valid; creates no object.
    const BonePose& PoseOf(int index) const { return _poses.at(size_t(index)); }

    // Returns the pose of a skin's joints, for drawing, and updates it as long as the caller keeps it. A joint whose
    // bone is missing follows the root.
    std::shared_ptr<const SkinPose> AttachSkin(const std::shared_ptr<const MeshSkin>& skin);

private:
    friend class AnimationGraph;
    struct AttachedSkin
    {
        std::weak_ptr<SkinPose> pose;
        std::vector<uint8_t> bones{}; // for each joint the index of its bone
    };
    void UpdatePoses(); // computes _poses and the skins from _rotations and _offsets; any thread
    void UpdateSkin(const AttachedSkin& attached, SkinPose& pose) const;
    void MoveObject(Object& object, size_t bone) const;
    void MoveObjects();

    std::shared_ptr<const Skeleton> _skeleton = std::make_shared<Skeleton>();
    // Each of these three lists has one entry per bone.
    std::vector<glm::quat> _rotations; // relative to the parent bone
    std::vector<glm::vec3> _offsets;   // from the bone's position at rest
    std::vector<BonePose> _poses;
    std::vector<std::pair<size_t, Ref<Object>>> _objects; // index of the bone, its object
    std::vector<AttachedSkin> _skins;
};
}
