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
        // Units: width of a button with its gap; width reserved for the messages and the edge.
        constexpr float Each = 58, Middle = 176;
        const auto shown = std::ranges::count_if(Host()->Children(), &Object::Active);
        const float room = Rectangle::Of(*Host()->Ancestor(2))->Size().x / 2 - Middle,
                    scale = std::min(1.0f, room / (Each * float(std::max<long>(shown, 1))));
        if (Host()->LocalScale().x != scale) Host()->SetLocalScale({scale, scale, 1});
    }
};
}
