#pragma once

namespace GameMain
{
// A component that takes the dragged object of the MouseController when it is released over the component's object,
// even if other objects are on top.
struct DropTarget
{
    virtual void AcceptDrop() = 0;

protected:
    ~DropTarget() = default;
};
}
