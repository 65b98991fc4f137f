#pragma once
#include "core/UpdateManager.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/slots/SlotFace.h"
#include "ui/slots/SlotFeedback.h"
#include "ui/slots/UISlotTouchHandler.h"

namespace GameMain
{
// Flags of a slot's state; 0 = usable. Only SLOT_STATE_LOCK has an effect, and the game doesn't set it yet.
enum EnumSlotState : uint8_t {
    SLOT_STATE_LOCK = 1,
    SLOT_STATE_CANT_USE = 2,
    SLOT_STATE_DISABLE = 4,
    SLOT_STATE_ALWAYS_RENDER_COVER = 8
};

// Shows an item, a skill or gold, with its signs. It handles no input, so SlotFeedback never shows a reaction. Its
// layout is UserInterface/GUI/Item/ItemSlot; the layout HoldSlot beside it has a touch handler, too.
class UISlot final : public UpdateableBehaviour, public SlotFeedback
{
public:
    UISlot() : SlotFeedback(static_cast<const Component&>(*this)) {}

    static constexpr auto Template = "UserInterface/GUI/Item/ItemSlot";
    static constexpr int32_t ITEM_WIDTH = 64, ITEM_HEIGHT = 64; // canvas units
    static constexpr uint32_t SLOT_NUMBER_NONE = 0xFFFFFFFF;    // unused: lists return null or -1

    // ---- content

    // An unknown item clears the slot; count 0 is hidden.
    void SetItem(int32_t itemIndex, int32_t itemCount, bool hasAttribute);
    void SetSkill(int32_t skillIndex, int32_t skillGrade, int32_t skillLevel); // only SetCount() shows the level
    void SetGold(int32_t gold);                                                // shows only a picture
    void SetCount(int32_t count);
    void SetCount(int32_t grade, int32_t level); // of a skill: "M3"
    void SetNumberLine(std::string_view text);   // the text in the corner, with markup; empty hides it
    void SetImage(Asset<Picture> picture) { _face->Content = std::move(picture); }
    void Clear();

    bool IsItem() const { return _isItem; }              // whether it has content, be it an item, a skill or gold
    uint32_t GetItemIndex() const { return _itemIndex; } // ID of the item or skill; 0 for gold or without content
    uint8_t GetPlacedItemSizeX() const { return _placedItemSizeX; } // columns and rows that it covers
    uint8_t GetPlacedItemSizeY() const { return _placedItemSizeY; }
    uint8_t State = 0; // EnumSlotState; reset to 0 by new content and Clear()

    // The slot's number in its list, and the number of the slot whose item covers it.
    void SetSlotNumber(int32_t index)
    {
        _slotNumber = index;
        CenterSlotNumber = uint32_t(index);
    }
    int32_t GetSlotNumber() const { return _slotNumber; }
    uint32_t CenterSlotNumber = 0;

    // ---- flags. `_isActive` is that of SlotFeedback.
    void Activate() // NOLINT(bugprone-virtual-near-miss)
    {
        _isActive = true;
        ActivateEffect();
    }
    void DeActivate()
    {
        _isActive = false;
        DeactivateEffect();
    }
    void ActivateEffect() { _face->Set(SlotActive, true); }
    void DeactivateEffect() { _face->Set(SlotActive, false); }
    void SelectEffect() { _face->Set(SlotSelected, true); }
    void DeselectEffect() { _face->Set(SlotSelected, false); }
    void SelectSellEffect() { _face->Set(SlotForSale, true); }
    void DeselectSellEffect() { _face->Set(SlotForSale, false); }
    void EnableSlot() { _face->Set(SlotDisabled, false); }
    void DisableSlot(Colour colour = {}, bool setColor = false); // setColor also changes the tint for this state
    bool IsDisabled() const { return _face->Has(SlotDisabled); }
    // Marks it as new.
    void ActivateSlot()
    {
        _isActive = true;
        _face->Set(SlotNew, true);
    }
    void DeactivateSlot()
    {
        _isActive = false;
        _face->Set(SlotNew, false);
    }
    void EnableCollectionSlot() { _face->Set(SlotComplete, true); }
    void DisableCollectionSlot() { _face->Set(SlotComplete, false); }
    void EnableNotFoundSlot() { _face->Set(SlotNotFound, true); }
    void DisableNotFoundSlot() { _face->Set(SlotNotFound, false); }
    bool IsNotFoundSlotEnabled() const { return _face->Has(SlotNotFound); }
    void SetUsable(bool isUsable) { _face->Set(SlotUnusable, !isUsable); }
    void SetUpgradeItem(bool isUpgrade) { _face->Set(SlotBetter, isUpgrade); }
    void ShowBg() { _face->SetCovered(false); }
    void HideBg() { _face->SetCovered(true); } // an item in a slot above covers it
    bool Has(SlotFlag flag) const { return _face->Has(flag); }
    void SetPressed(bool isPressed) { _face->IsPressed = isPressed; }

