#pragma once
#include "animation/Skeleton.h"
#include "assets/Asset.h"
#include <span>

namespace Platform
{
// A movement of bones. It finds them by name, so it works for all bodies that have them, whatever their size.
class AnimationClip
{
public:
    static constexpr float Rate = 30; // samples a second; the last one is at the end
    struct Track                      // the movement of one bone; one sample = it stands still, none = as at rest
    {
        uint32_t bone; // Skeleton::KeyOf its name
        std::vector<glm::quat> turns;
        std::vector<glm::vec3> moves; // from its place at rest, metres, up to 16
    };
    AnimationClip(float length, bool loops, std::span<const Track> tracks); // throws if the data is invalid

    float Length() const { return _length; } // seconds
    bool Loops() const { return _loops; }    // past its end it begins anew; others keep their last pose
    size_t Bytes() const;                    // size in memory

    // Fills `tracks` with the track that moves each bone, -1 = none.
    void Bind(const Skeleton& skeleton, std::span<int8_t> tracks) const;
    struct Sample // a time between two samples
    {
        size_t before = 0, after = 0;
        float share = 0;
    };
    Sample At(double time) const;
    // Leaves values that the track doesn't change.
    void Read(size_t track, const Sample& at, glm::quat& turn, glm::vec3& move) const;

    std::string Write() const;

private:
    friend struct AssetReader<AnimationClip>;
    struct Part
    {
        uint32_t bone;
        uint16_t turns, moves; // samples
        uint32_t first;        // in _numbers: turns of four, then moves of three
    };
    AnimationClip() = default;
    size_t Samples() const;
    void Check() const; // throws if the data is invalid

    float _length = 0;
    bool _loops = false;
    std::vector<Part> _parts;
    std::vector<int16_t> _numbers;
};

// Reads a file that the build made.
template<> struct AssetReader<AnimationClip>
{
    static constexpr std::string_view Kind = "clip";
    static std::unique_ptr<AnimationClip> Read(AssetFile file);
};
}
