#pragma once
#include "drawing/Shapes.h"
#include "runtime/Enumeration.h"
#include "runtime/Life.h"
#include <functional>
#include <glm/common.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <utility>
#include <vector>

namespace Platform
{
ENUMERATION(Ease, uint8_t, Linear, In, Out, InOut, Back, Bounce)
float Eased(Ease ease, float progress); // 0 returns 0 and 1 returns 1

inline float Interpolate(float from, float to, float progress) { return from + (to - from) * progress; }
inline glm::vec2 Interpolate(glm::vec2 from, glm::vec2 to, float progress) { return glm::mix(from, to, progress); }
inline glm::vec3 Interpolate(glm::vec3 from, glm::vec3 to, float progress) { return glm::mix(from, to, progress); }
Colour Interpolate(Colour from, Colour to, float progress);

// Moves a value to a goal. A tween ends when its target is destroyed, but continues while the target is hidden. The
// last value it sets is exactly the goal. This class is a handle: it may be copied, dropped, and used after the tween
// has ended.
class Tween
{
public:
    Tween() = default;

    // Calls `get` when the tween starts to move, and `set` in each frame from then on.
    template<Owner T, class Get, class Set>
    static Tween Run(const T& target, Get get, std::invoke_result_t<Get> goal, float seconds, Set set)
    {
        using Value = std::invoke_result_t<Get>;
        const auto step = [get, set, goal, from = Value{}, hasBegun = false](float progress) mutable {
            if (!std::exchange(hasBegun, true)) from = get();
            set(progress < 1 ? Interpolate(from, goal, progress) : goal);
        };
        return Begin(OwnerId(target), seconds, step);
    }

    Tween& Delay(float seconds);
    Tween& With(Ease ease);
    Tween& OnRealTime(); // also runs while game time stands still
    template<Owner O, class F> Tween& Then(const O& owner, F done) { return SetDone(OwnerId(owner), std::move(done)); }

    void Kill() const; // the value stays as it is, and `done` isn't called
    bool IsRunning() const;
    template<Owner T> static void KillAll(const T& target) { KillAllOf(OwnerId(target)); }

private:
    friend class Sequence;
    struct State;
    static Tween Begin(int32_t target, float seconds, std::function<void(float)> step);
    Tween& SetDone(int32_t owner, std::function<void()> done);
    static void KillAllOf(int32_t target);
    static std::vector<std::shared_ptr<State>>& All();
    static void Step();
    static const bool IsRegistered; // its initialisation registers Step()
    std::shared_ptr<State> _state;
};

// Runs tweens one after the other, each after its own delay. A sequence runs to its end even if the handle is gone.
class Sequence
{
public:
    Sequence() = default;
    Sequence& Append(Tween tween); // a new one, which then waits for its turn
    template<Owner O, class F> Sequence& Then(const O& owner, F done)
    {
        GetSteps().doneOwner = OwnerId(owner);
        GetSteps().done = std::move(done);
        return *this;
    }
    void Play();
    void Kill();
    bool IsRunning() const { return _steps && _steps->running; }

private:
    struct Steps
    {
        std::vector<Tween> tweens;
        std::function<void()> done;
        int32_t doneOwner = 0; // `done` is only called while this owner lives
        size_t next = 0;       // index of the tween that runs next
        bool running = false;
    };
    Steps& GetSteps(); // creates them if they are missing
    static void RunNext(const std::shared_ptr<Steps>& steps);
    std::shared_ptr<Steps> _steps;
};
}
