#pragma once
#include "animation/MeshSkin.h"
#include "drawing/SkinView.h"

namespace Platform
{
// Where a bone stands in the object that it belongs to.
struct BonePlace
{
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};

    glm::vec3 ToObject(glm::vec3 point) const { return position + rotation * point; }
};

// Bones below its object, which an animation graph moves. Their pose lies in flat arrays; a bone becomes an object of the
// scene when somebody looks it up, and from then on stands where the pose puts it before `LateUpdate` begins.
class BoneAnimator final : public Component
{
public:
    float Speed = 1;     // only kept: what plays has a speed of its own
    bool IsPosed = true; // off: the bones stay where they are, while clips go on

    void SetSkeleton(std::shared_ptr<const Skeleton> bones); // at rest
    const Skeleton& Bones() const { return *_bones; }
    Ref<Object> Bone(int index);                                                 // none when there is no such bone
    Ref<Object> Bone(std::string_view name) { return Bone(_bones->Find(name)); } // in any case of letters

    const BonePlace& PlaceOf(int index) const { return _places.at(size_t(index)); } // of a bone that there is; it needs no object

    // Where the joints of a skin are from now on, for who draws it. They are found by name; one that is missing goes with the root.
    std::shared_ptr<const SkinPose> Hang(const std::shared_ptr<const MeshSkin>& skin);

private:
    friend class AnimationGraph;
    struct Hung
    {
        std::weak_ptr<SkinPose> pose;
        std::vector<uint8_t> bones{}; // for each joint
    };
    void Settle(); // places and skins, from turns and moves; any thread
    void Settle(const Hung& hung, SkinPose& pose) const;
    void MoveObject(Object& object, size_t bone) const;
    void MoveObjects();

    std::shared_ptr<const Skeleton> _bones = std::make_shared<Skeleton>();
    std::vector<glm::quat> _turns; // of each bone against the one above
    std::vector<glm::vec3> _moves; // from its place at rest
    std::vector<BonePlace> _places;
    std::vector<std::pair<size_t, Ref<Object>>> _objects;
    std::vector<Hung> _skins;
};
}
