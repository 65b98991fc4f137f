#include "Clip.h"
#include "LimbBend.h"
#include "Rotations.h"
#include "Swing.h"
#include "Track.h"
#include <fmt/format.h>

namespace
{
const glm::quat NoRotation{1, 0, 0, 0};

glm::quat RotationOf(const std::vector<glm::mat4>& transforms, int bone) // -1: the ground
{
    return bone < 0 ? NoRotation : glm::quat_cast(glm::mat3(transforms[size_t(bone)]));
}
glm::vec3 PositionOf(const std::vector<glm::mat4>& transforms, int bone) { return transforms[size_t(bone)][3]; }

// Returns the values of one bone in all poses, without what never changes.
Clip::Track MakeTrack(size_t bone, const std::vector<RigPose>& poses)
{
    Clip::Track track{int(bone), {}, {}};
    bool isRotated = false, isMoved = false;
    for (const RigPose& pose : poses)
    {
        glm::quat rotation = pose.rotations[bone];
        // A quaternion and its negative are the same rotation: takes the one closer to the previous sample.
        if (!track.rotations.empty() && glm::dot(rotation, track.rotations.back()) < 0) rotation = -rotation;
        track.rotations.push_back(rotation);
        track.offsets.push_back(pose.offsets[bone]);
        isRotated |= std::abs(rotation.w) < 0.999999f;
        isMoved |= glm::dot(pose.offsets[bone], pose.offsets[bone]) > 1e-8f;
    }
    const auto isConstant = [](const auto& values) {
        return std::ranges::all_of(values, [&](const auto& v) { return glm::length(v - values[0]) < 0.0004f; });
    };
    if (!isRotated)
        track.rotations.clear();
    else if (isConstant(track.rotations))
        track.rotations.resize(1);
    if (!isMoved)
        track.offsets.clear();
    else if (isConstant(track.offsets))
        track.offsets.resize(1);
    return track;
}

// Computes the poses between the keys of a motion.
class Baker
{
public:
    Baker(const Rig& rig, const Motion& motion)
        : _rig(rig), _motion(motion), _rotations(rig.bones.size()), _offsets(rig.bones.size()), _limbs(rig.limbs.size())
    {
        CheckNames();
        for (size_t i = 0; i < rig.bones.size(); ++i)
            AddBone(i);
        for (size_t i = 0; i < rig.limbs.size(); ++i)
            AddLimb(rig.limbs[i], _limbs[i]);
    }

    Clip Bake()
    {
        Clip clip{.name = _motion.name,
                  .length = _motion.length,
                  .loops = _motion.loops,
                  .travel = _motion.travel * _rig.size,
                  .tracks = {}};
        const size_t samples = clip.SampleCount();
        std::vector<RigPose> poses;
        for (size_t i = 0; i < samples; ++i)
            poses.push_back(PoseAt(_motion.length * float(i) / float(samples - 1)));
        if (!_motion.isThroughGround && !_motion.IsRiding())
        {
            for (RigPose& pose : poses)
                RaiseAboveGround(pose);
            if (_motion.IsDeath()) CheckLies(poses.back());
        }
        SwingLooseBones(_rig, _motion, poses);
        for (size_t bone = 0; bone < _rig.bones.size(); ++bone)
            if (Clip::Track track = MakeTrack(bone, poses); !track.rotations.empty() || !track.offsets.empty())
                clip.tracks.push_back(std::move(track));
        return clip;
    }

private:
    struct LimbTracks
    {
        Track<1> isPlaced;           // 1: the end has a given position; 0: the bones are rotated one by one
        Track<3> position, rotation; // of the end; degrees
        Track<4> handRotation;       // a quaternion, relative to the bone that the hand follows
        Track<1> elbow;              // degrees that the middle joint is lifted outwards
        Track<1> grips;              // 1: holds the weapon in the other hand
        Track<1> gripOffset;         // at this distance from the other hand
    };
    struct LimbTarget // for the end of a limb
    {
        glm::vec3 position;
        glm::quat rotation;
        glm::quat bodyRotation; // at the start of the limb
    };

