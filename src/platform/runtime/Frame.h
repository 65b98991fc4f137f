#pragma once
#include "runtime/Signal.h"

namespace Platform
{
enum class Phase : uint8_t { Initialization, Presentation };

// Points in the frame at which other modules of the platform do their work. Frame::Run shows the whole order.
enum class FrameStep : uint8_t {
    Input,
    Triggers,
    MainQueue, // right after the queue's actions and due delays
    Pointer,
    Tweens,
    UiAnimators,
    AnimationGraphs,
    Layout,
    Labels,
    Drawing,
    Saving, // and other work after the last hooks, at the end of the frame
    Count
};

// Real seconds that parts of the last frame took.
struct FrameTimes
{
    double queue = 0; // actions from other threads
    double tasks = 0; // due delays and transfers
    double game = 0;  // updates, tweens, routines
};

class Frame
{
public:
    // Runs one frame, which lasts this long in real time. Everything that happens in a frame happens here, in a fixed
    // order.
    static void Run(double realSeconds);

    static const FrameTimes& Spent() { return _spent; }

    // Lets `function` run in this step of each frame, after those that were added earlier. Call it at start-up; adding
    // a function again has no effect.
    static void AddToStep(FrameStep step, void (*function)());

    // For game code: calls the handler in this phase of each frame. Lower orders run first, equal ones as registered. A
    // handler may add others, also during the phase.
    template<Owner O, class F> static Token OnPhase(Phase phase, int order, const O& owner, F handler)
    {
        return PhaseSignal(phase, order).Add(owner, std::move(handler));
    }

private:
    static Signal<void()>& PhaseSignal(Phase phase, int order);
    static void RunPhase(Phase phase);
    static void RunStep(FrameStep step);
    static inline FrameTimes _spent;
};
}
