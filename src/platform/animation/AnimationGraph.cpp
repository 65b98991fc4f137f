#include "animation/AnimationGraph.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Guard.h"
#include "runtime/Jobs.h"

namespace Platform
{
namespace
{
std::vector<AnimationGraph*> graphs; // in order of creation; null for a destroyed one
std::vector<AnimationGraph*> playing;

constexpr size_t GraphsPerJob = 8;

// Weights outside of these count as 0 and 1: that saves reading the other clip.
constexpr float MinWeight = 0.001f, MaxWeight = 0.999f;

// Interpolates from `a` to `b`. A quaternion and its negative are the same rotation: takes the shorter path.
glm::quat Blend(glm::quat a, glm::quat b, float share)
{
    return glm::normalize(a * (1 - share) + b * (glm::dot(a, b) < 0 ? -share : share));
}
}

AnimationGraph::AnimationGraph(Ref<BoneAnimator> output) : _output(output)
{
    Frame::AddToStep(FrameStep::AnimationGraphs, &EvaluateAll);
    graphs.push_back(this);
}

AnimationGraph::~AnimationGraph()
{
    std::ranges::replace(graphs, this, nullptr);
    std::ranges::replace(playing, this, nullptr);
}

void AnimationGraph::EvaluateAll()
{
    playing.clear();
    for (AnimationGraph* graph : graphs)
        if (graph && graph->_isPlaying && graph->_output) playing.push_back(graph);

    const float dt = Clock::Delta();
    // `Prepare` may destroy graphs and their outputs.
    for (size_t i = 0; i < playing.size(); ++i)
        if (playing[i] && playing[i]->Prepare) Guard("AnimationGraph", [&] { playing[i]->Prepare(dt); });

    std::erase_if(playing, [](const AnimationGraph* graph) { return !graph || !graph->_output; });
    for (AnimationGraph* graph : playing)
    {
        for (ClipSource& source : graph->Sources)
            source.time += double(dt) * double(source.speed);
        graph->_body = graph->_output.Get();
        graph->Bind(0);
        graph->Bind(1);
    }
    Jobs::Complete(Jobs::For(playing.size(), GraphsPerJob, [](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            if (playing[i]->_body->IsPosed) playing[i]->UpdatePose();
    }));
    for (AnimationGraph* graph : playing)
        if (graph->_body->IsPosed) graph->_body->MoveObjects();
    std::erase(graphs, nullptr);
}

void AnimationGraph::Bind(size_t source)
{
    const AnimationClip* clip = Sources[source].clip.Get();
    BoundTracks& tracks = _tracks[source];
    if (clip && tracks.clip != clip) clip->Bind(_body->Bones(), tracks.trackOfBone);
    tracks.clip = clip;
}

void AnimationGraph::Push(ClipSource next)
{
    if (!std::exchange(_wasShown, false))
    {
        Sources[0] = std::move(next);
        return;
    }
    _differences.clear();
    if (!_isAlone && _output) // the shown pose is a blend: remembers how it differs from the pose of source 0 alone
    {
        _body = _output.Get();
        Bind(0);
        AnimationClip::SampleTime time;
        if (_tracks[0].clip) time = _tracks[0].clip->At(Sources[0].time);
        for (size_t bone = 0; bone < _body->_rotations.size(); ++bone)
        {
            glm::quat rotation;
            glm::vec3 offset;
            ReadPose(0, time, bone, rotation, offset);
            _differences.push_back({.rotation = _body->_rotations[bone] * glm::inverse(rotation),
                                    .offset = _body->_offsets[bone] - offset});
        }
    }
    Sources[1] = std::move(Sources[0]);
    _tracks[1] = _tracks[0];
    Sources[0] = std::move(next);
    _isAlone = false;
}

void AnimationGraph::ReadPose(size_t source, const AnimationClip::SampleTime& time, size_t bone, glm::quat& rotation,
                              glm::vec3& offset) const
{
    rotation = _body->Bones().bones[bone].rotation;
    offset = glm::vec3(0);
    const BoundTracks& tracks = _tracks[source];
    const int track = tracks.clip ? tracks.trackOfBone[bone] : -1;
    if (track >= 0) tracks.clip->Read(size_t(track), time, rotation, offset);
}

void AnimationGraph::UpdatePose()
{
    const float sum = Weights[0] + Weights[1];
    if (!Sources[0].isValid || !(sum > 0)) return;
    _wasShown = true;
    // Without a previous source the new pose is shown at once, for example after mounting.
    const float previousWeight = Sources[1].isValid ? Weights[1] / sum : 0;
    _isAlone = previousWeight < MinWeight;
    const bool isCurrentVisible = previousWeight < MaxWeight;

    AnimationClip::SampleTime times[2];
    for (size_t i = 0; i < 2; ++i)
        if (_tracks[i].clip) times[i] = _tracks[i].clip->At(Sources[i].time);

    for (size_t bone = 0; bone < _body->_rotations.size(); ++bone)
    {
        glm::quat& rotation = _body->_rotations[bone];
        glm::vec3& offset = _body->_offsets[bone];
        if (isCurrentVisible) ReadPose(0, times[0], bone, rotation, offset);
        if (_isAlone) continue;

        glm::quat previousRotation;
        glm::vec3 previousOffset;
        ReadPose(1, times[1], bone, previousRotation, previousOffset);
        if (!_differences.empty())
        {
            previousRotation = _differences[bone].rotation * previousRotation;
            previousOffset += _differences[bone].offset;
        }
        rotation = isCurrentVisible ? Blend(rotation, previousRotation, previousWeight) : previousRotation;
        offset = isCurrentVisible ? glm::mix(offset, previousOffset, previousWeight) : previousOffset;
    }
    _body->UpdatePoses();
}
}
