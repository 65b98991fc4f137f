#pragma once

namespace GameMain
{
// Receives the dragged object when it is released here, even below other objects.
struct DropTarget
{
    virtual void AcceptDrop() = 0;

protected:
    ~DropTarget() = default;
};
}
