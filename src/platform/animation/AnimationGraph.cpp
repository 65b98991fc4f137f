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

glm::quat Blend(glm::quat a, glm::quat b, float share)
{
    return glm::normalize(a * (1 - share) + b * (glm::dot(a, b) < 0 ? -share : share));
}
}

AnimationGraph::AnimationGraph(Ref<BoneAnimator> output) : _output(output)
{
    Frame::Fill(FrameStep::AnimationGraphs, &EvaluateAll);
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
    for (size_t i = 0; i < playing.size(); ++i)
        if (playing[i]->Prepare) Guard("AnimationGraph", [&] { playing[i]->Prepare(dt); });

    // `Prepare` may destroy others.
    std::erase_if(playing, [](const AnimationGraph* graph) { return !graph || !graph->_output; });
    for (AnimationGraph* graph : playing)
    {
        for (ClipSource& source : graph->Sources)
            source.time += double(dt) * double(source.speed);
        graph->_body = graph->_output.Get();
        graph->Bind(0);
        graph->Bind(1);
    }
    Jobs::Complete(Jobs::For(playing.size(), 8, [](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            if (playing[i]->_body->IsPosed) playing[i]->Pose();
    }));
    for (AnimationGraph* graph : playing)
        if (graph->_body->IsPosed) graph->_body->MoveObjects();
    std::erase(graphs, nullptr);
}

void AnimationGraph::Bind(size_t source)
{
    const AnimationClip* clip = Sources[source].clip.Get();
    Track& track = _tracks[source];
    if (clip && track.clip != clip) clip->Bind(_body->Bones(), track.of);
    track.clip = clip;
}

void AnimationGraph::Push(ClipSource next)
{
    if (!std::exchange(_wasShown, false)) return void(Sources[0] = std::move(next));
    _bends.clear();
    if (!_isAlone && _output)
    {
        _body = _output.Get();
        Bind(0);
        const AnimationClip::Sample at =
            _tracks[0].clip ? _tracks[0].clip->At(Sources[0].time) : AnimationClip::Sample{};
        for (size_t bone = 0; bone < _body->_turns.size(); ++bone)
        {
            glm::quat turn;
            glm::vec3 move;
            Sample(0, at, bone, turn, move);
            _bends.push_back({_body->_turns[bone] * glm::inverse(turn), _body->_moves[bone] - move});
        }
    }
    Sources[1] = std::move(Sources[0]);
    _tracks[1] = _tracks[0];
    Sources[0] = std::move(next);
    _isAlone = false;
}

void AnimationGraph::Sample(size_t source, const AnimationClip::Sample& at, size_t bone, glm::quat& turn,
                            glm::vec3& move) const
{
    turn = _body->Bones().bones[bone].rotation;
    move = glm::vec3(0);
    const Track& tracks = _tracks[source];
    if (const int track = tracks.clip ? tracks.of[bone] : -1; track >= 0)
        tracks.clip->Read(size_t(track), at, turn, move);
}

void AnimationGraph::Pose()
{
    const float all = Weights[0] + Weights[1];
    if (!Sources[0].isValid || !(all > 0)) return;
    _wasShown = true;
    // Without an old source the new pose is shown at once, for example after mounting.
    const float other = Sources[1].isValid ? Weights[1] / all : 0;
    _isAlone = other < 0.001f;
    AnimationClip::Sample at[2];
    for (size_t i = 0; i < 2; ++i)
        if (_tracks[i].clip) at[i] = _tracks[i].clip->At(Sources[i].time);
    for (size_t bone = 0; bone < _body->_turns.size(); ++bone)
    {
        glm::quat &turn = _body->_turns[bone], before;
        glm::vec3 &move = _body->_moves[bone], moveBefore;
        if (other < 0.999f) Sample(0, at[0], bone, turn, move);
        if (_isAlone) continue;
        Sample(1, at[1], bone, before, moveBefore);
        if (!_bends.empty())
        {
            before = _bends[bone].turn * before;
            moveBefore += _bends[bone].move;
        }
        turn = other < 0.999f ? Blend(turn, before, other) : before;
        move = other < 0.999f ? glm::mix(move, moveBefore, other) : moveBefore;
    }
    _body->Settle();
}
}
