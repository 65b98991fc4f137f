#pragma once
#include "runtime/Signal.h"

namespace Platform
{
enum class Phase : uint8_t { Initialization, Presentation };

// The places in a frame that other rooms of the platform fill; the rest of the order stands in Frame::Run.
enum class FrameStep : uint8_t { Input, Triggers, MainQueue, Pointer, Tweens, UiAnimators, AnimationGraphs, Layout, Drawing, Saving, Count };

// What parts of the last frame took, in seconds.
struct FrameTimes
{
    double queue = 0; // work from other threads
    double tasks = 0; // and transfers that are due
    double game = 0;  // updates, tweens, routines
};

class Frame
{
public:
    // Steps the game by this much real time. Everything that happens in a frame happens here, in one order.
    static void Run(double realSeconds);

    static const FrameTimes& Spent() { return _spent; }

    // A fixed place of the frame for a room of the platform, in the order of filling. Fill each once, at start-up.
    static void Fill(FrameStep step, void (*work)());

    // For game code: by order, equal ones as registered. Adding inside the phase is legal.
    template<Owner O, class F> static Token OnPhase(Phase phase, int order, const O& owner, F handler)
    { return PhaseSignal(phase, order).Add(owner, std::move(handler)); }

private:
    static Signal<void()>& PhaseSignal(Phase phase, int order);
    static void RunPhase(Phase phase);
    static void RunStep(FrameStep step);
    static inline FrameTimes _spent;
};
}
