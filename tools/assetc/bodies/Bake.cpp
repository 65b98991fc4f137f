#include "Clip.h"
#include "Track.h"
#include "Turns.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

namespace
{
// Returns the rotation of a hand that holds something in the direction `aim`, with a relaxed wrist: its heel points to
// the elbow.
glm::quat Grip(glm::vec3 aim, glm::vec3 toElbow, float roll)
{
    const glm::vec3 z = glm::normalize(aim), wish = toElbow + glm::vec3(0, 0.25f, -0.25f);
    const glm::vec3 y = Along(wish - z * glm::dot(wish, z), {0, 1, 0});
    return glm::quat_cast(glm::mat3(glm::cross(y, z), y, z)) * glm::angleAxis(glm::radians(roll), glm::vec3(0, 0, 1));
}

struct Bend // of two bones whose end has a given position
{
    glm::quat first, middle;
    glm::vec3 joint, end;
};

class Baker
{
public:
    Baker(const Rig& rig, const Motion& motion)
        : _rig(rig), _motion(motion), _turns(rig.bones.size()), _moves(rig.bones.size()), _limbs(rig.limbs.size())
    {
        CheckNames();
        const float loop = motion.loops ? motion.length : 0;
        for (size_t i = 0; i < rig.bones.size(); ++i)
            AddBone(i, loop);
        for (size_t i = 0; i < rig.limbs.size(); ++i)
            AddLimb(i, loop);
    }

    Clip Bake()
    {
        Clip clip{.name = _motion.name,
                  .length = _motion.length,
                  .loops = _motion.loops,
                  .travel = _motion.travel * _rig.size,
                  .tracks = {}};
        const size_t samples = clip.Samples();
        std::vector<RigPose> poses;
        for (size_t i = 0; i < samples; ++i)
            poses.push_back(At(_motion.length * float(i) / float(samples - 1)));
        if (!_motion.isThroughGround && !_motion.IsRiding())
        {
            for (RigPose& pose : poses)
                Raise(pose);
            if (_motion.IsDeath()) CheckLies(poses.back());
        }
        Swing(poses);
        for (size_t bone = 0; bone < _rig.bones.size(); ++bone)
        {
            Clip::Track track{int(bone), {}, {}};
            bool turns = false, moves = false;
            for (const RigPose& pose : poses)
            {
                glm::quat turn = pose.turns[bone];
                if (!track.turns.empty() && glm::dot(turn, track.turns.back()) < 0) turn = -turn;
                track.turns.push_back(turn);
                track.moves.push_back(pose.moves[bone]);
                turns |= std::abs(turn.w) < 0.999999f;
                moves |= glm::dot(pose.moves[bone], pose.moves[bone]) > 1e-8f;
            }
            const auto stands = [](const auto& values, float most) {
                return std::all_of(values.begin(), values.end(),
                                   [&](const auto& v) { return glm::length(v - values[0]) < most; });
            };
            if (!turns)
                track.turns.clear();
            else if (stands(track.turns, 0.0004f))
                track.turns.resize(1);
            if (!moves)
                track.moves.clear();
            else if (stands(track.moves, 0.0004f))
                track.moves.resize(1);
            if (turns || moves) clip.tracks.push_back(std::move(track));
        }
        return clip;
    }

private:
    struct LimbTracks
    {
        Track<3> place, turn; // of the end
        Track<4> hold;        // of a hand, relative to what it follows
        Track<1> put, elbow, grips, along;
    };

    // Raises a body whose knee or elbow is a little in the ground. More is a mistake in the motion: raised so far, the
    // body would float.
    void Raise(RigPose& pose) const
    {
        const float depth = DepthOf(_rig, pose) / _rig.size;
        if (depth > 0.05f)
            throw std::runtime_error(fmt::format("motion {}: it goes {:.2f} into the ground", _motion.name, depth));
        pose.moves[0].y += std::max(depth - 0.03f, 0.0f) * _rig.size;
    }

