#pragma once
#include "core/Singleton.h"

namespace GameMain
{
struct IUpdateable
{
    virtual ~IUpdateable() = default;
    virtual void OnUpdate(float time) = 0; // seconds since the last frame
};

// Updates the parts of screens, in the order in which they were shown. After a failure, the others are skipped in that
// frame.
class UpdateManager final : public Component
{
public:
    static UpdateManager& Instance() { return Singleton<UpdateManager>::Instance(); }

    void RegisterUpdateableObject(Ref<IUpdateable> object);
    void DeregisterUpdateableObject(Ref<IUpdateable> object);

    void Created() override; // a second one destroys its own object
    void Update(float time) override;
    void Destroyed() override { Singleton<UpdateManager>::TryRelease(this); }

private:
    std::vector<Ref<IUpdateable>> _objects;
};

// A part of a screen that is updated while it is shown.
class UpdateableBehaviour : public Component, public IUpdateable
{
public:
    void OnUpdate(float /*time*/) override {}
    virtual void OnEnabled() {}
    virtual void Initialize() {} // once, after the first OnEnabled()
    virtual void OnDisabled() {}
    virtual void OnFinalize() {}

    void Activated() final;
    void Started() final { Initialize(); }
    void Deactivated() final;
    void Destroyed() final { OnFinalize(); }
};
}
