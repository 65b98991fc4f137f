#pragma once
#include "screens/items/CharacterPreview.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// Shows a copy of the player as they look now; nothing while the player isn't in the world.
void ShowPlayer(CharacterPreview& preview, uint32_t vid);

// Turns the previewed character as a finger drags. Stands on the object of the preview.
class TurnPreview final : public Component, public DragHandler
{
public:
    void Drag(const PointerEvent& event) override;
    void Widgets(auto&& bind) { bind(".", _preview); }

private:
    Ref<CharacterPreview> _preview;
};
}