    // Throws if a hand or foot of a dead body is far above the ground. They may lie on each other, and a spider's legs
    // curl up.
    void CheckLies(const RigPose& pose) const
    {
        constexpr float Most = 0.25f;
        constexpr size_t OfSpiders = 8;
        if (_rig.limbs.size() == OfSpiders) return;
        const std::vector<glm::mat4> places = Places(_rig, pose);
        for (const Rig::Limb& limb : _rig.limbs)
            if (const float high = places[size_t(limb.end)][3].y / _rig.size; high > Most)
                throw std::runtime_error(fmt::format("motion {}: {} ends {:.2f} above the ground", _motion.name,
                                                     _rig.bones[size_t(limb.end)].name, high));
    }

    void CheckNames() const
    {
        for (const Motion::Key& key : _motion.keys)
            for (const auto& [name, item] : key.pose)
                _rig.Find(name);
    }

    const Motion::Item* Named(const Motion::Key& key, size_t bone) const
    {
        const auto found = key.pose.find(_rig.bones[bone].name);
        return found == key.pose.end() ? nullptr : &found->second;
    }
    static bool IsPut(const Motion::Item& item) { return item.at || item.stays || item.grips; }
    bool IsLimbEnd(size_t bone) const
    {
        return std::any_of(_rig.limbs.begin(), _rig.limbs.end(),
                           [&](const Rig::Limb& limb) { return limb.end == int(bone); });
    }

    void AddBone(size_t bone, float loop)
    {
        for (const Motion::Key& key : _motion.keys)
            if (const Motion::Item* item = Named(key, bone); item && !(IsLimbEnd(bone) && IsPut(*item)))
            {
                if (item->turn) _turns[bone].Add(key.time, *item->turn, key.ease);
                if (item->at)
                    _moves[bone].Add(
                        key.time, (*item->at + (_rig.bones[bone].above < 0 ? item->shift : glm::vec3(0))) * _rig.size,
                        key.ease);
            }
        _turns[bone].Finish(loop);
        _moves[bone].Finish(loop);
    }

    void AddLimb(size_t i, float loop)
    {
        const Rig::Limb& limb = _rig.limbs[i];
        LimbTracks& tracks = _limbs[i];
        float before = 0;
        glm::vec3 stood(0); // in a loop, a foot may have reached its position before the start
        const glm::vec3 passing = _motion.loops ? _motion.travel * _rig.size / _motion.length : glm::vec3(0);
        if (_motion.loops)
            for (const Motion::Key& key : _motion.keys)
                if (const Motion::Item* item = Named(key, size_t(limb.end)); item && item->at)
                {
                    stood = *item->at * _rig.size;
                    before = key.time - _motion.length;
                }
        for (const Motion::Key& key : _motion.keys)
        {
            const Motion::Item* item = Named(key, size_t(limb.end));
            const bool isPut = item && IsPut(*item);
            if (!isPut)
            {
                if (Named(key, size_t(limb.first)) || Named(key, size_t(limb.middle)))
                    tracks.put.Add(key.time, Track<1>::Value(0), key.ease);
                continue;
            }
            tracks.put.Add(key.time, Track<1>::Value(1), key.ease);
            tracks.elbow.Add(key.time, Track<1>::Value(item->elbow), key.ease);
            tracks.grips.Add(key.time, Track<1>::Value(item->grips ? 1 : 0), key.ease);
            if (item->grips)
            {
                tracks.along.Add(key.time, Track<1>::Value(*item->grips * _rig.size), key.ease);
                continue;
            }
            glm::vec3 place(0);
            if (item->at)
                place = (*item->at + (limb.with < 0 ? item->shift : glm::vec3(0))) * _rig.size;
            else
                place = stood - passing * (key.time - before);
            if (limb.with < 0 && !item->stays && !tracks.place.Empty())
                Step(tracks, before, key.time, place, item->turn.value_or(glm::vec3(0)));
            before = key.time;
            stood = place;
            tracks.place.Add(key.time, place, key.ease, item->stays);
            tracks.turn.Add(key.time, item->turn.value_or(glm::vec3(0)), key.ease);
            if (limb.with < 0) continue;
            const Bend bend = Reach(limb, _rig.bones[size_t(limb.first)].place,
                                    _rig.bones[size_t(limb.first)].place + place, {1, 0, 0, 0}, item->elbow);
            const glm::quat hold = item->aim ? Grip(*item->aim, Along(bend.joint - bend.end, {0, 1, 0}), item->roll)
                                             : bend.middle * Turn(item->turn.value_or(glm::vec3(0)));
            tracks.hold.Add(key.time, {hold.x, hold.y, hold.z, hold.w}, key.ease);
        }
        tracks.place.Finish(loop);
        tracks.turn.Finish(loop);
        tracks.hold.Finish(loop);
        tracks.put.Finish(loop);
        tracks.elbow.Finish(loop);
        tracks.grips.Finish(loop);
        tracks.along.Finish(loop);
    }

