#pragma once
#include "core/Namespaces.h"
#include "drawing/Camera.h"
#include "ui/Label.h"
#include "ui/TextSpot.h"

namespace GameMain
{
// A number in the world that rises from a hit character, drifts away, shrinks and fades, all within a second. Its
// manager reuses it for the next hit.
class DamageText final : public Component
{
public:
    void SetActive(bool isActive); // false = ready for the next hit
    void SetTargetTransform(Ref<Object> targetTransform);
    void SetAside(glm::vec2 units) { Place(_aside = units); } // so that it can be read beside others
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
    glm::vec3 Start() const; // above the target
    void Fade(float alpha);
    void AskForRoom();
    void Place(glm::vec2 aside);

    Ref<Label> _text;
    Ref<Object> _criticalImage; // showing it again restarts the animation below it
    Colour _colorSelf, _colorTarget;
    Ref<Object> _targetTransform;
    float _time = 0;
    double _timeTemp = 0; // when it begins to fade
    bool _isActive = false, _isSelf = false;
    glm::vec2 _aside{0};
    glm::vec3 _positionTemp{0}, _positionMult{0}, _positionDirection{0};
    Ref<Camera> _camera;
    TextSpot _spot;
};
}
