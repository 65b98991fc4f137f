#pragma once
#include "animation/AnimationClip.h"
#include "animation/BoneAnimator.h"
#include <functional>

namespace Platform
{
// A clip that is played. Its time goes on past the clip's end: then a looping clip begins again, others keep their last
// pose.
struct ClipSource
{
    ClipSource() = default; // invalid: no source
    explicit ClipSource(Asset<AnimationClip> played, float playedSpeed = 1)
        : clip(std::move(played)), speed(playedSpeed), isValid(true)
    {
    }

    Asset<AnimationClip> clip; // null = the body is at rest
    double time = 0;           // seconds since the clip's start
    float speed = 1;           // clip seconds per game second
    bool isValid = false;
};

// Moves an animator with two mixed clips. While it plays, each frame calls `Prepare`, advances the sources by the
// frame's time and their speed, and sets the pose. While it is stopped, pose and time stay.
class AnimationGraph
{
public:
    explicit AnimationGraph(Ref<BoneAnimator> output);
    AnimationGraph(const AnimationGraph&) = delete;
    ~AnimationGraph();

    Ref<BoneAnimator> Output() const { return _output; }
    void Play() { _isPlaying = true; }
    void Stop() { _isPlaying = false; } // inside `Prepare` it takes effect after this evaluation
    bool IsPlaying() const { return _isPlaying; }

    std::function<void(float dt)> Prepare; // may change sources and weights

    // The two clips that are mixed: 0 is the current one, 1 the previous one, which fades out. An invalid source
    // doesn't count. The weights needn't add up to 1.
    ClipSource Sources[2];
    float Weights[2] = {1, 0};

    // Makes `next` source 0. The old one becomes source 1 and goes on from the pose that was shown, so that no body
    // jumps. If it was never shown, it is dropped.
    void Push(ClipSource next);

    static void EvaluateAll(); // called by Frame

private:
    struct BoundTracks // finds the tracks of a clip by bone
    {
        const AnimationClip* clip = nullptr;
        std::array<int8_t, Skeleton::MaxBones> trackOfBone; // -1 = none
    };
    struct PoseDifference // difference of a bone's shown pose from the clip's
    {
        glm::quat rotation;
        glm::vec3 offset;
    };
    void Bind(size_t source);
    void UpdatePose(); // any thread
    void ReadPose(size_t source, const AnimationClip::SampleTime& time, size_t bone, glm::quat& rotation,
                  glm::vec3& offset) const;

    Ref<BoneAnimator> _output;
    BoneAnimator* _body = nullptr; // the output, while the graph is evaluated
    bool _isPlaying = false;
    bool _wasShown = false; // source 0 has been shown
    bool _isAlone = true;   // it was shown without source 1
    BoundTracks _tracks[2]; // of each source
    // Added to source 1, so that a blend that begins during another one begins with the shown pose. One entry per bone;
    // empty = no difference.
    std::vector<PoseDifference> _differences;
};
}
