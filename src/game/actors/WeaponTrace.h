#pragma once
#include "drawing/MeshView.h"
#include "races/Motions.h"
#include "runtime/Object.h"
#include <deque>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// The way of a weapon through the air, from grip to tip. What is older fades.
class WeaponTrace
{
public:
    static constexpr float LifeTime = 0.18f; // seconds

    void Process(glm::vec3 grip, glm::vec3 tip, float dt, bool isPlaying);
    size_t Count() const { return _points.size(); }
    Asset<Mesh> Draw() const; // none without a way

private:
    struct TimePosition
    {
        float time; // its age
        glm::vec3 grip, tip;
    };
    std::deque<TimePosition> _points; // the oldest first
};

// Shows it on a weapon's model, once plain and once shimmering, while its actor attacks.
class WeaponTraceComponent final : public Component
{
public:
    static constexpr int Order = 900; // the hand is where it will be seen

    void SetInstance(Ref<Actor> actor, EnumPart part);
    void Show() { _isShown = true; }
    void Hide() { _isShown = false; }
    void LateUpdate(float dt) override;
    void Destroyed() override;

private:
    Ref<Actor> _actor;
    EnumPart _part = PART_WEAPON;
    glm::vec3 _tip{0}; // seen from the weapon
    bool _isShown = false;
    WeaponTrace _trace;
    Ref<MeshView> _ribbons[2];
};
}
