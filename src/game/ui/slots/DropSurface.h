#pragma once

namespace GameMain
{
// Takes what hangs on the pointer when that is let go over it, also below other things.
struct DropSurface
{
    virtual void TakeDrop() = 0;

protected:
    ~DropSurface() = default;
};
}
