#pragma once
#include "runtime/Life.h"
#include <functional>

namespace Platform
{
// A weak reference: null from the moment its target is destroyed. T is an object, a component, or an interface that
// components implement; a forward declaration is enough. Other threads may copy a Ref, but not follow it.
template<class T> class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template<std::derived_from<Referable> U>
        requires std::convertible_to<U*, T*>
    Ref(U& target) : _target(&target), _id(static_cast<const Referable&>(target).Id()) // U may declare another Id()
    {
    }
    template<class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : _target(other._target), _id(other._id)
    {
    }
    // Refers to an interface or base that `whole` implements, whose type is unknown here.
    Ref(T* part, const Referable& whole) : _target(part), _id(whole.Id()) {}

    explicit operator bool() const { return Detail::Reachable(_id); }
    T* Get() const { return Detail::Reachable(_id) ? _target : nullptr; }
    T* operator->() const
    {
        if (!Detail::Reachable(_id)) [[unlikely]]
            Detail::ThrowNull();
        return _target;
    }
    T& operator*() const { return *operator->(); }
    int32_t Id() const { return _id; } // 0 if it never referred to anything

    // By identity: two dead references stay distinct, so they remain usable as map keys.
    friend bool operator==(const Ref& a, const Ref& b) { return a._id == b._id; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

private:
    template<class U> friend class Ref;
    T* _target = nullptr;
    int32_t _id = 0;
};
template<std::derived_from<Referable> U> Ref(U&) -> Ref<U>;
}

template<class T> struct std::hash<Platform::Ref<T>>
{
    size_t operator()(const Platform::Ref<T>& ref) const noexcept { return uint32_t(ref.Id()); }
};
