#include "animation/AnimationClip.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace Platform
{
namespace
{
// Values are stored as 16-bit integers.
constexpr float RotationScale = 32767; // for quaternion components, which are in [-1, 1]
constexpr float OffsetScale = 2048;    // steps in a metre
constexpr size_t RotationValues = 4, OffsetValues = 3;

constexpr std::string_view FileMark = "Clip";
constexpr float MaxLength = 600; // seconds

int16_t ToShort(float number) { return int16_t(std::lround(std::clamp(number, -32767.0f, 32767.0f))); }

struct FileHeader
{
    char mark[4]; // FileMark
    float length; // seconds
    uint32_t loops, tracks, values;
};
}

AnimationClip::AnimationClip(float length, bool loops, std::span<const Track> tracks) : _length(length), _loops(loops)
{
    for (const Track& track : tracks)
    {
        _tracks.push_back({.bone = track.bone,
                           .rotations = uint16_t(track.rotations.size()),
                           .offsets = uint16_t(track.offsets.size()),
                           .first = uint32_t(_values.size())});
        for (const glm::quat& q : track.rotations)
            for (const float component : {q.w, q.x, q.y, q.z})
                _values.push_back(ToShort(component * RotationScale));
        for (const glm::vec3& offset : track.offsets)
            for (int axis = 0; axis < 3; ++axis)
                _values.push_back(ToShort(offset[axis] * OffsetScale));
    }
    Check();
}

size_t AnimationClip::SampleCount() const { return size_t(_length * Rate + 0.5f) + 1; }
size_t AnimationClip::Bytes() const
{
    return sizeof *this + _tracks.size() * sizeof(StoredTrack) + _values.size() * sizeof(int16_t);
}

void AnimationClip::Check() const
{
    if (!(_length > 0 && _length <= MaxLength)) throw std::runtime_error("a clip can't be that long");
    if (_tracks.size() > Skeleton::MaxBones) throw std::runtime_error("it moves too many bones");
    size_t values = 0;
    for (const StoredTrack& track : _tracks)
    {
        for (const size_t count : {track.rotations, track.offsets})
            if (count > 1 && count != SampleCount())
                throw std::runtime_error("a bone has too many samples, or not enough");
        if (track.first != values) throw std::runtime_error("its bones don't follow each other");
        values += size_t(track.rotations) * RotationValues + size_t(track.offsets) * OffsetValues;
    }
    if (values != _values.size()) throw std::runtime_error("it ends too early");
}

void AnimationClip::Bind(const Skeleton& skeleton, std::span<int8_t> tracks) const
{
    size_t expected = 0; // most clips list their bones in the skeleton's order: the search begins after the last match
    for (size_t bone = 0; bone < skeleton.bones.size(); ++bone)
    {
        tracks[bone] = -1;
        for (size_t i = 0; i < _tracks.size(); ++i)
        {
            const size_t track = (expected + i) % _tracks.size();
            if (_tracks[track].bone != skeleton.bones[bone].key) continue;
            tracks[bone] = int8_t(track);
            expected = track + 1;
            break;
        }
    }
}

AnimationClip::SampleTime AnimationClip::At(double time) const
{
    const double length = double(_length);
    if (_loops) time -= std::floor(time / length) * length;
    const size_t last = SampleCount() - 1;
    const double position = std::clamp(time / length, 0.0, 1.0) * double(last); // in samples
    const size_t before = std::min(size_t(position), last);
    return {.before = before, .after = std::min(before + 1, last), .fraction = float(position - double(before))};
}

void AnimationClip::Read(size_t track, const SampleTime& time, glm::quat& rotation, glm::vec3& offset) const
{
    const StoredTrack& stored = _tracks[track];
    const int16_t* values = &_values[stored.first];
    // Returns one component of a rotation or offset, interpolated between two samples of `size` values each.
    const auto interpolated = [&](size_t size, size_t component, const SampleTime& t) {
        const float before = values[t.before * size + component], after = values[t.after * size + component];
        return before + (after - before) * t.fraction;
    };
    const SampleTime only; // of a value with a single sample
    if (stored.rotations)
    {
        const SampleTime& t = stored.rotations > 1 ? time : only;
        const auto component = [&](size_t i) { return interpolated(RotationValues, i, t); };
        rotation = glm::normalize(glm::quat(component(0), component(1), component(2), component(3)));
    }
    if (stored.offsets)
    {
        values += size_t(stored.rotations) * RotationValues;
        const SampleTime& t = stored.offsets > 1 ? time : only;
        const auto component = [&](size_t i) { return interpolated(OffsetValues, i, t); };
        offset = glm::vec3(component(0), component(1), component(2)) / OffsetScale;
    }
}

std::string AnimationClip::Write() const
{
    FileHeader header{.mark = {},
                      .length = _length,
                      .loops = _loops,
                      .tracks = uint32_t(_tracks.size()),
                      .values = uint32_t(_values.size())};
    std::memcpy(header.mark, FileMark.data(), FileMark.size());
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    bytes.append(reinterpret_cast<const char*>(_tracks.data()), _tracks.size() * sizeof(StoredTrack));
    return bytes.append(reinterpret_cast<const char*>(_values.data()), _values.size() * sizeof(int16_t));
}

std::unique_ptr<AnimationClip> AssetReader<AnimationClip>::Read(AssetFile file)
{
    FileHeader header;
    if (!file.bytes.starts_with(FileMark) || file.bytes.size() < sizeof header)
        throw std::runtime_error("it is no clip");
    std::memcpy(&header, file.bytes.data(), sizeof header);
    const size_t trackBytes = header.tracks * sizeof(AnimationClip::StoredTrack);
    const size_t valueBytes = header.values * sizeof(int16_t);
    if (file.bytes.size() != sizeof header + trackBytes + valueBytes) throw std::runtime_error("it ends too early");

    std::unique_ptr<AnimationClip> clip(new AnimationClip);
    clip->_length = header.length;
    clip->_loops = header.loops;
    clip->_tracks.resize(header.tracks);
    clip->_values.resize(header.values);
    if (trackBytes) std::memcpy(clip->_tracks.data(), &file.bytes[sizeof header], trackBytes);
    if (valueBytes) std::memcpy(clip->_values.data(), &file.bytes[sizeof header + trackBytes], valueBytes);
    clip->Check();
    return clip;
}
}
