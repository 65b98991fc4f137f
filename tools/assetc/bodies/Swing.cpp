#include "Swing.h"
#include "Rotations.h"
#include <algorithm>
#include <cmath>

namespace
{
constexpr int StepsPerSample = 6;

// Simulates one loose bone: a spring pulls its tip to where the bone would be if it were stiff.
class SwingingBone
{
public:
    SwingingBone(const Rig& rig, const Motion& motion, std::vector<RigPose>& poses, size_t index)
        : _rig(rig), _motion(motion), _poses(poses), _index(index), _bone(rig.bones[index])
    {
        for (const Rig::Bone& other : rig.bones)
            if (other.parent == int(index)) _rest = NormalizeOr(other.position - _bone.position, _rest);
        for (const RigPose& pose : poses)
            _transforms.push_back(BoneTransforms(rig, pose));
        _tip = glm::vec3(_transforms[0][index] * glm::vec4(_rest * _bone.length, 1));
    }

    void Run()
    {
        Settle();
        WriteRotation(0);
        for (size_t sample = 0; sample + 1 < _poses.size(); ++sample)
        {
            Move(sample, sample + 1);
            WriteRotation(sample + 1);
        }
        if (_motion.loops) _poses[0].rotations[_index] = _poses.back().rotations[_index];
    }

private:
    // Runs until the bone is where it has to be at the start of the motion.
    void Settle()
    {
        if (_motion.loops)
            for (int round = 0; round < 2; ++round) // then the end of the loop fits its beginning
                for (size_t sample = 0; sample + 1 < _poses.size(); ++sample)
                    Move(sample, sample + 1);
        else
            for (int i = 0; i < 30; ++i)
                Move(0, 0);
    }

    void WriteRotation(size_t sample)
    {
        const std::vector<glm::mat4>& transforms = _transforms[sample];
        const glm::quat parentRotation = glm::quat_cast(glm::mat3(transforms[size_t(_bone.parent)]));
        const glm::vec3 direction = NormalizeOr(_tip - glm::vec3(transforms[_index][3]), _rest);
        _poses[sample].rotations[_index] = RotationBetween(_rest, glm::inverse(parentRotation) * direction, {1, 0, 0});
    }

    // Moves the tip from one sample to another.
    void Move(size_t from, size_t to)
    {
        const float step = _motion.length / float(_poses.size() - 1) / StepsPerSample; // seconds
        const glm::vec3 wind = -_motion.travel * _rig.size / _motion.length;
        const float windShare = _motion.loops ? 0.2f + 0.2f * _bone.looseness : 0.1f;
        const float stiffness = std::lerp(260.0f, 40.0f, _bone.looseness);
        const float damping = std::lerp(18.0f, 8.0f, _bone.looseness);
        const glm::vec3 gravity(0, -6 * _bone.looseness, 0);
        for (int i = 0; i < StepsPerSample; ++i)
        {
            const float t = float(i + 1) / StepsPerSample;
            const glm::mat4 transform = _transforms[from][_index] * (1 - t) + _transforms[to][_index] * t;
            const glm::vec3 joint = transform[3];
            const glm::vec3 stiff = glm::mat3(transform) * _rest;
            const glm::vec3 hanging = _bone.staysBehind ? glm::mix(stiff, _rest, 0.75f) : stiff; // cloth hangs down
            const glm::vec3 goal = joint + NormalizeOr(hanging, _rest) * _bone.length;
            _speed += (stiffness * (goal - _tip) + damping * (wind * windShare - _speed) + gravity) * step;
            SetTip(joint, _tip + _speed * step);
            if (_bone.staysBehind) KeepOffBody(_transforms[to], transform);
        }
    }

    // Moves the tip towards a position, at the length of the bone.
    void SetTip(glm::vec3 joint, glm::vec3 position)
    {
        _tip = joint + NormalizeOr(position - joint, _rest) * _bone.length;
    }

    void KeepOffBody(const std::vector<glm::mat4>& transforms, const glm::mat4& transform)
    {
        const glm::vec3 joint = transform[3];
        KeepBehind(transforms, joint);
        const float maxHeight = joint.y - 0.1f * _bone.length; // not over the head; near the ground it may lie flat
        if (joint.y > 0.5f && _tip.y > maxHeight)
        {
            _tip.y = maxHeight;
            SetTip(joint, _tip);
        }
        if (const float ground = GroundBelow(_tip.z); _tip.y < ground)
        {
            const glm::vec3 flat = NormalizeOr(glm::vec3(_tip.x - joint.x, 0, _tip.z - joint.z), {0, 0, -1});
            const float drop = std::clamp(joint.y - ground, 0.0f, _bone.length);
            _tip = joint + flat * std::sqrt(_bone.length * _bone.length - drop * drop) - glm::vec3(0, drop, 0);
        }
    }

    // Returns the height of the surface below cloth: the ground, or a horse's back, which slopes down behind the
    // saddle.
    float GroundBelow(float z) const
    {
        constexpr float Thickness = 0.03f, Croup = -0.45f, Slope = 0.6f;
        return _motion.IsRiding() ? Thickness + std::min(z - Croup, 0.0f) * Slope : Thickness;
    }

    // Keeps the tip behind the body and the legs.
    void KeepBehind(const std::vector<glm::mat4>& transforms, glm::vec3 joint)
    {
        const glm::mat3 parentRotation = glm::mat3(transforms[size_t(_bone.parent)]);
        glm::vec3 tip = glm::transpose(parentRotation) * (_tip - joint); // as the parent sees it; z points ahead
        float maxZ = _rest.z * _bone.length;
        if (_bone.hangsStraight)
            maxZ = std::max(maxZ,
                            NormalizeOr(glm::transpose(parentRotation) * glm::vec3(0, -1, 0), _rest).z * _bone.length);
        for (const Rig::Limb& limb : _rig.limbs)
        {
            if (limb.reference >= 0) continue; // an arm
            for (const int bone : {limb.middle, limb.end})
            {
                const glm::vec3 leg = glm::transpose(parentRotation) * (glm::vec3(transforms[size_t(bone)][3]) - joint);
                const float nearness = 1 - std::abs(leg.y - tip.y) / 0.35f;
                if (nearness > 0) maxZ = std::min(maxZ, std::lerp(maxZ, leg.z - 0.13f, std::min(1.0f, nearness * 2)));
            }
        }
        maxZ = std::max(maxZ, (_rest.z - 0.45f) * _bone.length); // legs push it back only so far
        // When riders sink forward, it falls onto the horse.
        if (_motion.IsRiding() && _rig.bones[size_t(_bone.parent)].staysBehind)
            maxZ = std::lerp(_bone.length, maxZ, std::clamp(parentRotation[1].y * 2, 0.0f, 1.0f));
        if (tip.z <= maxZ) return;
        tip.z = maxZ;
        _tip = joint + parentRotation * (NormalizeOr(tip, _rest) * _bone.length);
    }

    const Rig& _rig;
    const Motion& _motion;
    std::vector<RigPose>& _poses;
    const size_t _index;
    const Rig::Bone& _bone;
    std::vector<std::vector<glm::mat4>> _transforms; // of all bones in each pose
    glm::vec3 _rest{0, -1, 0};                       // direction of the bone at rest
    glm::vec3 _tip{0}, _speed{0};
};
}

void SwingLooseBones(const Rig& rig, const Motion& motion, std::vector<RigPose>& poses)
{
    for (size_t i = 0; i < rig.bones.size(); ++i)
        if (rig.bones[i].looseness > 0) SwingingBone(rig, motion, poses, i).Run();
}
