#pragma once
#include "drawing/Ribbon.h"
#include "races/Motions.h"
#include "runtime/Clock.h"

namespace GameMain
{
using namespace VuriZaz;

// Shows the path of a weapon's tip through the air while its actor attacks. Belongs to the weapon's model.
class WeaponTraceComponent final : public Component
{
public:
    static constexpr float LifeTime = 0.18f; // seconds until a trail has faded

    void Created() override;
    void Show() { SetDrawn(true); }
    void Hide() { SetDrawn(false); }
    void Destroyed() override;

private:
    void SetDrawn(bool isDrawn);
    Ref<Trail> _trail, _shimmer;
};

// The same without objects in the scene: the caller passes the position of the weapon in each frame. The game uses
// WeaponTraceComponent.
class WeaponTrace
{
public:
    explicit WeaponTrace(std::shared_ptr<const Material> material = {}) : _material(std::move(material)) {}

    void SetPlaying(bool isPlaying) { _isPlaying = isPlaying; } // false = the existing trail fades
    // Adds the weapon's current position. `position` is the grip; the tip is `length` units away, along the y axis of
    // `weapon`. `bone` and `rotation` aren't used.
    void Process(const glm::mat4& bone, const glm::mat4& weapon, glm::vec3 position, float rotation, float length);
    void Update(); // draws it for the main camera

    struct TimePosition
    {
        float time; // age in seconds
        glm::vec3 position;
    };
    // The path of the grip and that of the tip, the oldest position first.
    std::span<const TimePosition> GetShortTimePoints() const { return _gripPath; }
    std::span<const TimePosition> GetLongTimePoints() const { return _tipPath; }

private:
    std::shared_ptr<const Material> _material; // null = a plain one
    std::vector<TimePosition> _gripPath, _tipPath;
    std::vector<Ribbon::Edge> _edges;
    Ribbon _ribbon;
    double _lastUpdate = Clock::Time();
    bool _isPlaying = false;
};
}
