#pragma once
#include "core/Constants.h"
#include "ui/Image.h"
#include "ui/Label.h"

// Helpers for rectangles, texts and pictures on screens. Positions are in pixels from the screen's lower left corner, y
// up.
namespace GameMain
{
// Margins around a rectangle, or its measured distances to the borders of the screen. Distances are negative where the
// rectangle sticks out.
struct DisplayRect
{
    float Left = 0, Right = 0, Top = 0, Bottom = 0;
    DisplayRect Scale(glm::vec2 factor) const
    {
        return {Left * factor.x, Right * factor.x, Top * factor.y, Bottom * factor.y};
    }
    bool operator==(const DisplayRect&) const = default;
};
namespace UI // for code that writes UI::DisplayRect; none does yet
{
using GameMain::DisplayRect;
}

// Returns the distances to the screen's borders, minus the margins, which are in the rectangle's own units. If there is
// a `reference`, its size is used; the lower left corner is always that of `rectangle`.
DisplayRect GetDistanceToBorders(const Rectangle& rectangle, const Rectangle* reference, DisplayRect margins);

// Moves the rectangle back inside the margins, and its upper left corner onto a whole pixel. If it's too large, it may
// stick out on the right and at the top only.
void CorrectPositionResolution(Rectangle& rectangle, const Rectangle* reference, DisplayRect margins);
inline void CorrectPositionResolution(Rectangle& rectangle, DisplayRect margins)
{
    CorrectPositionResolution(rectangle, &rectangle, margins);
}

// Returns the offset from the pivot to the upper left corner, in the rectangle's own units.
glm::vec2 GetTopLeftToPivotDelta(const Rectangle& rectangle);
void PlaceRelativeToCenter(Rectangle& rectangle, glm::vec2 relative); // -1 to 1 is the whole screen
inline void SetInCenter(Rectangle& rectangle) { PlaceRelativeToCenter(rectangle, {0, 0}); }
void SetUIRectParent(Rectangle& rectangle, Rectangle& parent);                      // `rectangle` will fill the parent
inline Rectangle* GetUIRect(const Object& object) { return Rectangle::Of(object); } // null without one
inline Rectangle* GetUIRect(const Component& component) { return Rectangle::Of(*component.Host()); }

void Move(Transform& transform, glm::vec3 delta); // in scene units if its own scale is 1; ignores rotations
void ResetTransform(Transform& transform);
void CopyValues(Transform& transform, glm::vec3 position, glm::quat rotation, glm::vec3 scale);
inline void CopyValues(Transform& transform, glm::vec3 position, glm::vec3 angles, glm::vec3 scale)
{
    CopyValues(transform, position, FromAngles(angles), scale);
}
inline void CopyValues(Transform& transform, const Transform& from)
{
    CopyValues(transform, from.LocalPosition(), from.LocalRotation(), from.LocalScale());
}
int32_t ActiveChildCount(const Object& object); // in the whole tree, including `object`

Ref<Component> GetOrAddComponent(Object& object, const ComponentType& type);
template<class T> Ref<T> GetOrAddComponent(Object& object)
{
    const Ref<T> found = object.Get<T>();
    return found ? found : object.Add<T>();
}
template<class T> Ref<T> GetOrAddComponent(const Component& component)
{
    return GetOrAddComponent<T>(*component.Host());
}

Label& SetText(Label& label, std::string_view text);
Label& SetText(Label& label, std::string_view text, glm::vec4 colour); // red, green, blue, alpha, each 0 to 1
Image& SetImage(Image& image, std::string_view address);               // no picture if there is none at the address
inline void ChangeImageAlpha(Image& image, float alpha) { image.SetAlpha(alpha); }

// Returns the window of an item that is dragged into a trade or a stall. RESERVED_WINDOW: it can't go there, such as
// one from the storage.
constexpr EnumWindow SlotTypeToInventoryType(EnumSlotType type)
{
    switch (type)
    {
    case SLOT_TYPE_INVENTORY: return INVENTORY;
    case SLOT_TYPE_DRAGON_SOUL_INVENTORY: return DRAGON_SOUL_INVENTORY;
    default: return RESERVED_WINDOW;
    }
}
constexpr bool IsDragonSoulEquipmentSlot(EnumWindow window, int32_t cell)
{
    return window == INVENTORY && cell >= DragonSoul_Equip_Start && cell < DragonSoul_Equip_End;
}
}