    // Moves a foot to another position on the ground, and lifts it on the way.
    void Step(LimbTracks& tracks, float from, float to, glm::vec3 place, glm::vec3 turn) const
    {
        const glm::vec3 last = tracks.place.Last(),
                        way = place - last +
                              (_motion.loops ? _motion.travel * _rig.size * ((to - from) / _motion.length)
                                             : glm::vec3(0));
        const float far = glm::length(way);
        if (far < 0.04f || std::max(last.y, place.y) > 0.02f || to - from < 0.04f) return;
        const float middle = std::lerp(from, to, 0.5f);
        tracks.place.Add(middle, glm::mix(last, place, 0.5f) + glm::vec3(0, std::min(0.15f, 0.03f + 0.2f * far), 0),
                         Motion::Ease::Smooth);
        tracks.turn.Add(middle, glm::mix(tracks.turn.Last(), turn, 0.5f) + glm::vec3(std::min(28.0f, 60 * far), 0, 0),
                        Motion::Ease::Smooth);
    }

    // frame: rotation of the body there. elbow: degrees that the joint is lifted outwards.
    Bend Reach(const Rig::Limb& limb, glm::vec3 from, glm::vec3 to, glm::quat frame, float elbow) const
    {
        const glm::vec3 a = _rig.bones[size_t(limb.first)].place, b = _rig.bones[size_t(limb.middle)].place,
                        c = _rig.bones[size_t(limb.end)].place;
        const float upper = glm::length(b - a), lower = glm::length(c - b);
        const glm::vec3 rest = glm::normalize(c - a), way = Along(to - from, frame * rest);
        const float far =
            std::clamp(glm::length(to - from), std::abs(upper - lower) + 0.02f, (upper + lower) * 0.9985f);
        const glm::vec3 outwards = frame * (Between(rest, glm::inverse(frame) * way, {-1, 0, 0}) * limb.bend);
        const float side = a.x < 0 ? 1.0f : -1.0f;
        glm::vec3 pole = glm::angleAxis(glm::radians(elbow * side), way) *
                         Along(outwards - way * glm::dot(outwards, way), frame * glm::vec3(0, 0, 1));
        pole = Along(pole - way * glm::dot(pole, way), {0, 0, 1});
        const float along = (upper * upper - lower * lower + far * far) / (2 * far),
                    off = std::sqrt(std::max(0.0f, upper * upper - along * along));
        const glm::vec3 joint = from + way * along + pole * off, end = from + way * far,
                        side0 = glm::cross(rest, limb.bend), sideNow = glm::cross(way, pole);
        return {Between(side0, glm::normalize(b - a), sideNow, glm::normalize(joint - from)),
                Between(side0, glm::normalize(c - b), sideNow, glm::normalize(end - joint)), joint, end};
    }

