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

    Rect ToVisiblePixels(Rect local) const; // converts an area in the units of its rectangle
};

bool IsWithin(const Object& object, const Object& outer); // is it `outer`, or one of its children at any depth?
void WalkScreens(bool withHidden, const std::function<void(const ScreenPart&)>& visit); // in tree order
}
