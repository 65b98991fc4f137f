#include "runtime/Routines.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"

namespace Platform
{
RoutineRun::RoutineRun(Component& owner_, Routine routine)
    : owner(&owner_), next(owner_._routines), root(std::move(routine)), leaf(&root._frame.promise())
{
    if (next) next->previous = this;
    owner->_routines = this;
    leaf->run = this;
    slotIndex = uint32_t(Routines::_slots.size());
    Routines::_slots.push_back({.until = 0, .since = 0, .point = ResumePoint::None, .run = this});
    ++Routines::_waitingCounts[size_t(ResumePoint::None)];
}

void RoutineRun::WaitFor(ResumePoint point, double until, bool (*newKeepWaiting)(void*), void* newCondition)
{
    Routines::Slot& slot = Routines::_slots[slotIndex];
    --Routines::_waitingCounts[size_t(slot.point)];
    ++Routines::_waitingCounts[size_t(point)];
    slot = {.until = until, .since = Routines::_passes[size_t(point)], .point = point, .run = this};
    keepWaiting = newKeepWaiting;
    condition = newCondition;
}

void RoutineRun::RunToNextWait()
{
    running = true;
    for (;;)
    {
        RoutinePromise& p = *leaf;
        if (p.ownerId && !IsAlive(p.ownerId)) // it never goes on; awaiting it throws
        {
            if (p.outer) p.error = std::make_exception_ptr(NullReference());
        }
        else
        {
            p.Frame().resume();
            if (!IsAlive(Id())) break; // it has stopped itself: the part up to this wait was the last
            if (leaf != &p) continue;  // it awaits an inner routine, which starts now
            if (!p.Frame().done())
            {
                running = false;
                return;
            }
        }
        if (!p.outer) break;
        leaf = p.outer;
    }
    running = false;
    if (leaf->error) Guard(owner->Type().name(), [this] { std::rethrow_exception(leaf->error); });
    hasFinished = IsAlive(Id());
    Stop();
}

void RoutineRun::Stop()
{
    if (IsAlive(Id()))
    {
        Die();
        (previous ? previous->next : owner->_routines) = next;
        if (next) next->previous = previous;
    }
    if (!running) Free();
}

void RoutineRun::Free()
{
    running = true; // destructors of its locals may call Stop, which must not free it again
    {
        const Routine frames = std::move(root);
    }
    Routines::Slot& slot = Routines::_slots[slotIndex];
    --Routines::_waitingCounts[size_t(slot.point)];
    slot.run = nullptr;
    slot.point = ResumePoint::None;
    ++Routines::_waitingCounts[size_t(ResumePoint::None)];
    ++Routines::_endedCount;
    const std::vector<RoutineHandle> waiting = std::move(waiters);
    const bool resumesNow = hasFinished;
    delete this;
    for (const RoutineHandle& waiter : waiting)
    {
        if (!waiter) continue; // it has ended meanwhile
        if (resumesNow)
            waiter->Resume();
        else
        {
            // Not inside Stop, but at its next turn, which may come later in the running pass: as if it had waited
            // for longer.
            waiter->WaitFor(ResumePoint::Frame);
            --Routines::_slots[waiter->slotIndex].since;
        }
    }
}

RoutineHandle Routines::Make(Component& owner, Routine routine)
{
    if (!IsAlive(owner.Id())) return {};
    if (owner._object->ActiveInTree()) return *new RoutineRun(owner, std::move(routine));
    Log::Write(LogLevel::Warning, "Start - nothing starts on the inactive object " + owner._object->Name,
               owner.Type().name());
    return {};
}

// Tests the condition that a routine waits for.
static bool KeepsWaiting(RoutineRun& run)
{
    run.running = true; // the condition may stop its own routine, which must not be freed meanwhile
    bool keepsWaiting = false;
    try
    {
        keepsWaiting = run.keepWaiting(run.condition);
    }
    catch (...)
    {
        run.conditionError = std::current_exception(); // the routine goes on, and throws it
    }
    run.running = false;
    return keepsWaiting;
}

void Routines::ResumeDue(ResumePoint point)
{
    if (point != ResumePoint::Frame) ++_passes[size_t(point)]; // BeginFrame has counted that one
    if (!_waitingCounts[size_t(point)]) return;
    const uint32_t pass = _passes[size_t(point)];
    for (size_t i = 0, count = _slots.size(); i < count; ++i)
    {
        const Slot& slot = _slots[i];
        if (slot.point != point || slot.since == pass || slot.until > Clock::Time()) continue;
        RoutineRun& run = *slot.run;
        const bool isOwnerAlive = !run.leaf->ownerId || IsAlive(run.leaf->ownerId);
        if (run.keepWaiting && isOwnerAlive)
        {
            const bool keepsWaiting = KeepsWaiting(run);
            const bool hasStopped = !IsAlive(run.Id()); // by its own condition
            if (hasStopped) run.Free();
            if (hasStopped || keepsWaiting) continue;
        }
        run.Resume();
    }
}

void Routines::RemoveEnded()
{
    if (_endedCount * 2 <= _slots.size()) return; // worth the work only if most have ended
    std::erase_if(_slots, [](const Slot& slot) { return !slot.run; });
    for (uint32_t i = 0; i < _slots.size(); ++i)
        _slots[i].run->slotIndex = i;
    _waitingCounts[size_t(ResumePoint::None)] -= _endedCount;
    _endedCount = 0;
}

RoutineHandle Start(Component& owner, Routine routine)
{
    const RoutineHandle handle = Routines::Make(owner, std::move(routine));
    if (handle) handle->RunToNextWait();
    return handle;
}

void Restart(RoutineHandle& handle, Component& owner, Routine routine)
{
    Stop(handle);
    handle = Routines::Make(owner, std::move(routine));
    if (const RoutineHandle started = handle) started->RunToNextWait(); // a copy: the routine may change `handle`
}

void Stop(RoutineHandle handle)
{
    if (handle) handle->Stop();
}
void StopAll(Component& owner)
{
    while (owner._routines)
        owner._routines->Stop();
}

float RoutinePromise::FrameAwaiter::await_resume() const noexcept { return Clock::Delta(); }
bool RoutinePromise::RealDeadline::KeepWaiting() const { return Clock::RealTime() < time; }
RoutinePromise::PointAwaiter RoutinePromise::await_transform(Seconds wait)
{
    return {*run, ResumePoint::Frame, Clock::Time() + double(wait.seconds)};
}
RoutinePromise::ConditionAwaiter<RoutinePromise::RealDeadline> RoutinePromise::await_transform(RealSeconds wait)
{
    return {.run = *run, .condition = {Clock::RealTime() + double(wait.seconds)}, .testAtOnce = false};
}
}
