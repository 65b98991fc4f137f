#pragma once
#include "drawing/Shapes.h"
#include <functional>
#include <string>

namespace Platform
{
class Object;

// Something with a place on a canvas. Areas are in pixels.
struct ScreenPart
{
    const Object& object;
    const std::string& path; // from its root
    Rect clip;               // what scroll areas around it let through
    Rect area;               // what is left of its own
    bool isShown;

    Rect Seen(Rect own) const; // of a part of its rectangle
};

bool IsWithin(const Object& object, const Object& outer);                             // below it, or the same one
void WalkScreens(bool withHidden, const std::function<void(const ScreenPart&)>& see); // as they stand in the tree
}
