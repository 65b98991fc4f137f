#pragma once

namespace GameMain
{
// Takes the dragged object when it is released over this surface, even below other objects.
struct DropSurface
{
    virtual void TakeDrop() = 0;

protected:
    ~DropSurface() = default;
};
}
