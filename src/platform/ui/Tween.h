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
float Eased(Ease ease, float share); // 0 returns 0 and 1 returns 1

inline float Between(float from, float to, float share) { return from + (to - from) * share; }
inline glm::vec2 Between(glm::vec2 from, glm::vec2 to, float share) { return glm::mix(from, to, share); }
inline glm::vec3 Between(glm::vec3 from, glm::vec3 to, float share) { return glm::mix(from, to, share); }
Colour Between(Colour from, Colour to, float share);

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
        return Begin(OwnerId(target), seconds, [get, set, goal, from = Value{}, begun = false](float share) mutable {
            if (!std::exchange(begun, true)) from = get();
            set(share < 1 ? Between(from, goal, share) : goal);
        });
    }

    Tween& Delay(float seconds);
    Tween& With(Ease ease);
    Tween& OnRealTime(); // also runs while game time stands still
    template<Owner O, class F> Tween& Then(const O& owner, F done) { return AtEnd(OwnerId(owner), std::move(done)); }

    void Kill() const; // the value stays as it is, and `done` isn't called
    bool IsRunning() const;
    template<Owner T> static void KillAll(const T& target) { KillOf(OwnerId(target)); }

private:
    friend class Sequence;
    struct State;
    static Tween Begin(int32_t target, float seconds, std::function<void(float)> step);
    Tween& AtEnd(int32_t owner, std::function<void()> done);
    static void KillOf(int32_t target);
    static std::vector<std::shared_ptr<State>>& All();
    static void Step();
    static const bool Filled;
    std::shared_ptr<State> _state;
};

// Runs tweens one after the other, each after its own delay. A sequence runs to its end even if the handle is gone.
class Sequence
{
public:
    Sequence() = default;
    Sequence& Append(Tween tween); // it must not have moved yet, and waits for its turn
    template<Owner O, class F> Sequence& Then(const O& owner, F done)
    {
        Existing().owner = OwnerId(owner);
        Existing().done = std::move(done);
        return *this;
    }
    void Play();
    void Kill();
    bool IsRunning() const { return _line && _line->running; }

private:
    struct Line
    {
        std::vector<Tween> tweens;
        std::function<void()> done;
        int32_t owner = 0;
        size_t next = 0;
        bool running = false;
    };
    Line& Existing();
    static void Advance(const std::shared_ptr<Line>& line);
    std::shared_ptr<Line> _line;
};
}
