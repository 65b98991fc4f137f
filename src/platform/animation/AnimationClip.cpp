#include "animation/AnimationClip.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

namespace Platform
{
namespace
{
constexpr float Turned = 32767, Moved = 2048; // steps of a quaternion's number, and of a metre
constexpr std::string_view Mark = "Clip";
constexpr float Longest = 600; // seconds

int16_t Short(float number) { return int16_t(std::lround(std::clamp(number, -32767.0f, 32767.0f))); }

struct Head
{
    char mark[4];
    float length;
    uint32_t loops, parts, numbers;
};
}

AnimationClip::AnimationClip(float length, bool loops, std::span<const Track> tracks) : _length(length), _loops(loops)
{
    for (const Track& track : tracks)
    {
        _parts.push_back(
            {track.bone, uint16_t(track.turns.size()), uint16_t(track.moves.size()), uint32_t(_numbers.size())});
        for (const glm::quat& q : track.turns)
            for (const float part : {q.w, q.x, q.y, q.z})
                _numbers.push_back(Short(part * Turned));
        for (const glm::vec3& v : track.moves)
            for (int i = 0; i < 3; ++i)
                _numbers.push_back(Short(v[i] * Moved));
    }
    Check();
}

size_t AnimationClip::Samples() const { return size_t(_length * Rate + 0.5f) + 1; }
size_t AnimationClip::Bytes() const
{
    return sizeof *this + _parts.size() * sizeof(Part) + _numbers.size() * sizeof(int16_t);
}

void AnimationClip::Check() const
{
    if (!(_length > 0 && _length <= Longest)) throw std::runtime_error("a clip can't be that long");
    if (_parts.size() > Skeleton::MostBones) throw std::runtime_error("it moves too many bones");
    size_t numbers = 0;
    for (const Part& part : _parts)
    {
        for (const size_t count : {part.turns, part.moves})
            if (count > 1 && count != Samples()) throw std::runtime_error("a bone has too many samples, or not enough");
        if (part.first != numbers) throw std::runtime_error("its bones don't follow each other");
        numbers += size_t(part.turns) * 4 + size_t(part.moves) * 3;
    }
    if (numbers != _numbers.size()) throw std::runtime_error("it ends too early");
}

void AnimationClip::Bind(const Skeleton& skeleton, std::span<int8_t> tracks) const
{
    size_t next = 0; // most clips have their bones in the same order
    for (size_t bone = 0; bone < skeleton.bones.size(); ++bone)
    {
        tracks[bone] = -1;
        for (size_t i = 0; i < _parts.size() && tracks[bone] < 0; ++i)
            if (const size_t track = (next + i) % _parts.size(); _parts[track].bone == skeleton.bones[bone].key)
            {
                tracks[bone] = int8_t(track);
                next = track + 1;
            }
    }
}

AnimationClip::Sample AnimationClip::At(double time) const
{
    if (_loops) time -= std::floor(time / double(_length)) * double(_length);
    const size_t last = Samples() - 1;
    const double place = std::clamp(time / double(_length), 0.0, 1.0) * double(last);
    const size_t before = std::min(size_t(place), last);
    return {before, std::min(before + 1, last), float(place - double(before))};
}

void AnimationClip::Read(size_t track, const Sample& at, glm::quat& turn, glm::vec3& move) const
{
    const Part& part = _parts[track];
    const int16_t* numbers = &_numbers[part.first];
    const auto mixed = [&](size_t width, size_t i, const Sample& s) {
        const float a = numbers[s.before * width + i], b = numbers[s.after * width + i];
        return a + (b - a) * s.share;
    };
    if (part.turns)
    {
        const Sample s = part.turns > 1 ? at : Sample();
        turn = glm::normalize(glm::quat(mixed(4, 0, s), mixed(4, 1, s), mixed(4, 2, s), mixed(4, 3, s)));
    }
    if (part.moves)
    {
        numbers += size_t(part.turns) * 4;
        const Sample s = part.moves > 1 ? at : Sample();
        move = glm::vec3(mixed(3, 0, s), mixed(3, 1, s), mixed(3, 2, s)) / Moved;
    }
}

std::string AnimationClip::Write() const
{
    Head head{{}, _length, _loops, uint32_t(_parts.size()), uint32_t(_numbers.size())};
    std::memcpy(head.mark, Mark.data(), Mark.size());
    std::string bytes(reinterpret_cast<const char*>(&head), sizeof head);
    bytes.append(reinterpret_cast<const char*>(_parts.data()), _parts.size() * sizeof(Part));
    return bytes.append(reinterpret_cast<const char*>(_numbers.data()), _numbers.size() * sizeof(int16_t));
}

std::unique_ptr<AnimationClip> AssetReader<AnimationClip>::Read(AssetFile file)
{
    Head head;
    if (!file.bytes.starts_with(Mark) || file.bytes.size() < sizeof head) throw std::runtime_error("it is no clip");
    std::memcpy(&head, file.bytes.data(), sizeof head);
    std::unique_ptr<AnimationClip> clip(new AnimationClip);
    const size_t parts = head.parts * sizeof(AnimationClip::Part), numbers = head.numbers * sizeof(int16_t);
    if (file.bytes.size() != sizeof head + parts + numbers) throw std::runtime_error("it ends too early");
    clip->_length = head.length;
    clip->_loops = head.loops;
    clip->_parts.resize(head.parts);
    clip->_numbers.resize(head.numbers);
    if (parts) std::memcpy(clip->_parts.data(), &file.bytes[sizeof head], parts);
    if (numbers) std::memcpy(clip->_numbers.data(), &file.bytes[sizeof head + parts], numbers);
    clip->Check();
    return clip;
}
}
