#pragma once
#include "screens/items/CharacterPreview.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// Shows a copy of the player's character with the current equipment. Shows nothing while the player isn't in the world.
// `vid` is for the copy; each window uses another one.
void ShowPlayerCopy(CharacterPreview& preview, uint32_t vid);

// Lets the player turn the character of the CharacterPreview on the same object by dragging.
class TurnPreview final : public Component, public DragHandler
{
public:
    void Drag(const PointerEvent& event) override;
    void Widgets(auto&& bind) { bind(".", _preview); }

private:
    Ref<CharacterPreview> _preview;
};
}
