#pragma once
#include "core/Singleton.h"

namespace GameMain
{
struct IUpdateable
{
    virtual ~IUpdateable() = default;
    virtual void OnUpdate(float time) = 0; // seconds since the last frame
};

// Steps the screens' parts, in the order in which they were shown. A failure ends the pass of that frame.
class UpdateManager final : public Component
{
public:
    static UpdateManager& Instance() { return Singleton<UpdateManager>::Instance(); }

    void RegisterUpdateableObject(Ref<IUpdateable> object);
    void DeregisterUpdateableObject(Ref<IUpdateable> object);

    void Created() override; // a second one takes its object with it
    void Update(float time) override;
    void Destroyed() override { Singleton<UpdateManager>::TryRelease(this); }

private:
    std::vector<Ref<IUpdateable>> _objects;
};

// A part of a screen that is stepped while it is shown.
class UpdateableBehaviour : public Component, public IUpdateable
{
public:
    void OnUpdate(float /*time*/) override {}
    virtual void OnEnabled() {}
    virtual void Initialize() {} // once, behind the first OnEnabled
    virtual void OnDisabled() {}
    virtual void OnFinalize() {}

    void Activated() final;
    void Started() final { Initialize(); }
    void Deactivated() final;
    void Destroyed() final { OnFinalize(); }
};
}
