#pragma once
#include "core/Log.h"
#include "runtime/Object.h"
#include <atomic>

namespace VuriZaz
{
// Access to the only instance of a manager: `class GameParty : public Singleton<GameParty>`. Its owner creates the
// object and registers it with `Create`; all others write `GameParty::Instance().Leave()`. Nothing is created on first
// use.
template<class T> class Singleton
{
public:
    static T& Instance() // any thread
    {
        if (T* found = _instance) return *found;
        throw std::runtime_error(TypeName<T>() + " doesn't exist");
    }
    static bool Instantiated() { return _instance; }

    static T& Create(T& instance) // registers `instance`, which may replace an earlier one
    {
        _instance = &instance;
        return instance;
    }
    static void Release() { _instance = nullptr; } // only forgets it: the owner destroys it
    static bool TryRelease(const T* instance)      // only if it is the registered one
    {
        if (!instance || _instance != instance) return false;
        Release();
        return true;
    }

protected:
    ~Singleton() { TryRelease(static_cast<T*>(this)); }

private:
    static inline std::atomic<T*> _instance = nullptr;
};

// A manager that is a component, registered while it lives. A second one of the same class is destroyed, but its object
// stays.
template<class T> class SingletonBehaviour : public Component
{
public:
    static T& Instance() { return Singleton<T>::Instance(); }
    static bool Instantiated() { return Singleton<T>::Instantiated(); }

    void Created() override // overrides must call this first
    {
        if (!Instantiated())
        {
            Singleton<T>::Create(static_cast<T&>(*this));
            return;
        }
        Platform::Log::Write(LogLevel::Error,
                             "Singleton class " + TypeName<T>() + " two or more instances found, this is not allowed!");
        Destroy(Self());
    }
    void Destroyed() override { Singleton<T>::TryRelease(static_cast<T*>(this)); }
};
}
