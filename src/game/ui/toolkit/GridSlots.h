// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/Delegate.h"
#include "core/UpdateManager.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Layout.h"
#include "ui/PointerEvents.h"
#include "ui/slots/SlotFace.h"

namespace GameMain
{
class GridSlots;

// A cell of GridSlots. It handles no input.
class Slot final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/GridSlot";
    static constexpr int32_t ITEM_WIDTH = 64, ITEM_HEIGHT = 64; // canvas units

    void SetItem(int32_t itemIndex, int32_t itemCount); // an unknown item clears the slot
    // Only SetCount() shows the level.
    void SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t skillLevel);
    void SetCount(int32_t count);                // below 1 shows none
    void SetCount(int32_t grade, int32_t level); // of a skill: "M3"
    void Clear();

    bool IsItem() const { return _isItem; } // whether it has content, be it an item or a skill
    uint32_t GetItemIndex() const { return _itemIndex; }
    int32_t GetSlotNumber() const { return _slotNumber; }
    void SetSlotNumber(int32_t index) { _slotNumber = index; }
    void SetGridSlots(Ref<GridSlots> gridSlots) { _gridSlots = gridSlots; }
    Ref<GridSlots> GetGridSlots() const { return _gridSlots; }
    void SetItemSize(float x, float y) { _cellSize = glm::ivec2(int32_t(x), int32_t(y)); } // of one cell

    void Widgets(auto&& bind)
    {
        bind(".", _face);
        bind("Count", _numberLine);
    }

private:
    void Set(uint32_t id, uint8_t height, const Asset<Picture>& picture);
    void SetText(const std::string& text);
    void SetSize(glm::vec2 size);
    void ShowCoveredSlots(bool isShown) const; // those below that a tall item covers

    Ref<SlotFace> _face;
    Ref<Label> _numberLine;
    Ref<GridSlots> _gridSlots;
    int32_t _slotNumber = 0;
    uint32_t _itemIndex = 0;
    bool _isItem = false;
    uint8_t _placedItemSizeY = 1;
    glm::ivec2 _cellSize{ITEM_WIDTH, ITEM_HEIGHT};
};

// The touch input of a cell. A hold picks up the cell's item until the finger lets go.
class SlotBase final : public UpdateableBehaviour, public PressHandler, public MoveHandler
{
public:
    static constexpr float doubleTapThreshold = 0.3f, HoldTime = 0.75f; // seconds
    Delegate<> SingleTap, DoubleTap; // raised once it is clear which of the two it is

    void PointerDown(const PointerEvent&) override;
    void PointerUp(const PointerEvent&) override;
    void PointerMove(const PointerEvent&) override;
    void OnUpdate(float time) override;
    void Widgets(auto&& bind) { bind(".", _slot); }

private:
    void FinishTaps();

    Ref<Slot> _slot;
    int32_t _tapCount = 0;
    float _timeSinceTap = 0;  // seconds
    float _holdStartTime = 0; // seconds since the press
    bool _holdStart = false;  // the finger is down and hasn't moved
};

// A grid to try out taps and holds: it creates its own cells at the start, and puts six sample items into them. Its
// object needs a GridLayout.
class GridSlots final : public Component
{
public:
    glm::ivec2 GetSize() const { return glm::ivec2(_size); } // columns, rows
    Ref<Slot> GetSlot(int32_t slotNumber) const;             // null beyond the last
    void SetSelectedImageSize(float width, float height) { _imageSelected->GetRectangle().SetSize({width, height}); }
    void SetActiveSelectedImage(bool flag) { _imageSelected->Host()->SetActive(flag); }
    void MoveSelectedImage(const Slot& slot); // the frame around the selected slot

    void Created() override;
    void Started() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Size", self._size);
        field("Selected", self._imageSelected);
    }

private:
    glm::vec2 _size{5, 5}; // columns, rows
    Ref<GridLayout> _group;
    std::vector<Ref<Slot>> _slots;
    Ref<Graphic> _imageSelected;
};
}