    RigPose At(float time) const
    {
        const size_t count = _rig.bones.size();
        RigPose pose{std::vector<glm::quat>(count, glm::quat(1, 0, 0, 0)), std::vector<glm::vec3>(count, glm::vec3(0))};
        const float share = time / _motion.length;
        const glm::vec3 behind = _motion.loops ? glm::vec3(0) : _motion.travel * _rig.size * share;
        for (size_t i = 0; i < count; ++i)
        {
            const Rig::Bone& bone = _rig.bones[i];
            float late = time - bone.late;
            if (!_motion.loops)
                late = std::max(0.0f, time - bone.late * std::clamp((_motion.length - time) / 0.1f, 0.0f, 1.0f));
            else if (late < 0)
                late += _motion.length;
            pose.turns[i] = Turn(_turns[i].At(late));
            pose.moves[i] = _moves[i].At(time) - (bone.above < 0 ? behind : glm::vec3(0));
        }
        for (const bool gripping : {false, true})
            for (size_t i = 0; i < _limbs.size(); ++i)
                if (const float put = _limbs[i].put.At(time).x; put > 0 && (_limbs[i].grips.At(time).x > 0) == gripping)
                    Put(pose, i, time, put, behind);
        for (size_t i = 0; i < count; ++i)
            if (const int half = _rig.bones[i].half; half >= 0)
                pose.turns[i] = glm::slerp(glm::quat(1, 0, 0, 0), pose.turns[size_t(half)], 0.5f);
        return pose;
    }

    void Put(RigPose& pose, size_t i, float time, float share, glm::vec3 behind) const
    {
        const Rig::Limb& limb = _rig.limbs[i];
        const LimbTracks& tracks = _limbs[i];
        std::vector<glm::mat4> places = Places(_rig, pose);
        const auto turned = [&](int bone) {
            return bone < 0 ? glm::quat(1, 0, 0, 0) : glm::quat_cast(glm::mat3(places[size_t(bone)]));
        };
        const auto at = [&](int bone) { return glm::vec3(places[size_t(bone)][3]); };
        const auto above = [&](int bone) { return _rig.bones[size_t(bone)].above; };
        const glm::vec3 start = _rig.bones[size_t(limb.first)].place, wrist = _rig.bones[size_t(limb.end)].place;
        const float elbow = tracks.elbow.At(time).x;
        glm::vec3 to, nod = tracks.turn.At(time);
        glm::quat frame, hold;
        if (limb.with < 0)
        {
            hold = Turn(nod);
            const glm::quat yaw = Turn({0, nod.y, 0});
            // The foot rolls over it.
            const glm::vec3 pivot = yaw * glm::vec3(0, -wrist.y, nod.x > 0 ? limb.ball : -limb.heel);
            to = wrist + tracks.place.At(time) - behind + pivot - hold * (glm::inverse(yaw) * pivot);
            frame = glm::slerp(turned(above(limb.first)), hold, 0.5f);
        }
        else
        {
            frame = turned(limb.with);
            const glm::vec3 origin = at(limb.with) - frame * _rig.bones[size_t(limb.with)].place;
            const Track<4>::Value h = tracks.hold.At(time);
            hold = tracks.hold.Empty() ? frame : frame * glm::normalize(glm::quat(h.w, h.x, h.y, h.z));
            to = origin + frame * (start + tracks.place.At(time));
            if (const float grips = tracks.grips.At(time).x; grips > 0)
                Grips(limb, grips, places, frame, elbow, tracks.along.At(time).x, to, hold);
            if (limb.collar >= 0) // follows an arm that is raised or reaches ahead
            {
                const glm::vec3 way = glm::inverse(frame) * Along(to - at(limb.first), {0, -1, 0});
                const float side = start.x < 0 ? -1.0f : 1.0f;
                const glm::vec3 give =
                    glm::vec3(0, -side * 14 * std::max(0.0f, way.z) + 8 * std::min(0.0f, way.x * side) * side,
                              side * 24 * std::max(0.0f, way.y + 0.1f));
                glm::quat& collar = pose.turns[size_t(limb.collar)];
                collar = glm::slerp(collar, collar * Turn(give), share);
                places = Places(_rig, pose);
            }
        }
        const Bend bend = Reach(limb, at(limb.first), to, frame, elbow);
        const auto set = [&](int bone, glm::quat under, glm::quat now) {
            pose.turns[size_t(bone)] =
                glm::slerp(pose.turns[size_t(bone)], glm::normalize(glm::inverse(under) * now), share);
        };
        set(limb.first, turned(above(limb.first)), bend.first);
        set(limb.middle, bend.first, bend.middle);
        set(limb.end, bend.middle, hold);
        if (limb.toes >= 0 && nod.x > 0)
            pose.turns[size_t(limb.toes)] =
                Turn({-nod.x * share * std::clamp(1 - tracks.place.At(time).y / 0.08f, 0.0f, 1.0f), 0, 0});
    }

