#pragma once
#include "screens/items/CharacterPreview.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// Somebody who looks as the player does now. Nobody, while he isn't in the world.
void ShowPlayer(CharacterPreview& preview, uint32_t vid);

// It turns as far as a finger moves. Stands on the object of the preview.
class TurnPreview final : public Component, public DragHandler
{
public:
    void Drag(const PointerEvent& event) override;
    void Widgets(auto&& bind) { bind(".", _preview); }

private:
    Ref<CharacterPreview> _preview;
};
}
