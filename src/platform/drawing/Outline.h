#pragma once
#include "drawing/MeshView.h"

namespace Platform
{
// Light around the edges of chosen bodies, where nothing stands in front of them.
class Outline final : public Component
{
public:
    Colour Edge, Glow;     // the line, and the weaker one around it
    float Width = 1.5f;    // of the line, in pixels of a picture 720 high
    int IgnoredLayer = -1; // what stands there has no edge; -1: none
    bool IsShown = false;
    Ref<Object> Mount; // one body with whom it carries: no edge between them

    std::vector<Ref<MeshView>> Targets() const; // all below its object
    void Flash();                               // white and short, for a blow; shown or not
    float Strength() const;
    Colour Tint(Colour colour) const; // of this moment

    static const std::vector<Outline*>& All() { return _all; } // with those that died in this frame
    void Activated() override { _all.push_back(this); }
    void Deactivated() override { std::erase(_all, this); }
    static void Fields(auto& self, auto&& field)
    { field("Edge", self.Edge), field("Glow", self.Glow), field("Width", self.Width), field("IsShown", self.IsShown); }

private:
    float FlashLeft() const; // 1 to 0
    static inline std::vector<Outline*> _all;
    double _flashed = -100;
};
}
