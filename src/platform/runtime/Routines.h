#pragma once
#include "runtime/Routine.h"

namespace Platform
{
// All started routines, in the order of their start. A pass reads only the slots until one is due.
class Routines
{
public:
    // Routines that start to wait after this call wait for the next frame.
    static void BeginFrame() { ++_passes[size_t(Point::Frame)]; }
    static void Pass(Point point);
    static void Pack(); // between frames

private:
    friend struct RoutineRun;
    friend RoutineHandle Start(Component&, Routine);
    friend void Restart(RoutineHandle&, Component&, Routine);
    struct Slot
    {
        double until;
        uint32_t since; // the pass in which it began to wait
        Point point;
        RoutineRun* run;
    };
    static RoutineHandle Make(Component& owner, Routine routine);
    static inline std::vector<Slot> _slots;
    static inline size_t _gone = 0;
    static inline size_t _waiting[4] = {};
    static inline uint32_t _passes[4] = {};
};
}
