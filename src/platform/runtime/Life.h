// Lifetimes. Every object that references or subscriptions point at has an ID; a table tells whether it is still alive.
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

// Has an entry for each living object, at the low 20 bits of its ID: the ID while it lives; the ID without its sign
// while its last hooks run (references work, but as an owner it is dead); ~ID until its memory is freed; then 0.
// Untouched pages cost nothing. IDs are negative, count down and skip taken entries, so that none is reused before two
// billion others.
namespace Detail
{
inline constexpr uint32_t LifeMask = (1u << 20) - 1;
extern int32_t LifeTable[LifeMask + 1]; // plain integers: usable before any constructor has run, and at no cost
inline const bool NullIsDead = (LifeTable[0] = 1) != 0; // ID 0, the null reference, is never alive

inline std::atomic_ref<int32_t> LifeOf(int32_t id) { return std::atomic_ref(LifeTable[uint32_t(id) & LifeMask]); }
int32_t NewLife();
[[noreturn]] void ThrowNull();

inline bool Reachable(int32_t id) { return uint32_t(LifeOf(id).load(std::memory_order_relaxed) ^ id) << 1 == 0; }
}

inline bool IsAlive(int32_t id) { return Detail::LifeOf(id).load(std::memory_order_relaxed) == id; } // any thread

// Base of everything that references and owners point at: objects, components, scenes, routines.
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
    if constexpr (requires { owner.Life.Id(); })
        return owner.Life.Id();
    else
        return owner.Id();
}
}