    // Puts this hand on the weapon in the other one.
    void Grips(const Rig::Limb& limb, float share, const std::vector<glm::mat4>& places, glm::quat frame, float elbow,
               float along, glm::vec3& to, glm::quat& hold) const
    {
        const std::string weapon = std::string("Weapon") + OtherSide(_rig.bones[size_t(limb.end)].name).back();
        const glm::mat4& held = places[size_t(_rig.Find(weapon))];
        const glm::vec3 aim = glm::vec3(held[2]), spot = glm::vec3(held[3]) + aim * along;
        const glm::vec3 palm =
            _rig.bones[size_t(_rig.Find(std::string("Weapon") + _rig.bones[size_t(limb.end)].name.back()))].place -
            _rig.bones[size_t(limb.end)].place;
        const glm::vec3 from = glm::vec3(places[size_t(limb.first)][3]);
        glm::vec3 wrist = spot;
        glm::quat grip{1, 0, 0, 0};
        for (int i = 0; i < 3; ++i) // the position and the rotation of the wrist depend on each other
        {
            const Bend bend = Reach(limb, from, wrist, frame, elbow);
            grip = frame *
                   Grip(glm::inverse(frame) * aim, glm::inverse(frame) * Along(bend.joint - bend.end, {0, 1, 0}), 0);
            wrist = spot - grip * palm;
        }
        to = glm::mix(to, wrist, share);
        hold = glm::slerp(hold, grip, share);
    }

    // Lets capes, tails and hair swing behind the bones that they hang from.
    void Swing(std::vector<RigPose>& poses) const
    {
        constexpr int Steps = 6;
        const float step = _motion.length / float(poses.size() - 1) / Steps;
        const glm::vec3 wind = -_motion.travel * _rig.size / _motion.length;
        for (size_t i = 0; i < _rig.bones.size(); ++i)
        {
            const Rig::Bone& bone = _rig.bones[i];
            if (bone.loose <= 0) continue;
            glm::vec3 rest = {0, -1, 0};
            for (const Rig::Bone& other : _rig.bones)
                if (other.above == int(i)) rest = Along(other.place - bone.place, rest);
            const float stiff = std::lerp(260.0f, 40.0f, bone.loose), brake = std::lerp(18.0f, 8.0f, bone.loose);
            std::vector<std::vector<glm::mat4>> places;
            for (const RigPose& pose : poses)
                places.push_back(Places(_rig, pose));
            glm::vec3 tip = glm::vec3(places[0][i] * glm::vec4(rest * bone.length, 1)), speed(0);
            const auto hold = [&](size_t sample) { // keeps it as it hangs at that time
                const glm::quat under = glm::quat_cast(glm::mat3(places[sample][size_t(bone.above)]));
                poses[sample].turns[i] =
                    Between(rest, glm::inverse(under) * Along(tip - glm::vec3(places[sample][i][3]), rest), {1, 0, 0});
            };
            const auto move = [&](size_t from, size_t to) {
                for (int k = 0; k < Steps; ++k)
                {
                    const float t = float(k + 1) / Steps;
                    const glm::mat4 now = places[from][i] * (1 - t) + places[to][i] * t;
                    const glm::vec3 joint = now[3],
                                    // Cloth hangs down.
                        hang = bone.behind ? glm::mix(glm::mat3(now) * rest, rest, 0.75f) : glm::mat3(now) * rest;
                    const glm::vec3 wish = joint + Along(hang, rest) * bone.length;
                    speed += (stiff * (wish - tip) +
                              brake * (wind * (_motion.loops ? 0.2f + 0.2f * bone.loose : 0.1f) - speed) +
                              glm::vec3(0, -6 * bone.loose, 0)) *
                             step;
                    tip = joint + Along(tip + speed * step - joint, rest) * bone.length;
                    if (bone.behind) KeepBehind(places[to], bone, now, rest, tip);
                    // Not over the head.
                    if (const float most = joint.y - 0.1f * bone.length; bone.behind && joint.y > 0.5f && tip.y > most)
                    {
                        tip.y = most;
                        tip = joint + Along(tip - joint, rest) * bone.length;
                    }
                    if (const float ground = GroundBelow(tip.z); bone.behind && tip.y < ground)
                    {
                        const glm::vec3 flat = Along(glm::vec3(tip.x - joint.x, 0, tip.z - joint.z), {0, 0, -1});
                        const float drop = std::clamp(joint.y - ground, 0.0f, bone.length);
                        tip = joint + flat * std::sqrt(bone.length * bone.length - drop * drop) - glm::vec3(0, drop, 0);
                    }
                }
            };
            if (_motion.loops)
                for (int round = 0; round < 2; ++round) // until the end of the loop fits its beginning
                    for (size_t s = 0; s + 1 < poses.size(); ++s)
                        move(s, s + 1);
            else
                for (int rest = 0; rest < 30; ++rest)
                    move(0, 0);
            hold(0);
            for (size_t s = 0; s + 1 < poses.size(); ++s)
            {
                move(s, s + 1);
                hold(s + 1);
            }
            if (_motion.loops) poses[0].turns[i] = poses.back().turns[i];
        }
    }

