#pragma once
#include "core/Log.h"
#include "runtime/Pool.h"

namespace VuriZaz
{
// Long work on the main thread, cut into steps that leave the frame its time:
//
//     for (const Tile& tile : tiles) { Build(tile); co_await Async::Step(); }
//
// All steps of a frame share one budget. What it doesn't cover waits for the next frame, behind who is waiting already. For
// anything else a routine or task waits for, the runtime has words.
class Async
{
public:
    static Task<> Step(); // main thread

    static inline double ExecutionTimePerFrame = 0.025; // seconds
    static inline bool ThrottleGameLoopExecutionTime = true;
    static size_t Waiting() { return _waiting.size(); }

private:
    static void Pass();
    static inline std::vector<TaskSource<>> _waiting, _running;
};

// The body for each element on pool threads; ends when all are done. One that fails is logged and counts as done.
template<class T, class Body> Task<> ParallelForEach(std::vector<T> elements, Body body)
{
    std::vector<Task<>> running;
    for (T& element : elements)
        running.push_back(Pool::Run([element = std::move(element), body]() mutable { Guard("ParallelForEach", [&] { body(element); }); }));
    for (const Task<>& one : running) co_await one;
}
}
