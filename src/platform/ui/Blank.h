#pragma once
#include "ui/Graphic.h"

namespace Platform
{
// An invisible graphic that takes fingers.
class Blank final : public Graphic
{
public:
    bool IsBackground() const override { return true; }
    void Draw(Painter&) override {}
    static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); }
};
}
