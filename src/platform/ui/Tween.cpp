#include "ui/Tween.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
struct Tween::State
{
    int32_t target; // ID of the object or component that it belongs to
    std::function<void(float)> step;
    float seconds;
    float time = 0;                  // seconds; negative during the delay
    uint32_t frame = Clock::Frame(); // the frame in which it began; it moves from the next one on
    Ease ease = Ease::Out;
    bool usesRealTime = false, running = true;
    bool waiting = false; // for its turn in a sequence
    int32_t doneOwner = 0;
    std::function<void()> done;
    // Notifies its sequence. False: it was killed, or its target was destroyed.
    std::function<void(bool hasReachedGoal)> ended;

    void Advance()
    {
        constexpr float Tolerance = 1e-4f; // seconds; added frame times may fall slightly short of the end
        if (waiting || frame == Clock::Frame()) return;
        time += usesRealTime ? Clock::UnscaledDelta() : Clock::Delta();
        if (time < 0) return;
        const bool isAtGoal = time + Tolerance >= seconds;
        if (isAtGoal) running = false;
        Guard("Tween", [&] { step(isAtGoal ? 1 : Eased(ease, time / seconds)); });
        if (!isAtGoal) return;
        if (done && IsAlive(doneOwner)) Guard("Tween", done);
        NotifySequence(true);
    }

    void End()
    {
        running = false;
        NotifySequence(false);
    }
    void NotifySequence(bool hasReachedGoal)
    {
        if (const auto notify = std::exchange(ended, {})) notify(hasReachedGoal);
    }
};

float Eased(Ease ease, float progress)
{
    const float rest = 1 - progress;
    switch (ease)
    {
    case Ease::Linear: return progress;
    case Ease::In: return progress * progress;
    case Ease::Out: return 1 - rest * rest;
    case Ease::InOut: return progress < 0.5f ? 2 * progress * progress : 1 - 2 * rest * rest;
    case Ease::Back: return 1 + 2.7f * -rest * rest * rest + 1.7f * rest * rest; // a little past the goal and back
    case Ease::Bounce: return 1 - std::abs(std::cos(progress * 7.854f)) * rest * rest; // 2.5 pi: three bounces
    }
    return progress;
}

Colour Interpolate(Colour from, Colour to, float progress)
{
    const auto mix = [&](uint8_t a, uint8_t b) {
        return uint8_t(std::clamp(std::lround(Interpolate(float(a), float(b), progress)), 0l, 255l));
    };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

const bool Tween::IsRegistered = (Frame::AddToStep(FrameStep::Tweens, &Tween::Step), true);

std::vector<std::shared_ptr<Tween::State>>& Tween::All()
{
    static auto& all = *new std::vector<std::shared_ptr<State>>;
    return all;
}

void Tween::Step()
{
    auto& all = All();
    for (size_t i = 0; i < all.size(); ++i) // a tween that ends may start another
    {
        const auto tween = all[i];
        if (!tween->running) continue;
        Clock::KeepSmooth();
        if (IsAlive(tween->target))
            tween->Advance();
        else
            tween->End();
    }
    std::erase_if(all, [](const auto& tween) { return !tween->running; });
}

Tween Tween::Begin(int32_t target, float seconds, std::function<void(float)> step)
{
    Tween tween;
    tween._state = std::make_shared<State>(target, std::move(step), seconds);
    All().push_back(tween._state);
    return tween;
}

Tween& Tween::Delay(float seconds)
{
    _state->time = -seconds;
    return *this;
}

Tween& Tween::With(Ease ease)
{
    _state->ease = ease;
    return *this;
}

Tween& Tween::OnRealTime()
{
    _state->usesRealTime = true;
    return *this;
}

Tween& Tween::SetDone(int32_t owner, std::function<void()> done)
{
    _state->doneOwner = owner;
    _state->done = std::move(done);
    return *this;
}

void Tween::Kill() const
{
    if (_state) _state->End();
}

bool Tween::IsRunning() const { return _state && _state->running && IsAlive(_state->target); }

void Tween::KillAllOf(int32_t target)
{
    for (const auto& tween : All())
        if (tween->target == target) tween->End();
}

Sequence::Steps& Sequence::GetSteps()
{
    if (!_steps) _steps = std::make_shared<Steps>();
    return *_steps;
}

Sequence& Sequence::Append(Tween tween)
{
    tween._state->waiting = true;
    GetSteps().tweens.push_back(std::move(tween));
    return *this;
}

void Sequence::Play()
{
    if (!std::exchange(GetSteps().running, true)) RunNext(_steps);
}

void Sequence::Kill()
{
    if (!_steps) return;
    _steps->running = false;
    for (const Tween& tween : _steps->tweens)
        tween.Kill();
}

void Sequence::RunNext(const std::shared_ptr<Steps>& steps)
{
    if (!steps->running) return;
    if (steps->next == steps->tweens.size())
    {
        steps->running = false;
        if (steps->done && IsAlive(steps->doneOwner)) Guard("Sequence", steps->done);
        return;
    }
    Tween::State& tween = *steps->tweens[steps->next++]._state;
    tween.waiting = false;
    tween.frame = Clock::Frame();
    tween.ended = [steps](bool hasReachedGoal) {
        if (hasReachedGoal)
            RunNext(steps);
        else
            steps->running = false;
    };
}
}