    // ---- checks
    void CheckNames() const
    {
        for (const Motion::Key& key : _motion.keys)
            for (const auto& [name, bone] : key.pose)
                _rig.Find(name); // throws if the rig has no such bone
    }

    // Raises a body whose knee or elbow is a little in the ground. If it is deeper, the motion has a mistake: raised so
    // far, the body would float.
    void RaiseAboveGround(RigPose& pose) const
    {
        constexpr float Tolerated = 0.03f, MaxDepth = 0.05f; // metres, for a body of size 1
        const float depth = DepthBelowGround(_rig, pose) / _rig.size;
        if (depth > MaxDepth)
            throw std::runtime_error(fmt::format("motion {}: it goes {:.2f} into the ground", _motion.name, depth));
        pose.offsets[0].y += std::max(depth - Tolerated, 0.0f) * _rig.size;
    }

    // Throws if a hand or foot of a dead body is far above the ground. They may lie on each other, and a spider's legs
    // curl up.
    void CheckLies(const RigPose& pose) const
    {
        constexpr float MaxHeight = 0.25f; // metres, for a body of size 1
        constexpr size_t SpiderLegs = 8;
        if (_rig.limbs.size() == SpiderLegs) return;
        const std::vector<glm::mat4> transforms = BoneTransforms(_rig, pose);
        for (const Rig::Limb& limb : _rig.limbs)
            if (const float height = PositionOf(transforms, limb.end).y / _rig.size; height > MaxHeight)
                throw std::runtime_error(fmt::format("motion {}: {} ends {:.2f} above the ground", _motion.name,
                                                     _rig.bones[size_t(limb.end)].name, height));
    }

    // ---- keys of the motion
    const Motion::BonePose* FindPose(const Motion::Key& key, int bone) const // null if the key doesn't name the bone
    {
        const auto found = key.pose.find(_rig.bones[size_t(bone)].name);
        return found == key.pose.end() ? nullptr : &found->second;
    }
    static bool HasPosition(const Motion::BonePose& bone)
    {
        return bone.position || bone.staysOnGround || bone.gripOffset;
    }
    bool IsLimbEnd(int bone) const
    {
        return std::ranges::any_of(_rig.limbs, [&](const Rig::Limb& limb) { return limb.end == bone; });
    }
    float LoopLength() const { return _motion.loops ? _motion.length : 0; }

    void AddBone(size_t index)
    {
        const bool isRoot = _rig.bones[index].parent < 0;
        for (const Motion::Key& key : _motion.keys)
        {
            const Motion::BonePose* bone = FindPose(key, int(index));
            if (!bone || (IsLimbEnd(int(index)) && HasPosition(*bone))) continue; // AddLimb() adds those
            if (bone->rotation) _rotations[index].Add(key.time, *bone->rotation, key.ease);
            if (bone->position)
                _offsets[index].Add(key.time, (*bone->position + (isRoot ? bone->shift : glm::vec3(0))) * _rig.size,
                                    key.ease);
        }
        _rotations[index].Finish(LoopLength());
        _offsets[index].Finish(LoopLength());
    }

    void AddLimb(const Rig::Limb& limb, LimbTracks& tracks)
    {
        float lastTime = 0;        // when the end has reached `lastPosition`
        glm::vec3 lastPosition(0); // in a loop, it may have got there before the start
        if (_motion.loops)
            for (const Motion::Key& key : _motion.keys)
                if (const Motion::BonePose* end = FindPose(key, limb.end); end && end->position)
                {
                    lastPosition = *end->position * _rig.size;
                    lastTime = key.time - _motion.length;
                }
        for (const Motion::Key& key : _motion.keys)
        {
            const Motion::BonePose* end = FindPose(key, limb.end);
            if (!end || !HasPosition(*end))
            {
                if (FindPose(key, limb.first) || FindPose(key, limb.middle))
                    tracks.isPlaced.Add(key.time, Track<1>::Value(0), key.ease);
                continue;
            }
            tracks.isPlaced.Add(key.time, Track<1>::Value(1), key.ease);
            tracks.elbow.Add(key.time, Track<1>::Value(end->elbow), key.ease);
            tracks.grips.Add(key.time, Track<1>::Value(end->gripOffset ? 1 : 0), key.ease);
            if (end->gripOffset)
            {
                tracks.gripOffset.Add(key.time, Track<1>::Value(*end->gripOffset * _rig.size), key.ease);
                continue;
            }
            const bool isFoot = limb.reference < 0;
            const glm::vec3 rotation = end->rotation.value_or(glm::vec3(0));
            const glm::vec3 position = end->position
                                           ? (*end->position + (isFoot ? end->shift : glm::vec3(0))) * _rig.size
                                           : lastPosition - GroundSpeed() * (key.time - lastTime);
            if (isFoot && !end->staysOnGround && !tracks.position.Empty())
                LiftFoot(tracks, lastTime, key.time, position, rotation);
            lastTime = key.time;
            lastPosition = position;
            tracks.position.Add(key.time, position, key.ease, end->staysOnGround);
            tracks.rotation.Add(key.time, rotation, key.ease);
            if (!isFoot) AddHandRotation(limb, tracks, key, *end, position);
        }
        Finish(tracks);
    }

