#pragma once
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <new>
#include <optional>
#include <type_traits>
#include <utility>

namespace Platform
{
struct JobHandle
{
    uint32_t index = 0, generation = 0; // a default handle counts as done
};

// Runs data-parallel work on all cores: `fn(begin, end)` for pieces of [0, count), each with up to `batch` indices. The
// job begins when those in `after` have ended, and may go on after the frame's end. It may use only data that no other
// job and no game code uses meanwhile. Memory is allocated only for more jobs at once than ever before.
class Jobs
{
public:
    template<class F>
    static JobHandle For(size_t count, size_t batch, F fn, std::initializer_list<JobHandle> after = {})
    {
        static_assert(sizeof(F) <= MaxFunctionSize && std::is_nothrow_move_constructible_v<F>,
                      "a job holds at most 128 bytes: pass pointers");
        return Schedule(count, batch, after, &fn,
                        {.move = [](void* to, void* from) { new (to) F(std::move(*static_cast<F*>(from))); },
                         .run = [](void* f, size_t begin, size_t end) { (*static_cast<F*>(f))(begin, end); },
                         .end = [](void* f) { static_cast<F*>(f)->~F(); }});
    }
    static void Complete(JobHandle job); // this thread helps until the job is done
    static bool IsDone(JobHandle job);
    // 0 = everything runs inside Complete; nullopt = as many as suit the machine, which is the default.
    static void SetWorkers(std::optional<unsigned> count);

    static constexpr size_t MaxFunctionSize = 128; // bytes
    struct Calls                                   // operations on a function object whose type is unknown
    {
        void (*move)(void* to, void* from);
        void (*run)(void* f, size_t begin, size_t end);
        void (*end)(void* f);
    };

private:
    static JobHandle Schedule(size_t count, size_t batch, std::initializer_list<JobHandle> after, void* fn,
                              Calls calls);
};
}
