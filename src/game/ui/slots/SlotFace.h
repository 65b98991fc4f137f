#pragma once
#include "assets/Asset.h"
#include "core/Namespaces.h"
#include "drawing/Picture.h"
#include "ui/Graphic.h"
#include "ui/WidgetFrame.h"

namespace GameMain
{
// Properties of the content that a slot shows. Several flags may be set.
enum SlotFlag : uint16_t {
    SlotSelected = 1,
    SlotUnusable = 2, // the character can't wear or use the item
    SlotForSale = 4,
    SlotDisabled = 8,
    SlotBetter = 16, // better than what the character wears
    SlotNew = 32,
    SlotActive = 64,    // a potion that is switched on, a pet that was called
    SlotComplete = 128, // belongs to a complete collection
    SlotNotFound = 256  // not yet in the collection
};

// Draws a slot: background, content and signs, which are small icons in its upper left corner.
class SlotFace final : public Graphic
{
public:
    uint16_t Flags = 0; // of SlotFlag
    bool IsPressed = false;
    Asset<Picture> Shape;     // outline of what belongs into the slot, shown while it is empty
    Asset<Picture> Content;   // null = empty
    Colour Tint{};            // of the content
    Colour DisabledTint{};    // multiplied with Tint while the slot is disabled
    glm::vec2 ContentSize{0}; // units; 0 = the whole slot
    float ContentOffset = 0;  // moves content up that is taller than the slot, units

    bool Has(SlotFlag flag) const { return Flags & flag; }
    void Set(SlotFlag flag, bool isOn) { Flags = uint16_t(isOn ? Flags | flag : Flags & ~flag); }

    // A tall item covers the slots below its own. Covered slots aren't drawn and can't be touched.
    void SetCovered(bool isCovered)
    {
        _isCovered = isCovered;
        PointerTarget = !isCovered;
    }
    bool IsCovered() const { return _isCovered; }
    void Resize(glm::vec2 size); // with its content; the upper left corner stays

    float DrawScale() const override { return IsPressed ? 0.96f : 1; } // scale of the slot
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
    WidgetFrame _frame;
    bool _isCovered = false;
};

std::string SkillGradeText(int32_t grade, int32_t level); // "M3"; empty for levels below 1 and unknown grades
}
