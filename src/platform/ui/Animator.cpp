#include "ui/Animator.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "ui/Group.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace Platform
{
namespace
{
std::vector<Ref<Animator>> running;
}

const bool Animator::IsRegistered = (Frame::AddToStep(FrameStep::UiAnimators, &Animator::Step), true);

void Animator::Created() { Apply(); }
void Animator::Activated() { running.push_back(*this); }
void Animator::Deactivated() { std::erase(running, Ref<Animator>(*this)); }

void Animator::Step()
{
    static std::vector<Ref<Animator>> copy; // `running` may change meanwhile; static to keep its capacity
    copy.assign(running.begin(), running.end());
    for (const auto& animator : copy)
        if (animator) animator->Advance(Clock::Delta());
}

const std::string& Animator::CurrentState() const
{
    static const std::string none;
    return Current() ? Current()->Name : none;
}

float Animator::StateLength() const { return Current() ? Current()->Length : 0; }

bool Animator::Play(std::string_view state)
{
    const auto found = std::ranges::find(States, state, &AnimatorState::Name);
    if (found == States.end())
    {
        Log::Write(LogLevel::Warning, fmt::format("Play({}) - no such state", state), Host()->Name);
        return false;
    }
    _state = size_t(found - States.begin());
    _time = 0;
    _isNew = true;
    Apply();
    return true;
}

bool Animator::SetTrigger(std::string_view name)
{
    for (const AnimatorTrigger& t : Triggers)
        if (t.Name == name && (t.From.empty() || t.From == CurrentState())) return Play(t.To);
    return false;
}

void Animator::Advance(float dt)
{
    if (std::exchange(_isNew, false) || !Current()) return;
    constexpr float Tolerance = 1e-4f; // seconds; added frame times may fall slightly short of the end
    _time += dt;
    const bool hasEnded = _time + Tolerance >= StateLength();
    if (hasEnded && !Current()->Next.empty())
    {
        Play(std::string(Current()->Next));
        _isNew = false; // this frame has shown its start
    }
    else
        Apply();
    if (_time < StateLength()) Clock::KeepSmooth();
}

void Animator::Apply() const
{
    const AnimatorState* state = Current();
    if (!state) return;
    const float progress = state->Length > 0 ? std::min(_time / state->Length, 1.0f) : 1;
    Object& host = *Host();
    if (state->Scale.y >= 0)
        host.SetLocalScale(glm::vec3(std::lerp(std::max(0.0f, state->Scale.x), state->Scale.y, progress)));
    if (state->Alpha.y < 0) return;
    auto group = host.Get<Group>();
    if (!group) group = host.Add<Group>();
    group->Alpha = std::lerp(std::max(0.0f, state->Alpha.x), state->Alpha.y, progress);
}
}
