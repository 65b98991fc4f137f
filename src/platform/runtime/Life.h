// Who is alive. Every living thing has an id; a reference or a subscription asks the table whether it still counts.
#pragma once
#include <atomic>
#include <concepts>
#include <cstdint>
#include <stdexcept>

namespace Platform
{
struct NullReference : std::runtime_error
{
    NullReference() : std::runtime_error("Null reference") {}
};

// One word per living thing, at the low 20 bits of its id: the id while it lives; the id without its sign while its
// last hooks run (references work, as an owner it is dead); ~id until its memory goes; then 0. Untouched pages cost
// nothing. Ids are negative, count down and skip taken words, so none comes back while somebody may remember it.
namespace Detail
{
inline constexpr uint32_t LifeMask = (1u << 20) - 1;
extern int32_t LifeTable[LifeMask + 1]; // plain numbers: they are there before any source starts, and cost it nothing
inline const bool NullIsDead = (LifeTable[0] = 1) != 0;

inline std::atomic_ref<int32_t> LifeOf(int32_t id) { return std::atomic_ref(LifeTable[uint32_t(id) & LifeMask]); }
int32_t NewLife();
[[noreturn]] void ThrowNull();

inline bool Reachable(int32_t id) { return uint32_t(LifeOf(id).load(std::memory_order_relaxed) ^ id) << 1 == 0; }
}

inline bool IsAlive(int32_t id) { return Detail::LifeOf(id).load(std::memory_order_relaxed) == id; } // any thread

// What references and owners point at: objects, components, scenes, routines.
class Living
{
public:
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;
    int32_t Id() const { return _id; }

protected:
    Living() = default;
    ~Living() { Detail::LifeOf(_id).store(0, std::memory_order_relaxed); }
    void Die() { Detail::LifeOf(_id).store(~_id, std::memory_order_relaxed); }
    void OpenForLastHooks() { Detail::LifeOf(_id).store(_id & INT32_MAX, std::memory_order_relaxed); }

private:
    const int32_t _id = Detail::NewLife();
};

// Makes any class an owner of callbacks. Declare it last, so that it dies first: `Lifetime Life;`
class Lifetime final : public Living
{
};

template<class T>
concept Owner = std::derived_from<T, Living> || requires(const T& t) {
    { t.Life } -> std::same_as<const Lifetime&>;
};

template<class T> int32_t OwnerId(const T& owner)
{
    if constexpr (requires { owner.Life.Id(); }) return owner.Life.Id();
    else return owner.Id();
}
}
