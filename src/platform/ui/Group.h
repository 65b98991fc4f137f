#pragma once
#include "runtime/Object.h"
#include "ui/Marks.h"

namespace Platform
{
// Settings for all graphics at and below its object.
class Group final : public Component
{
public:
    Group() { SetTypeFlags(GroupFlag); }

    float Alpha = 1;           // multiplies with that of the parent groups
    bool Interactable = true;  // off: no widget of the group takes input
    bool BlocksPointer = true; // off: fingers pass through the group
    bool IgnoreParentGroups = false;
    bool Zooms = false; // its size changes all the time: letters and icons are stretched from a few prepared sizes

    static void Fields(auto& self, auto&& field)
    {
        field("Alpha", self.Alpha);
        field("Interactable", self.Interactable);
        field("BlocksPointer", self.BlocksPointer);
        field("IgnoreParentGroups", self.IgnoreParentGroups);
        field("Zooms", self.Zooms);
    }
};

// The state that an object inherits from the groups of its parents and from the frame that it stands on.
struct GroupState
{
    float alpha = 1;
    bool interactable = true, blocksPointer = true, zooms = false;
    const struct FrameStyle* frameBelow = nullptr; // the frame that the object stands on, or null
    float labelDrop = 0;                           // units by which labels are drawn lower, on a pressed button
    float scale = 1;                               // `scale` and `shift` apply to world positions
    glm::vec3 shift{0};

    void Apply(const Group& group) // for each group, from the root down
    {
        if (group.IgnoreParentGroups)
        {
            alpha = 1;
            interactable = blocksPointer = true; // `zooms` stays: the parents still change its size
        }
        alpha *= group.Alpha;
        interactable &= group.Interactable;
        blocksPointer &= group.BlocksPointer;
        zooms |= group.Zooms;
    }
    void ScaleAround(glm::vec3 centre, float factor)
    {
        shift += centre * (scale * (1 - factor));
        scale *= factor;
    }
    static GroupState Of(const Object& object); // only what groups set; the rest keeps its defaults
    static bool TakesInput(const Object& object) { return Of(object).interactable; }
};
}