    void AddHandRotation(const Rig::Limb& limb, LimbTracks& tracks, const Motion::Key& key,
                         const Motion::BonePose& hand, glm::vec3 position) const
    {
        const glm::vec3 shoulder = _rig.bones[size_t(limb.first)].position;
        const LimbBend bend = BendLimb(_rig, limb, shoulder, shoulder + position, NoRotation, hand.elbow);
        const glm::quat rotation =
            hand.aim ? GripRotation(*hand.aim, NormalizeOr(bend.joint - bend.end, {0, 1, 0}), hand.roll)
                     : bend.middle * Rotation(hand.rotation.value_or(glm::vec3(0)));
        tracks.handRotation.Add(key.time, {rotation.x, rotation.y, rotation.z, rotation.w}, key.ease);
    }

    void Finish(LimbTracks& tracks) const
    {
        tracks.isPlaced.Finish(LoopLength());
        tracks.position.Finish(LoopLength());
        tracks.rotation.Finish(LoopLength());
        tracks.handRotation.Finish(LoopLength());
        tracks.elbow.Finish(LoopLength());
        tracks.grips.Finish(LoopLength());
        tracks.gripOffset.Finish(LoopLength());
    }

    // In a loop, the body stays in its place and the ground passes below it. This is the speed of the body over the
    // ground: a foot that stands moves by its negative.
    glm::vec3 GroundSpeed() const { return _motion.loops ? _motion.travel * _rig.size / _motion.length : glm::vec3(0); }

    // Adds a key halfway between two positions of a foot on the ground: there it is lifted, with the heel up.
    void LiftFoot(LimbTracks& tracks, float from, float to, glm::vec3 position, glm::vec3 rotation) const
    {
        constexpr float MinDistance = 0.04f, MinDuration = 0.04f, GroundHeight = 0.02f;
        const glm::vec3 last = tracks.position.Last();
        const glm::vec3 passedGround =
            _motion.loops ? _motion.travel * _rig.size * ((to - from) / _motion.length) : glm::vec3(0);
        const float distance = glm::length(position - last + passedGround);
        const bool isOnGround = std::max(last.y, position.y) <= GroundHeight;
        if (distance < MinDistance || !isOnGround || to - from < MinDuration) return;
        const float middle = std::lerp(from, to, 0.5f);
        const glm::vec3 lift(0, std::min(0.15f, 0.03f + 0.2f * distance), 0);
        const glm::vec3 heelUp(std::min(28.0f, 60 * distance), 0, 0); // degrees
        tracks.position.Add(middle, glm::mix(last, position, 0.5f) + lift, Motion::Ease::Smooth);
        tracks.rotation.Add(middle, glm::mix(tracks.rotation.Last(), rotation, 0.5f) + heelUp, Motion::Ease::Smooth);
    }

