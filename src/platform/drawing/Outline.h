#pragma once
#include "drawing/MeshView.h"

namespace Platform
{
// Draws an outline around everything below its object, where nothing is in front of it.
class Outline final : public Component
{
public:
    Colour Edge, Glow;     // the line, and a weaker one, twice as wide, only in front of other bodies
    float Width = 1.5f;    // of the line, in pixels of a picture that is 720 pixels high
    int IgnoredLayer = -1; // objects on this layer have no outline; -1 = none
    bool IsShown = false;
    Ref<Object> Mount; // outlined together with its rider, without an edge between them

    std::vector<Ref<MeshView>> Targets() const; // the visible views below its object and the mount
    void Flash();                               // a short white flash for a hit, even if IsShown is false
    float Strength() const;                     // opacity
    Colour Tint(Colour colour) const;           // whitened during a flash

    static const std::vector<Outline*>& All() { return _all; } // includes those that were destroyed in this frame
    void Activated() override { _all.push_back(this); }
    void Deactivated() override { std::erase(_all, this); }
    static void Fields(auto& self, auto&& field)
    {
        field("Edge", self.Edge);
        field("Glow", self.Glow);
        field("Width", self.Width);
        field("IsShown", self.IsShown);
    }

private:
    float FlashLeft() const; // 1 to 0
    static inline std::vector<Outline*> _all;
    double _lastFlash = -100; // Clock::Time()
};
}
