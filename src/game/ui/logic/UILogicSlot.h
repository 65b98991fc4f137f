// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "ui/Label.h"
#include "ui/logic/UILogic.h"
#include "ui/slots/SlotFace.h"
#include "ui/slots/SlotFeedback.h"

namespace GameMain
{
// A cell of a logic window: an item or a skill with its count. It reacts to fingers while it is active.
class UILogicSlot final : public UILogicElement, public PressHandler, public SlotFeedback
{
public:
    static constexpr int32_t ITEM_WIDTH = 64, ITEM_HEIGHT = 64; // canvas units
    static constexpr uint32_t SLOT_NUMBER_NONE = 0xFFFFFFFF;    // unused: lists return null

    UILogicSlot() : SlotFeedback(static_cast<const Component&>(*this)) {}
    void SetItem(int32_t itemIndex, int32_t itemCount);                        // an unknown item clears the slot
    void SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t skillLevel); // only SetCount() shows the level
    void SetEmotion(uint32_t emotion);
    void SetCount(int32_t count);                // below 1 shows none
    void SetCount(int32_t grade, int32_t level); // of a skill: "M3"
    void Clear();                                // also deactivates it

    void SetCovered(bool isCovered) { _face->SetCovered(isCovered); } // by a tall item in a cell above; hides the slot

    bool IsItem() const { return _isItem; }              // whether it has content: an item, a skill or an emotion
    uint32_t GetItemIndex() const { return _itemIndex; } // ID of the item, skill or emotion; 0 without content
    uint8_t State = 0;                                   // EnumSlotState; reset to 0 by new content and Clear()
    void SetItemSize(float x, float y) { _cellSize = glm::ivec2(int32_t(x), int32_t(y)); } // of one cell
    void SetSlotNumber(int32_t index) { _slotNumber = index; }
    int32_t GetSlotNumber() const { return _slotNumber; }
    void Activate() { _isActive = true; }
    void DeActivate() { _isActive = false; }
    bool Contains(glm::vec2 pixels) const; // also in the cells below that its tall item covers

    void PointerEnter(const PointerEvent&) override { Hover(true); }
    void PointerExit(const PointerEvent&) override { Hover(false); }
    void PointerDown(const PointerEvent&) override { Press(true); }
    void PointerUp(const PointerEvent&) override { Press(false); }
    void Created() override;
    void Activated() override { ResetFeedback(); }
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind(".", _face);
        bind("Count", _numberLine);
    }
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        SlotFeedback::Fields(self, field);
    }

private:
    void Set(uint32_t id, uint8_t height, const Asset<Picture>& picture);
    void SetText(const std::string& text);
    void FitContent(); // restores a tall item's height after a layout
    void Hover(bool isInside);
    void Press(bool isDown);

    Ref<SlotFace> _face;
    Ref<Label> _numberLine;
    int32_t _slotNumber = 0;
    uint32_t _itemIndex = 0;
    bool _isItem = false;
    uint8_t _placedItemSizeY = 1;
    glm::ivec2 _cellSize{ITEM_WIDTH, ITEM_HEIGHT};
};
}
