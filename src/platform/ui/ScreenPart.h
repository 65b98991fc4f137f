#pragma once
#include "drawing/Shapes.h"
#include <functional>
#include <string>

namespace Platform
{
class Object;

// An object with a rectangle on a canvas. Areas are in pixels.
struct ScreenPart
{
    const Object& object;
    const std::string& path; // names from the root down to the object
    Rect clip;               // the area that the scroll areas around it leave visible
    Rect area;               // its own area, clipped
    bool isShown;

    Rect Seen(Rect own) const; // the visible area of a part of its rectangle, which is in units
};

bool IsWithin(const Object& object, const Object& outer);                             // below it, or the same one
void WalkScreens(bool withHidden, const std::function<void(const ScreenPart&)>& see); // in tree order
}
