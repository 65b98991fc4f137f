#pragma once
#include "ui/Rectangle.h"

namespace GameMain
{
// The buttons below the minimap. All of them shrink if there isn't enough room beside the middle of the screen.
class SideMenu final : public Component
{
public:
    void LateUpdate(float) override
    {
        constexpr float ButtonWidth = 58;    // with its gap
        constexpr float ReservedWidth = 176; // for the messages in the middle, and for the edge
        const auto buttonCount = std::ranges::count_if(Host()->Children(), &Object::Active);
        const float neededWidth = ButtonWidth * float(std::max<long>(buttonCount, 1));
        // The second ancestor is as wide as the screen.
        const float availableWidth = Rectangle::Of(*Host()->Ancestor(2))->Size().x / 2 - ReservedWidth;
        const float scale = std::min(1.0f, availableWidth / neededWidth);
        if (Host()->LocalScale().x != scale) Host()->SetLocalScale({scale, scale, 1});
    }
};
}
