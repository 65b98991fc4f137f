#include "ui/Motion.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
static constexpr float TimeTolerance = 1e-4f; // seconds; added frame times may fall slightly short of the end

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
    _hasStart = false;
    _time = 0;
    PlayForward();
}

void Motion::PlayForward()
{
    if (!std::exchange(_hasStart, true))
    {
        _startPosition = Host()->LocalPosition();
        _startSize = Rectangle::GetOrAdd(*Host()).Size();
    }
    if (_time >= Length()) _time = 0;
    _direction = 1;
    Apply();
}

void Motion::PlayBackward()
{
    if (!_hasStart) PlayForward(); // stores the start position and size
    _time = Length();
    _direction = -1;
    Apply();
}

void Motion::Deactivated()
{
    if (!_direction) return;
    _time = _direction > 0 ? Length() : 0;
    Apply();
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
    const bool hasEnded = _direction > 0 ? _time + TimeTolerance >= length : _time <= TimeTolerance;
    if (hasEnded) _time = _direction > 0 ? length : 0;
    Apply();
    if (!hasEnded) return;
    _direction = 0;
    Finished();
}

// Applies all steps that have begun, so that the latest one prevails. The first step is always applied.
void Motion::Apply()
{
    float begin = 0;
    for (size_t i = 0; i < Steps.size(); ++i)
    {
        const MotionStep& step = Steps[i];
        begin += step.Delay;
        if (i && _time < begin) return;
        const bool isRunning = _time + TimeTolerance < begin + step.Seconds;
        ApplyStep(step, isRunning ? std::max((_time - begin) / step.Seconds, 0.0f) : 1);
        begin += step.Seconds;
    }
}

void Motion::ApplyStep(const MotionStep& step, float progress)
{
    Object& host = *Host();
    progress = Eased(step.Ease, progress);
    if (step.Alpha.y >= 0)
    {
        auto group = host.Get<Group>();
        if (!group) group = host.Add<Group>();
        group->Alpha = std::lerp(std::max(0.0f, step.Alpha.x), step.Alpha.y, progress);
    }
    if (step.Scale.y >= 0)
        host.SetLocalScale(glm::vec3(std::lerp(std::max(0.0f, step.Scale.x), step.Scale.y, progress)));
    const Rectangle* target = step.TakesTarget && step.Target ? Rectangle::Of(*step.Target) : nullptr;
    if (target)
        MoveToTarget(*target, progress);
    else if (step.From != step.To)
        host.SetLocalPosition(_startPosition + glm::vec3(Interpolate(step.From, step.To, progress), 0));
}

void Motion::MoveToTarget(const Rectangle& target, float progress)
{
    Object& host = *Host();
    const auto parent = host.Parent();
    const glm::vec3 world = target.Host()->PointToWorld(glm::vec3(target.Local().Centre(), 0));
    const glm::vec3 goal = parent ? parent->PointToLocal(world) : world;
    host.SetLocalPosition(glm::mix(_startPosition, goal, progress));
    Rectangle::GetOrAdd(host).SetSize(Interpolate(_startSize, target.Size(), progress));
}
}
