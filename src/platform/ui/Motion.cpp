#include "ui/Motion.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
float Motion::Length() const
{
    float length = 0;
    for (const MotionStep& step : Steps)
        length += step.Delay + step.Seconds;
    return length;
}

void Motion::Activated()
{
    if (PlayWhenShown) Play();
}

void Motion::Play()
{
    _begun = false;
    _time = 0;
    PlayForward();
}

void Motion::PlayForward()
{
    if (!std::exchange(_begun, true))
    {
        _start = Host()->LocalPosition();
        _startSize = Rectangle::GetOrAdd(*Host()).Size();
    }
    if (_time >= Length()) _time = 0;
    _direction = 1;
    Show();
}

void Motion::PlayBackward()
{
    if (!_begun) PlayForward();
    _time = Length();
    _direction = -1;
    Show();
}

void Motion::Deactivated()
{
    if (!_direction) return;
    _time = _direction > 0 ? Length() : 0;
    Show();
    _direction = 0;
}

bool Motion::SetTarget(Ref<Object> rectangle)
{
    if (Steps.empty() || !Steps.front().TakesTarget)
    {
        Log::Write(LogLevel::Error, "SetTarget - the first step takes no target", Host()->Name);
        return false;
    }
    Steps.front().Target = rectangle;
    return true;
}

void Motion::LateUpdate(float dt)
{
    if (!_direction) return;
    Clock::KeepSmooth();
    _time += float(_direction) * (RealTime ? Clock::UnscaledDelta() : dt);
    const float length = Length();
    const bool ended = _direction > 0 ? _time + 1e-4f >= length : _time <= 1e-4f;
    if (ended) _time = _direction > 0 ? length : 0;
    Show();
    if (!ended) return;
    _direction = 0;
    Finished();
}

// Applies all steps that have begun, so that the latest one prevails. The first step is always applied.
void Motion::Show()
{
    float begin = 0;
    for (size_t i = 0; i < Steps.size(); ++i)
    {
        const MotionStep& step = Steps[i];
        begin += step.Delay;
        if (i && _time < begin) return;
        ShowStep(step, _time + 1e-4f < begin + step.Seconds ? std::max((_time - begin) / step.Seconds, 0.0f) : 1);
        begin += step.Seconds;
    }
}

void Motion::ShowStep(const MotionStep& step, float share)
{
    Object& host = *Host();
    const float eased = Eased(step.Ease, share);
    if (step.Alpha.y >= 0)
    {
        auto group = host.Get<Group>();
        if (!group) group = host.Add<Group>();
        group->Alpha = std::lerp(std::max(0.0f, step.Alpha.x), step.Alpha.y, eased);
    }
    if (step.Scale.y >= 0) host.SetLocalScale(glm::vec3(std::lerp(std::max(0.0f, step.Scale.x), step.Scale.y, eased)));
    if (const Rectangle* target = step.TakesTarget && step.Target ? Rectangle::Of(*step.Target) : nullptr)
    {
        const glm::vec3 goal = target->Host()->PointToWorld(glm::vec3(target->Local().Centre(), 0));
        const auto parent = host.Parent();
        host.SetLocalPosition(glm::mix(_start, parent ? parent->PointToLocal(goal) : goal, eased));
        Rectangle::GetOrAdd(host).SetSize(Between(_startSize, target->Size(), eased));
    }
    else if (step.From != step.To)
        host.SetLocalPosition(_start + glm::vec3(Between(step.From, step.To, eased), 0));
}
}