    // ---- size
    int32_t GetRows() const { return _rows; } // height of the empty slot, in cells
    // The next tall item scrolls within a single cell.
    void SetAnimation(bool isEnable) { _isMultiSizeAnimationEnabled = isEnable; }
    void SetItemSize(float x, float y) { _cellSize = glm::vec2(int32_t(x), int32_t(y)); } // until the next content
    glm::vec2 GetCellSize() const { return _cellSize; } // of the content as it is drawn
    glm::vec2 GetRectSize() const { return GetRectTransform().Size(); }
    float GetAnimationOffset() const { return _face->ContentOffset; }
    Rectangle& GetRectTransform() const { return _face->GetRectangle(); }
    Rectangle& GetBaseRectTransform() const; // the touch area

    // ---- tap and hold, if the layout has a touch handler. Each action replaces earlier ones.
    void SetTouchHandlerEnabled(bool isEnabled);
    template<Owner O, class F> void SetTouchHandlerClickEvent(const O& owner, F action)
    {
        SetHandler(&UISlotTouchHandler::OnClickEvent, owner, std::move(action));
    }
    template<Owner O, class F> void SetTouchHandlerHoldEvent(const O& owner, F action)
    {
        SetHandler(&UISlotTouchHandler::OnHoldEvent, owner, std::move(action));
    }
    void SetTouchHandlerClickEventClear()
    {
        if (_touchHandler) _touchHandler->OnClickEvent.RemoveAll();
    }

    void OnEnabled() override { ResetFeedback(); }
    void OnDisabled() override { ResetFeedback(); }
    void OnUpdate(float time) override;
    void Widgets(auto&& bind)
    {
        bind(".", _face);
        bind("Count", _numberLine);
    }
    static void Fields(auto& self, auto&& field)
    {
        SlotFeedback::Fields(self, field);
        field("Rows", self._rows);
        field("Animation", self._isMultiSizeAnimationEnabled);
        field("Cover", self._buttonCover);
        field("TouchHandler", self._touchHandler);
    }

private:
    template<Owner O, class F> void SetHandler(Delegate<> UISlotTouchHandler::* event, const O& owner, F action)
    {
        if (!_touchHandler) return;
        ((*_touchHandler).*event).RemoveAll();
        ((*_touchHandler).*event).Add(owner, std::move(action));
    }
    void Set(uint32_t id, uint8_t width, uint8_t height, Asset<Picture> picture);
    void SetSize(uint8_t width, uint8_t height); // in cells

    Ref<SlotFace> _face;
    Ref<Label> _numberLine;
    Ref<Button> _buttonCover; // shown over content; null without one
    Ref<UISlotTouchHandler> _touchHandler;
    int32_t _rows = 1; // height of the empty slot, in cells; lower content is centred
    int32_t _slotNumber = 0;
    uint32_t _itemIndex = 0;
    bool _isItem = false;
    bool _isMultiSizeAnimationEnabled = false, _isMovingUp = false; // of content that is taller than the slot
    uint8_t _placedItemSizeX = 1, _placedItemSizeY = 1;             // cells
    glm::vec2 _cellSize{ITEM_WIDTH, ITEM_HEIGHT};                   // canvas units
};

int32_t GetRuvekStonePlusByItemId(int32_t itemId); // the grade of a socket stone; -1 = none
}
