#include "core/UIExtensions.h"
#include "assets/Assets.h"
#include "core/MathExtensions.h"
#include "runtime/Numbers.h"
#include "ui/Canvas.h"

namespace GameMain
{
DisplayRect GetDistanceToBorders(const Rectangle& rectangle, const Rectangle* reference, DisplayRect margins)
{
    const glm::vec2 scale = rectangle.Host()->Scale(), screen = Canvas::Screen();
    const glm::vec2 min = rectangle.WorldPosition() + rectangle.Local().min * scale;
    const glm::vec2 max = min + (reference ? *reference : rectangle).Size() * scale;
    margins = margins.Scale(scale);
    return {min.x - margins.Left, screen.x - margins.Right - max.x, screen.y - margins.Top - max.y,
            min.y - margins.Bottom};
}

glm::vec2 GetTopLeftToPivotDelta(const Rectangle& rectangle)
{
    return rectangle.Size() * (glm::vec2(0, 1) - rectangle.Pivot());
}

void CorrectPositionResolution(Rectangle& rectangle, const Rectangle* reference, DisplayRect margins)
{
    const DisplayRect free = GetDistanceToBorders(rectangle, reference, margins);
    // Despite its name, the function returns the offset from the pivot to the corner.
    const glm::dvec2 pivotToCorner = GetTopLeftToPivotDelta(rectangle) * glm::vec2(rectangle.Host()->Scale());
    glm::vec2 position = rectangle.WorldPosition();
    if (Negative(free.Left))
        position.x -= free.Left;
    else if (Negative(free.Right))
        position.x += free.Right;
    if (Negative(free.Bottom))
        position.y -= free.Bottom;
    else if (Negative(free.Top))
        position.y += free.Top;
    const glm::dvec2 corner = glm::dvec2(position) + pivotToCorner;
    const glm::dvec2 wholePixel(RoundEven(corner.x), RoundEven(corner.y));
    rectangle.Host()->SetPosition({wholePixel - pivotToCorner, 0});
}

void PlaceRelativeToCenter(Rectangle& rectangle, glm::vec2 relative)
{
    rectangle.Host()->SetPosition({(relative + 1.0f) * 0.5f * Canvas::Screen(), 0});
    CorrectPositionResolution(rectangle, {});
}

void SetUIRectParent(Rectangle& rectangle, Rectangle& parent)
{
    Object& host = *rectangle.Host();
    host.SetParent(parent.Host());
    rectangle.SetAnchors({0, 0}, {1, 1});
    rectangle.SetOffsets({0, 0}, {0, 0});
    host.SetLocalPosition({host.LocalPosition().x, host.LocalPosition().y, 0});
    host.SetLocalScale(glm::vec3(1));
}

void Move(Transform& transform, glm::vec3 delta)
{
    transform.SetLocalPosition(transform.LocalPosition() + delta / transform.Scale());
}

void ResetTransform(Transform& transform)
{
    CopyValues(transform, glm::vec3(0), glm::identity<glm::quat>(), glm::vec3(1));
}

void CopyValues(Transform& transform, glm::vec3 position, glm::quat rotation, glm::vec3 scale)
{
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(rotation);
    transform.SetLocalScale(scale);
}

int32_t ActiveChildCount(const Object& object)
{
    int32_t count = object.ActiveInTree();
    for (const auto& child : object.Children())
        count += ActiveChildCount(*child);
    return count;
}

Ref<Component> GetOrAddComponent(Object& object, const ComponentType& type)
{
    const Ref<Component> found = object.Get(type);
    return found ? found : object.Add(type);
}

Label& SetText(Label& label, std::string_view text)
{
    label.SetText(text);
    return label;
}

Label& SetText(Label& label, std::string_view text, glm::vec4 colour)
{
    const glm::vec4 bytes = glm::clamp(colour, 0.0f, 1.0f) * 255.0f;
    const auto byte = [](float value) { return RoundEven<uint8_t>(value); };
    return SetText(label, fmt::format("<color=#{:02X}{:02X}{:02X}{:02X}>{}</color>", byte(bytes.r), byte(bytes.g),
                                      byte(bytes.b), byte(bytes.a), text));
}

Image& SetImage(Image& image, std::string_view address)
{
    image.SetPicture(Assets::LoadNow<Picture>(address));
    return image;
}
}
