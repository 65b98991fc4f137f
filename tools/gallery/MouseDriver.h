#pragma once
#include "screens/items/UIInventoryX.h"

// Plays the bag on logic windows with the mouse: the left button takes and puts down, the right one uses.
class MouseDriver final : public Platform::Component
{
public:
    void Created() override;
    void Update(float) override;
    void Widgets(auto&& bind) { bind(".", _bag); }

private:
    void Hover(glm::vec2 at);
    void UseItemUnder(Platform::Ref<GameMain::UILogic> window);
    Platform::Ref<GameMain::UIInventoryX> _bag;
    std::vector<Platform::Ref<GameMain::UILogicElement>> _hovered;
    bool _isOld = true, _isHeld = false, _isRightHeld = false;
};
