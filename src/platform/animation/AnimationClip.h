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

    // The movement of one bone. Each list has a sample for every 1/Rate s, a single one if the value never changes, or
    // none if the bone keeps its value at rest.
    struct Track
    {
        uint32_t bone;                    // Skeleton::KeyOf() its name
        std::vector<glm::quat> rotations; // relative to the parent bone; no two neighbours with opposite signs
        std::vector<glm::vec3> offsets;   // from its position at rest, metres, up to 16
    };
    AnimationClip(float length, bool loops, std::span<const Track> tracks); // throws if the data is invalid

    float Length() const { return _length; } // seconds
    bool Loops() const { return _loops; }    // false: after the end the last pose stays
    size_t Bytes() const;                    // size in memory

    // Fills `tracks` with the index of the track that moves each bone, -1 = none.
    void Bind(const Skeleton& skeleton, std::span<int8_t> tracks) const;

    // A time, as two neighbouring samples and the fraction of the way from the first to the second.
    struct SampleTime
    {
        size_t before = 0, after = 0;
        float fraction = 0;
    };
    SampleTime At(double time) const; // seconds
    // Reads a bone's pose. Leaves the values that the track doesn't change.
    void Read(size_t track, const SampleTime& time, glm::quat& rotation, glm::vec3& offset) const;

    std::string Write() const; // as a file for AssetReader

private:
    friend struct AssetReader<AnimationClip>;
    struct StoredTrack // stored in files like this
    {
        uint32_t bone;
        uint16_t rotations, offsets; // numbers of samples
        uint32_t first;              // index in _values: first all rotations (4 values each), then all offsets (3 each)
    };
    AnimationClip() = default;
    size_t SampleCount() const;
    void Check() const; // throws if the data is invalid

    float _length = 0;
    bool _loops = false;
    std::vector<StoredTrack> _tracks;
    std::vector<int16_t> _values;
};

// Reads a file that the build made.
template<> struct AssetReader<AnimationClip>
{
    static constexpr std::string_view Kind = "clip";
    static std::unique_ptr<AnimationClip> Read(AssetFile file);
};
}
