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
    explicit ClipSource(Asset<AnimationClip> played, float times = 1)
        : clip(std::move(played)), speed(times), isValid(true)
    {
    }

    Asset<AnimationClip> clip; // without one the body is at rest
    double time = 0;           // seconds
    float speed = 1;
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

    // The inputs of the mixer; an invalid source doesn't count.
    ClipSource Sources[2];
    float Weights[2] = {1, 0};

    // Makes `next` source 0. The old one becomes source 1 and goes on from the pose that was shown, so that no body
    // jumps. If it was never shown, it is dropped.
    void Push(ClipSource next);

    static void EvaluateAll(); // called by Frame

private:
    struct Track // track of a clip for each bone, -1 = none
    {
        const AnimationClip* clip = nullptr;
        std::array<int8_t, Skeleton::MostBones> of;
    };
    struct Bend // difference of a bone's shown pose from the clip's
    {
        glm::quat turn;
        glm::vec3 move;
    };
    void Bind(size_t source);
    void Pose(); // any thread
    void Sample(size_t source, const AnimationClip::Sample& at, size_t bone, glm::quat& turn, glm::vec3& move) const;

    Ref<BoneAnimator> _output;
    BoneAnimator* _body = nullptr; // while it is evaluated
    bool _isPlaying = false;
    bool _wasShown = false, _isAlone = true; // source 0 was shown; it was shown without source 1
    Track _tracks[2];
    std::vector<Bend> _bends; // of source 1; empty = none
};
}
