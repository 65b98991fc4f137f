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

const bool Animator::Filled = (Frame::Fill(FrameStep::UiAnimators, &Animator::Step), true);

void Animator::Created() { Show(); }
void Animator::Activated() { running.push_back(*this); }
void Animator::Deactivated() { std::erase(running, Ref<Animator>(*this)); }

void Animator::Step()
{
    static std::vector<Ref<Animator>> now; // static to keep its capacity
    now.assign(running.begin(), running.end());
    for (const auto& animator : now)
        if (animator) animator->Advance(Clock::Delta());
}

const std::string& Animator::CurrentState() const
{
    static const std::string none;
    return Now() ? Now()->Name : none;
}

float Animator::StateLength() const { return Now() ? Now()->Length : 0; }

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
    _fresh = true;
    Show();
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
    if (std::exchange(_fresh, false) || !Now()) return;
    const float length = StateLength();
    _time += dt;
    if (_time + 1e-4f >= length && !Now()->Next.empty())
        Play(std::string(Now()->Next));
    else
        Show();
    if (_time < StateLength()) Clock::KeepSmooth();
}

void Animator::Show() const
{
    const AnimatorState* state = Now();
    if (!state) return;
    const float share = state->Length > 0 ? std::min(_time / state->Length, 1.0f) : 1;
    Object& host = *Host();
    if (state->Scale.y >= 0)
        host.SetLocalScale(glm::vec3(std::lerp(std::max(0.0f, state->Scale.x), state->Scale.y, share)));
    if (state->Alpha.y < 0) return;
    auto group = host.Get<Group>();
    if (!group) group = host.Add<Group>();
    group->Alpha = std::lerp(std::max(0.0f, state->Alpha.x), state->Alpha.y, share);
}
}
