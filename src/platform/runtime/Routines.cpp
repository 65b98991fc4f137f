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
    place = uint32_t(Routines::_slots.size());
    Routines::_slots.push_back({0, 0, Point::Elsewhere, this});
    ++Routines::_waiting[size_t(Point::Elsewhere)];
}

void RoutineRun::WaitFor(Point point, double until, bool (*check)(void*), void* what)
{
    Routines::Slot& slot = Routines::_slots[place];
    --Routines::_waiting[size_t(slot.point)];
    ++Routines::_waiting[size_t(point)];
    slot = {until, Routines::_passes[size_t(point)], point, this};
    test = check;
    tested = what;
}

void RoutineRun::Go()
{
    running = true;
    for (;;)
    {
        RoutinePromise& p = *leaf;
        if (p.self && !IsAlive(p.self)) // the object whose member function it is has died
        {
            if (p.outer) p.error = std::make_exception_ptr(NullReference());
        }
        else
        {
            p.Frame().resume();
            if (!IsAlive(Id())) break; // stopped from inside: this part was the last
            if (leaf != &p) continue;  // an inner routine starts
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
    endedItself = IsAlive(Id());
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
    Routines::Slot& slot = Routines::_slots[place];
    --Routines::_waiting[size_t(slot.point)];
    slot.run = nullptr;
    slot.point = Point::Elsewhere;
    ++Routines::_waiting[size_t(Point::Elsewhere)];
    ++Routines::_gone;
    const std::vector<RoutineHandle> waiting = std::move(waiters);
    const bool now = endedItself;
    delete this;
    for (const RoutineHandle& w : waiting)
        if (w && now)
            w->Wake();
        else if (w)
        {
            // Resumes in the next pass, not inside Stop.
            w->WaitFor(Point::Frame);
            --Routines::_slots[w->place].since;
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

void Routines::Pass(Point point)
{
    if (point != Point::Frame) ++_passes[size_t(point)];
    if (!_waiting[size_t(point)]) return;
    const uint32_t pass = _passes[size_t(point)];
    for (size_t i = 0, count = _slots.size(); i < count; ++i)
    {
        const Slot& slot = _slots[i];
        if (slot.point != point || slot.since == pass || slot.until > Clock::Time()) continue;
        RoutineRun& run = *slot.run;
        if (run.test && (!run.leaf->self || IsAlive(run.leaf->self)))
        {
            run.running = true; // the test may stop its own routine
            bool wait = false;
            try
            {
                wait = run.test(run.tested);
            }
            catch (...)
            {
                run.failed = std::current_exception();
            }
            run.running = false;
            if (!IsAlive(run.Id()))
            {
                run.Free();
                continue;
            }
            if (wait) continue;
        }
        run.Wake();
    }
}

void Routines::Pack()
{
    if (_gone * 2 <= _slots.size()) return;
    std::erase_if(_slots, [](const Slot& slot) { return !slot.run; });
    for (uint32_t i = 0; i < _slots.size(); ++i)
        _slots[i].run->place = i;
    _waiting[size_t(Point::Elsewhere)] -= _gone;
    _gone = 0;
}

RoutineHandle Start(Component& owner, Routine routine)
{
    const RoutineHandle handle = Routines::Make(owner, std::move(routine));
    if (handle) handle->Go();
    return handle;
}

void Restart(RoutineHandle& handle, Component& owner, Routine routine)
{
    Stop(handle);
    handle = Routines::Make(owner, std::move(routine));
    if (const RoutineHandle made = handle) made->Go();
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

float RoutinePromise::ForFrame::await_resume() const noexcept { return Clock::Delta(); }
bool RoutinePromise::RealDeadline::KeepWaiting() const { return Clock::RealTime() < time; }
RoutinePromise::AtPoint RoutinePromise::await_transform(Seconds wait)
{
    return {*run, Point::Frame, Clock::Time() + double(wait.seconds)};
}
RoutinePromise::ForCondition<RoutinePromise::RealDeadline> RoutinePromise::await_transform(RealSeconds wait)
{
    return {*run, {Clock::RealTime() + double(wait.seconds)}, false};
}
}
