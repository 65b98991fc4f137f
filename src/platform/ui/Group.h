#pragma once
#include "runtime/Object.h"
#include "ui/Marks.h"

namespace Platform
{
// Rules for everything on a screen from this object down.
class Group final : public Component
{
public:
    Group() { SetMark(GroupMark); }

    float Alpha = 1;           // multiplies with the groups above
    bool Interactable = true;  // off: no widget below takes input
    bool BlocksPointer = true; // off: what lies below lets fingers through
    bool IgnoreParentGroups = false;

    static void Fields(auto& self, auto&& field)
    {
        field("Alpha", self.Alpha);
        field("Interactable", self.Interactable);
        field("BlocksPointer", self.BlocksPointer);
        field("IgnoreParentGroups", self.IgnoreParentGroups);
    }
};

// What all groups from an object upwards come to.
struct GroupState
{
    float alpha = 1;
    bool interactable = true, blocksPointer = true;

    void Apply(const Group& group) // going down
    {
        if (group.IgnoreParentGroups) *this = {};
        alpha *= group.Alpha;
        interactable &= group.Interactable;
        blocksPointer &= group.BlocksPointer;
    }
    static GroupState Of(const Object& object);
};
}
