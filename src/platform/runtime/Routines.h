#pragma once
#include "runtime/Routine.h"

namespace Platform
{
// All started routines, in the order of their start.
class Routines
{
public:
    // Routines that start to wait for ResumePoint::Frame after this call go on in the next frame.
    static void BeginFrame() { ++_passes[size_t(ResumePoint::Frame)]; }
    static void ResumeDue(ResumePoint point); // one pass: resumes the routines that wait for this point and are due
    static void RemoveEnded();                // closes the gaps of ended routines; only between passes

private:
    friend struct RoutineRun;
    friend RoutineHandle Start(Component&, Routine);
    friend void Restart(RoutineHandle&, Component&, Routine);
    struct Slot // what a pass must read of a routine that isn't due
    {
        double until;   // game time, seconds
        uint32_t since; // number of the pass in which it began to wait
        ResumePoint point;
        RoutineRun* run; // null once it has ended
    };
    static constexpr size_t PointCount = 4;                       // of ResumePoint
    static RoutineHandle Make(Component& owner, Routine routine); // null if nothing may start
    static inline std::vector<Slot> _slots;
    static inline size_t _endedCount = 0;                 // slots without a routine
    static inline size_t _waitingCounts[PointCount] = {}; // slots by point
    static inline uint32_t _passes[PointCount] = {};      // number of the latest pass of each point
};
}