    // Returns the height of the surface below cloth: the ground, or a horse's back, which slopes down behind the
    // saddle.
    float GroundBelow(float z) const
    {
        constexpr float Thick = 0.03f, Croup = -0.45f, Slope = 0.6f;
        return _motion.IsRiding() ? Thick + std::min(z - Croup, 0.0f) * Slope : Thick;
    }

    void KeepBehind(const std::vector<glm::mat4>& places, const Rig::Bone& bone, const glm::mat4& now, glm::vec3 rest,
                    glm::vec3& tip) const
    {
        const glm::mat3 under = glm::mat3(places[size_t(bone.above)]);
        const glm::vec3 joint = now[3];
        glm::vec3 own = glm::transpose(under) * (tip - joint);
        float least = rest.z * bone.length;
        if (bone.drapes)
            least = std::max(least, Along(glm::transpose(under) * glm::vec3(0, -1, 0), rest).z * bone.length);
        for (const Rig::Limb& limb : _rig.limbs)
            if (limb.with < 0)
                for (const int leg : {limb.middle, limb.end})
                {
                    const glm::vec3 heel = glm::transpose(under) * (glm::vec3(places[size_t(leg)][3]) - joint);
                    const float near = 1 - std::abs(heel.y - own.y) / 0.35f;
                    if (near > 0) least = std::min(least, std::lerp(least, heel.z - 0.13f, std::min(1.0f, near * 2)));
                }
        least = std::max(least, (rest.z - 0.45f) * bone.length);
        // When riders sink forward, it falls onto the horse.
        if (const int above = bone.above; _motion.IsRiding() && _rig.bones[size_t(above)].behind)
            least = std::lerp(bone.length, least, std::clamp(under[1].y * 2, 0.0f, 1.0f));
        if (own.z <= least) return;
        own.z = least;
        tip = joint + under * (Along(own, rest) * bone.length);
    }

    const Rig& _rig;
    const Motion& _motion;
    std::vector<Track<3>> _turns, _moves;
    std::vector<LimbTracks> _limbs;
};
}

Clip Bake(const Rig& rig, const Motion& motion) { return Baker(rig, motion).Bake(); }
