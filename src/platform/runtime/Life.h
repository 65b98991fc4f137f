// Lifetimes. Every object that can be the target of a Ref or the owner of a callback has an ID. A table says which of
// them are alive.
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

// LifeTable has an entry for each object, at the index that the low 20 bits of its ID give:
// - the ID while the object is alive;
// - the ID without its sign bit while its last hooks run: references to it work, but as an owner it is dead;
// - ~ID until its memory is freed;
// - 0 = free.
// IDs are negative, count down and skip taken entries, so that none is used again before two billion others. Memory
// pages of the table that are never touched cost nothing.
namespace Detail
{
inline constexpr uint32_t LifeMask = (1u << 20) - 1;
extern int32_t LifeTable[LifeMask + 1]; // plain integers: usable before any constructor has run, and at no cost
inline const bool NullIsDead = (LifeTable[0] = 1) != 0; // ID 0, the null reference, is never alive

inline std::atomic_ref<int32_t> LifeOf(int32_t id) { return std::atomic_ref(LifeTable[uint32_t(id) & LifeMask]); }
int32_t NewLife();
[[noreturn]] void ThrowNull();

// Returns true while references to the object work. The shift drops the sign bit, in which the entry may differ.
inline bool Reachable(int32_t id) { return uint32_t(LifeOf(id).load(std::memory_order_relaxed) ^ id) << 1 == 0; }
}

inline bool IsAlive(int32_t id) { return Detail::LifeOf(id).load(std::memory_order_relaxed) == id; } // any thread

// Base of everything that a Ref may refer to, or that may own callbacks: objects, components, scenes, routines.
class Referable
{
public:
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;
    int32_t Id() const { return _id; }

protected:
    Referable() = default;
    ~Referable() { Detail::LifeOf(_id).store(0, std::memory_order_relaxed); }
    void Die() // ends all references and subscriptions, before the destructor does
    {
        Detail::LifeOf(_id).store(~_id, std::memory_order_relaxed);
    }
    void OpenForLastHooks() { Detail::LifeOf(_id).store(_id & INT32_MAX, std::memory_order_relaxed); }

private:
    const int32_t _id = Detail::NewLife();
};

// Makes any class an owner of callbacks, which end with it. Declare a member with exactly this name, as the last one,
// so that it is destroyed first: `Lifetime Life;`
class Lifetime final : public Referable
{
};

template<class T>
concept Owner = std::derived_from<T, Referable> || requires(const T& t) {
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