    // ---- the pose at a time
    RigPose PoseAt(float time) const
    {
        const size_t count = _rig.bones.size();
        RigPose pose{std::vector<glm::quat>(count, NoRotation), std::vector<glm::vec3>(count, glm::vec3(0))};
        const float share = time / _motion.length;
        // The game moves the body by the travel: the clip has to leave it out.
        const glm::vec3 travelled = _motion.loops ? glm::vec3(0) : _motion.travel * _rig.size * share;
        for (size_t i = 0; i < count; ++i)
        {
            const Rig::Bone& bone = _rig.bones[i];
            pose.rotations[i] = Rotation(_rotations[i].At(DelayedTime(bone, time)));
            pose.offsets[i] = _offsets[i].At(time) - (bone.parent < 0 ? travelled : glm::vec3(0));
        }
        for (const bool grips : {false, true}) // a hand can only grip a weapon when the other hand has its position
            for (size_t i = 0; i < _limbs.size(); ++i)
            {
                const float placedShare = _limbs[i].isPlaced.At(time).x;
                if (placedShare > 0 && (_limbs[i].grips.At(time).x > 0) == grips)
                    PlaceLimb(pose, i, time, placedShare, travelled);
            }
        for (size_t i = 0; i < count; ++i)
            if (const int other = _rig.bones[i].halfOf; other >= 0)
                pose.rotations[i] = glm::slerp(NoRotation, pose.rotations[size_t(other)], 0.5f);
        return pose;
    }

    // Returns the time whose rotation a bone has now. At the end of a motion all bones arrive together.
    float DelayedTime(const Rig::Bone& bone, float time) const
    {
        if (!_motion.loops)
            return std::max(0.0f, time - bone.delay * std::clamp((_motion.length - time) / 0.1f, 0.0f, 1.0f));
        const float delayed = time - bone.delay;
        return delayed < 0 ? delayed + _motion.length : delayed;
    }

    // Rotates the bones of a limb so that its end gets to its position. `share` is below 1 while the motion blends
    // between given positions and rotations.
    void PlaceLimb(RigPose& pose, size_t index, float time, float share, glm::vec3 travelled) const
    {
        const Rig::Limb& limb = _rig.limbs[index];
        const LimbTracks& tracks = _limbs[index];
        std::vector<glm::mat4> transforms = BoneTransforms(_rig, pose);
        const int parent = _rig.bones[size_t(limb.first)].parent;
        LimbTarget target;
        if (limb.reference < 0)
            target = FootTarget(limb, tracks, time, travelled, RotationOf(transforms, parent));
        else
        {
            target = HandTarget(limb, tracks, time, transforms);
            if (limb.collar >= 0)
            {
                MoveCollar(pose, limb, target, PositionOf(transforms, limb.first), share);
                transforms = BoneTransforms(_rig, pose);
            }
        }
        const LimbBend bend = BendLimb(_rig, limb, PositionOf(transforms, limb.first), target.position,
                                       target.bodyRotation, tracks.elbow.At(time).x);
        const auto rotate = [&](int bone, glm::quat parentRotation, glm::quat rotation) {
            glm::quat& own = pose.rotations[size_t(bone)];
            own = glm::slerp(own, glm::normalize(glm::inverse(parentRotation) * rotation), share);
        };
        rotate(limb.first, RotationOf(transforms, parent), bend.first);
        rotate(limb.middle, bend.first, bend.middle);
        rotate(limb.end, bend.middle, target.rotation);
        const float nod = tracks.rotation.At(time).x;
        if (limb.toes >= 0 && nod > 0) // they stay flat while the foot stands on them
        {
            const float onGround = std::clamp(1 - tracks.position.At(time).y / 0.08f, 0.0f, 1.0f);
            pose.rotations[size_t(limb.toes)] = Rotation({-nod * share * onGround, 0, 0});
        }
    }

    LimbTarget FootTarget(const Rig::Limb& limb, const LimbTracks& tracks, float time, glm::vec3 travelled,
                          glm::quat hipRotation) const
    {
        const glm::vec3 ankle = _rig.bones[size_t(limb.end)].position, degrees = tracks.rotation.At(time);
        const glm::quat rotation = Rotation(degrees), yaw = Rotation({0, degrees.y, 0});
        // The foot rolls over the end of its sole: over the ball if the heel is up.
        const glm::vec3 pivot = yaw * glm::vec3(0, -ankle.y, degrees.x > 0 ? limb.ballLength : -limb.heelLength);
        return {.position =
                    ankle + tracks.position.At(time) - travelled + pivot - rotation * (glm::inverse(yaw) * pivot),
                .rotation = rotation,
                .bodyRotation = glm::slerp(hipRotation, rotation, 0.5f)};
    }

