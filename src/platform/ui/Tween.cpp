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
    int32_t target;
    std::function<void(float)> step;
    float seconds, time = 0;
    uint32_t frame = Clock::Frame(); // the frame in which it began; it moves from the next one on
    Ease ease = Ease::Out;
    bool real = false, running = true, waiting = false;
    int32_t doneOwner = 0;
    std::function<void()> done;
    std::function<void(bool)> next; // tells its sequence: true = ended, false = killed or its target was destroyed

    void Advance()
    {
        if (waiting || frame == Clock::Frame()) return;
        time += real ? Clock::UnscaledDelta() : Clock::Delta();
        if (time < 0) return;
        // Added frame times may fall slightly short of the end.
        const float share = time + 1e-4f < seconds ? time / seconds : 1;
        if (share == 1) running = false;
        Guard("Tween", [&] { step(share < 1 ? Eased(ease, share) : 1); });
        if (share < 1) return;
        if (done && IsAlive(doneOwner)) Guard("Tween", done);
        TellSequence(true);
    }

    void End()
    {
        running = false;
        TellSequence(false);
    }
    void TellSequence(bool ended)
    {
        if (const auto tell = std::exchange(next, {})) tell(ended);
    }
};

float Eased(Ease ease, float t)
{
    const float back = 1 - t;
    switch (ease)
    {
    case Ease::Linear: return t;
    case Ease::In: return t * t;
    case Ease::Out: return 1 - back * back;
    case Ease::InOut: return t < 0.5f ? 2 * t * t : 1 - 2 * back * back;
    case Ease::Back: return 1 + 2.7f * -back * back * back + 1.7f * back * back; // a little past the goal and back
    case Ease::Bounce: return 1 - std::abs(std::cos(t * 7.854f)) * back * back;
    }
    return t;
}

Colour Between(Colour from, Colour to, float share)
{
    const auto mix = [&](uint8_t a, uint8_t b) {
        return uint8_t(std::clamp(std::lround(Between(float(a), float(b), share)), 0l, 255l));
    };
    return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

const bool Tween::Filled = (Frame::Fill(FrameStep::Tweens, &Tween::Step), true);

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
    Tween made;
    made._state = std::make_shared<State>(target, std::move(step), seconds);
    All().push_back(made._state);
    return made;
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
    _state->real = true;
    return *this;
}

Tween& Tween::AtEnd(int32_t owner, std::function<void()> done)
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

void Tween::KillOf(int32_t target)
{
    for (const auto& tween : All())
        if (tween->target == target) tween->End();
}

Sequence::Line& Sequence::Existing()
{
    if (!_line) _line = std::make_shared<Line>();
    return *_line;
}

Sequence& Sequence::Append(Tween tween)
{
    tween._state->waiting = true;
    Existing().tweens.push_back(std::move(tween));
    return *this;
}

void Sequence::Play()
{
    if (!std::exchange(Existing().running, true)) Advance(_line);
}

void Sequence::Kill()
{
    if (!_line) return;
    _line->running = false;
    for (const Tween& tween : _line->tweens)
        tween.Kill();
}

void Sequence::Advance(const std::shared_ptr<Line>& line)
{
    if (!line->running) return;
    if (line->next == line->tweens.size())
    {
        line->running = false;
        if (line->done && IsAlive(line->owner)) Guard("Sequence", line->done);
        return;
    }
    Tween::State& tween = *line->tweens[line->next++]._state;
    tween.waiting = false;
    tween.frame = Clock::Frame();
    tween.next = [line](bool ended) {
        if (ended)
            Advance(line);
        else
            line->running = false;
    };
}
}
