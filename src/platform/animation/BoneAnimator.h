#pragma once
#include "animation/MeshSkin.h"
#include "drawing/SkinView.h"

namespace Platform
{
// Place of a bone in the object of its animator.
struct BonePlace
{
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};

    glm::vec3 ToObject(glm::vec3 point) const { return position + rotation * point; }
};

// Bones below its object, which an animation graph moves. Their pose is kept in flat arrays. A bone becomes an object
// of the scene when Bone() asks for it, and from then on follows the pose, each time before `LateUpdate` begins.
class BoneAnimator final : public Component
{
public:
    float Speed = 1;     // only stored: clips have a speed of their own
    bool IsPosed = true; // false: the bones stay where they are, while clips go on

    void SetSkeleton(std::shared_ptr<const Skeleton> bones); // at rest
    const Skeleton& Bones() const { return *_bones; }
    Ref<Object> Bone(int index);                                                 // null if there is no such bone
    Ref<Object> Bone(std::string_view name) { return Bone(_bones->Find(name)); } // ignores case

    // `index` must be valid; creates no object.
    const BonePlace& PlaceOf(int index) const { return _places.at(size_t(index)); }

    // Returns the places of a skin's joints, for drawing, and updates them from now on. A joint whose bone is missing
    // follows the root.
    std::shared_ptr<const SkinPose> Hang(const std::shared_ptr<const MeshSkin>& skin);

private:
    friend class AnimationGraph;
    struct Hung
    {
        std::weak_ptr<SkinPose> pose;
        std::vector<uint8_t> bones{}; // for each joint
    };
    void Settle(); // computes places and skins from turns and moves; any thread
    void Settle(const Hung& hung, SkinPose& pose) const;
    void MoveObject(Object& object, size_t bone) const;
    void MoveObjects();

    std::shared_ptr<const Skeleton> _bones = std::make_shared<Skeleton>();
    std::vector<glm::quat> _turns; // of each bone, relative to the one above
    std::vector<glm::vec3> _moves; // from its place at rest
    std::vector<BonePlace> _places;
    std::vector<std::pair<size_t, Ref<Object>>> _objects;
    std::vector<Hung> _skins;
};
}
