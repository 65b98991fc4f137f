#pragma once
#include "core/Enumerations.h"
#include "core/Singleton.h"
#include "ui/Image.h"
#include "ui/logic/UILogicText.h"
#include <functional>
#include <map>

namespace GameMain
{
struct CursorData
{
    Asset<Picture> _texture;
    glm::vec2 _position{0}; // its hot spot, pixels
    const Asset<Picture>& GetTexture() const { return _texture; }
    glm::vec2 GetPosition() const { return _position; }
};
ENUMERATION(EnumCursorType, int32_t, NORMAL, ATTACK, TARGET, TALK, CANT_GO, PICK, DOOR, CHAIR, MAGIC, BUY, SELL,
            CAMERA_ROTATE, HSIZE, VSIZE, HVSIZE, COUNT)
ENUMERATION(EnumMouseCallback, uint8_t, Inventory)

// The object that the player drags: an item, a skill or a quick slot. The receiver of the release reads it, acts and
// detaches it. There is at most one object at a time, and never one without a picture.
class MouseController final : public SingletonBehaviour<MouseController>
{
public:
    static constexpr int Order = 1500;  // updates after everything that may move the object
    static constexpr int32_t SIZE = 64; // a cell of the picture, canvas units

    // Begins a drag. The slot type defines what the numbers mean. A count of 0 is hidden. Unknown items, also -1 for
    // money, get the picture of item 60001.
    void AttachObject(EnumSlotType type, int32_t slotNumber, int32_t itemIndex, int32_t count);
    void DetachObject();
    // From now on, only this finger moves the object; before, any finger does. The object is detached if the finger is
    // released and no receiver takes it.
    static constexpr int AnyFinger = -1;
    void HoldWith(int finger);
    bool IsHeldBy(int finger) const { return _isAttached && (_finger == AnyFinger || _finger == finger); }
    glm::vec2 GetFingerPosition() const; // of the finger that holds the object, pixels
    bool IsAttached() const { return _isAttached; }
    // These four return SLOT_TYPE_NONE or 0 while nothing is attached.
    EnumSlotType GetAttachedSlotType() const { return _isAttached ? _attachedType : SLOT_TYPE_NONE; }
    int32_t GetAttachedSlotNumber() const { return _isAttached ? _attachedSlotNumber : 0; }
    int32_t GetAttachedItemIndex() const { return _isAttached ? _attachedItemIndex : 0; }
    int32_t GetAttachedItemCount() const { return _isAttached ? _attachedCount : 0; }
    EnumSlotType GetAttachedType() const { return _attachedType; } // the same as GetAttachedSlotType()

    void SetSize(uint8_t height, uint8_t width);                              // in cells, the height first
    std::pair<uint8_t, uint8_t> GetSize() const { return {_width, _height}; } // the width first
    glm::vec2 GetSizeDelta() const { return _transformAttach->Size(); }       // canvas units
    void RefreshImage() { _imageAttach->SetPicture(_attachedIcon); }

    void SetCallback(EnumMouseCallback kind, std::function<void()> callback) { _callbacks[kind] = std::move(callback); }
    void ClearCallback() { _callbacks.clear(); }
    void RunCallback(EnumMouseCallback kind); // detaches the object if there is no callback

    // The system draws the pointer, so cursors are never visible. Their type still decides whether a tap buys or sells:
    // BUY, SELL.
    void AddCursor(EnumCursorType kind, CursorData cursor) { _cursors[kind] = std::move(cursor); }
    void SetCursor(EnumCursorType kind); // ignored for types that weren't added
    EnumCursorType GetCursor() const { return _cursorType; }
    void InitializeCursors();
    void MouseControllerX(); // creates the pictures, on a layer above all screens

    void Created() override;
    void LateUpdate(float) override;

private:
    Asset<Picture> FindIcon(uint8_t& height) const;

    std::map<EnumCursorType, CursorData> _cursors;
    Ref<Rectangle> _transformCursor, _transformAttach;
    Ref<Image> _imageCursor, _imageAttach;
    Ref<Object> _cursorArea;
    Ref<UILogicText> _itemCount;
    bool _isAttached = false;
    int _finger = AnyFinger;
    EnumSlotType _attachedType = SLOT_TYPE_NONE;
    int32_t _attachedSlotNumber = 0, _attachedItemIndex = 0, _attachedCount = 0;
    Asset<Picture> _attachedIcon;
    std::map<EnumMouseCallback, std::function<void()>> _callbacks;
    EnumCursorType _cursorType = EnumCursorType::NORMAL;
    uint8_t _height = 1, _width = 1; // of the attached object, in cells
};
}
