#pragma once
#include "animation/AnimationClip.h"
#include "animation/BoneAnimator.h"
#include <functional>

namespace Platform
{
// A clip that is played. Its time runs on past the clip's length; the pose stays the last one, or goes round if the clip loops.
struct ClipSource
{
    ClipSource() = default; // not valid: there is none
    explicit ClipSource(Asset<AnimationClip> played, float times = 1) : clip(std::move(played)), speed(times), isValid(true) {}

    Asset<AnimationClip> clip; // without one the body is at rest
    double time = 0;           // seconds
    float speed = 1;
    bool isValid = false;
};

// What moves an animator: two clips in a mixer. While it plays it is evaluated once a frame: the preparation, then the sources
// advance by the frame's time and their speed, then the pose. Stopped, it holds pose and time.
class AnimationGraph
{
public:
    explicit AnimationGraph(Ref<BoneAnimator> output);
    AnimationGraph(const AnimationGraph&) = delete;
    ~AnimationGraph();

    Ref<BoneAnimator> Output() const { return _output; }
    void Play() { _isPlaying = true; }
    void Stop() { _isPlaying = false; } // inside the preparation: after this evaluation
    bool IsPlaying() const { return _isPlaying; }

    std::function<void(float dt)> Prepare; // may change sources and weights

    // The inputs of the mixer; one without a valid source counts nothing.
    ClipSource Sources[2];
    float Weights[2] = {1, 0};

    // The next one becomes source 0, which becomes source 1 and goes on from the pose that was shown, so that no body jumps. What
    // nobody has seen yet is forgotten.
    void Push(ClipSource next);

    static void EvaluateAll(); // the frame does

private:
    struct Track // of a clip, for each bone; -1: none
    {
        const AnimationClip* clip = nullptr;
        std::array<int8_t, Skeleton::MostBones> of;
    };
    struct Bend // of a bone, against what the clip says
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
    bool _wasShown = false, _isAlone = true; // source 0, the latter without the other
    Track _tracks[2];
    std::vector<Bend> _bends; // of source 1; empty: none
};
}
