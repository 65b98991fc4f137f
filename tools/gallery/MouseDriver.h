#pragma once
#include "screens/items/UIInventoryX.h"

// Controls the bag with the mouse on logic windows: the left button takes and puts down items, the right one uses them.
class MouseDriver final : public Platform::Component
{
public:
    void Created() override;
    void Update(float) override;
    void Widgets(auto&& bind) { bind(".", _bag); }

private:
    void Hover(glm::vec2 position);
    void UseItemUnder(Platform::Ref<GameMain::UILogic> window);
    Platform::Ref<GameMain::UIInventoryX> _bag;
    std::vector<Platform::Ref<GameMain::UILogicElement>> _hovered;
    bool _hasChanged = true;                        // the bag's contents or the character's points
    bool _isLeftHeld = false, _isRightHeld = false; // mouse buttons in the last frame
};
