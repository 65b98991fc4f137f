#pragma once
#include "core/Namespaces.h"
#include "drawing/Camera.h"
#include "ui/Label.h"
#include "ui/LabelPlacement.h"

namespace GameMain
{
// The damage of a hit, as a number that rises from the character, drifts away, shrinks and fades within a second. Its
// manager reuses it for the next hit.
class DamageText final : public Component
{
public:
    void SetActive(bool isActive); // true = starts to rise
    void SetTargetTransform(Ref<Object> targetTransform);
    void SetOffset(glm::vec2 offset) // keeps it readable beside others
    {
        _offset = offset;
        MoveLabel(offset);
    }
    void SetText(std::string_view damage, bool isSelf, bool isCritical);
    void SetText(uint32_t damage, bool isSelf, bool isCritical);
    bool OnLateUpdate(); // false = it has ended

    void Widgets(auto&& bind)
    {
        bind("Number", _text);
        bind("Critical", _criticalImage);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("ColorSelf", self._colorSelf);
        field("ColorTarget", self._colorTarget);
    }

private:
    glm::vec3 StartPosition() const; // above the target, but within one that is taller than 2 units
    void Fade(float alpha);
    void AvoidOtherLabels();
    void MoveLabel(glm::vec2 offset);
    void FaceCamera();

    Ref<Label> _text;
    Ref<Object> _criticalImage; // showing it again restarts the animation below it
    Colour _colorSelf, _colorTarget;
    Ref<Object> _targetTransform;
    float _time = 0; // seconds that it has been shown
    double _fadeStartTime = 0;
    bool _isActive = false, _isSelf = false;
    glm::vec2 _offset{0}; // of the label, relative to its object
    glm::vec3 _flightPosition{0}, _velocity{0};
    Ref<Camera> _camera;
    LabelPlacement _placement;
};
}
