#pragma once
#include "assets/Asset.h"
#include "core/Namespaces.h"
#include "drawing/Picture.h"
#include "ui/Graphic.h"
#include "ui/WidgetFrame.h"

namespace GameMain
{
enum SlotLayer : uint16_t {
    SlotSelected = 1,
    SlotUnusable = 2,
    SlotForSale = 4,
    SlotDisabled = 8,
    SlotBetter = 16,
    SlotNew = 32,
    SlotActive = 64,    // a potion that is switched on, a pet that was called
    SlotComplete = 128, // belongs to a complete collection
    SlotNotFound = 256
};

// Draws a slot: background, content and signs.
class SlotFace final : public Graphic
{
public:
    uint16_t Layers = 0; // SlotLayer
    bool IsPressed = false;
    Asset<Picture> Shape;     // outline of what belongs here, shown while the slot is empty
    Asset<Picture> Content;   // null = empty
    Colour Tint{};            // of the content
    Colour DisabledTint{};    // multiplied with Tint while the slot is disabled
    glm::vec2 ContentSize{0}; // units; 0 = the whole slot
    float ContentOffset = 0;  // moves content up that is taller than the slot, units

    bool Has(SlotLayer layer) const { return Layers & layer; }
    void Set(SlotLayer layer, bool isOn) { Layers = uint16_t(isOn ? Layers | layer : Layers & ~layer); }

    // Without a background the slot is neither drawn nor touchable, as the item of a slot above covers it.
    void ShowGround(bool isShown) { _hasGround = PointerTarget = isShown; }
    bool HasGround() const { return _hasGround; }
    void Resize(glm::vec2 size); // with its content; the upper left corner stays

    float DrawScale() const override { return IsPressed ? 0.96f : 1; }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Shape", self.Shape);
    }

private:
    std::string_view State() const;
    void DrawContent(Painter& painter) const;
    void DrawSigns(Painter& painter) const;
    WidgetFrame _look;
    bool _hasGround = true;
};

std::string SkillGradeText(int32_t grade, int32_t count); // "M3"; empty below 1
}