    LimbTarget HandTarget(const Rig::Limb& limb, const LimbTracks& tracks, float time,
                          const std::vector<glm::mat4>& transforms) const
    {
        const glm::quat body = RotationOf(transforms, limb.reference);
        const glm::vec3 shoulder = _rig.bones[size_t(limb.first)].position;
        const glm::vec3 origin =
            PositionOf(transforms, limb.reference) - body * _rig.bones[size_t(limb.reference)].position;
        const Track<4>::Value q = tracks.handRotation.At(time);
        LimbTarget target{.position = origin + body * (shoulder + tracks.position.At(time)),
                          .rotation =
                              tracks.handRotation.Empty() ? body : body * glm::normalize(glm::quat(q.w, q.x, q.y, q.z)),
                          .bodyRotation = body};
        if (const float share = tracks.grips.At(time).x; share > 0)
        {
            const LimbTarget grip =
                GripTarget(limb, transforms, body, tracks.elbow.At(time).x, tracks.gripOffset.At(time).x);
            target.position = glm::mix(target.position, grip.position, share);
            target.rotation = glm::slerp(target.rotation, grip.rotation, share);
        }
        return target;
    }

    // Returns where a hand holds the weapon in the other one.
    LimbTarget GripTarget(const Rig::Limb& limb, const std::vector<glm::mat4>& transforms, glm::quat body, float elbow,
                          float gripOffset) const
    {
        const std::string& hand = _rig.bones[size_t(limb.end)].name;
        const int ownWeapon = _rig.Find(std::string("Weapon") + hand.back());
        const int heldWeapon = _rig.Find(std::string("Weapon") + OtherSide(hand).back());
        const glm::vec3 aim = transforms[size_t(heldWeapon)][2];
        const glm::vec3 spot = PositionOf(transforms, heldWeapon) + aim * gripOffset;
        const glm::vec3 palm = _rig.bones[size_t(ownWeapon)].position - _rig.bones[size_t(limb.end)].position;
        LimbTarget wrist{.position = spot, .rotation = NoRotation, .bodyRotation = body};
        for (int i = 0; i < 3; ++i) // the position and the rotation of the wrist depend on each other
        {
            const LimbBend bend = BendLimb(_rig, limb, PositionOf(transforms, limb.first), wrist.position, body, elbow);
            const glm::vec3 toElbow = glm::inverse(body) * NormalizeOr(bend.joint - bend.end, {0, 1, 0});
            wrist.rotation = body * GripRotation(glm::inverse(body) * aim, toElbow, 0);
            wrist.position = spot - wrist.rotation * palm;
        }
        return wrist;
    }

    // Lets the collar bone follow an arm that is raised or reaches ahead.
    void MoveCollar(RigPose& pose, const Rig::Limb& limb, const LimbTarget& hand, glm::vec3 shoulder, float share) const
    {
        const glm::vec3 direction = glm::inverse(hand.bodyRotation) * NormalizeOr(hand.position - shoulder, {0, -1, 0});
        const float side = _rig.bones[size_t(limb.first)].position.x < 0 ? -1.0f : 1.0f;
        const glm::vec3 degrees(
            0, -side * 14 * std::max(0.0f, direction.z) + 8 * std::min(0.0f, direction.x * side) * side,
            side * 24 * std::max(0.0f, direction.y + 0.1f));
        glm::quat& collar = pose.rotations[size_t(limb.collar)];
        collar = glm::slerp(collar, collar * Rotation(degrees), share);
    }

    const Rig& _rig;
    const Motion& _motion;
    std::vector<Track<3>> _rotations, _offsets; // of each bone; degrees, metres
    std::vector<LimbTracks> _limbs;
};
}

Clip Bake(const Rig& rig, const Motion& motion) { return Baker(rig, motion).Bake(); }
