#pragma once
#include "core/Names.h"
#include "drawing/Shapes.h"
#include "runtime/Object.h"

namespace GameMain
{
// Shows a code that leads a friend to the game's web site, with who sent him. Stands beside an Image.
class ReferralQrCode final : public Component
{
public:
    Colour Dark = Colour(0, 0, 0), Light = Colour(255, 255, 255);

    void GenerateQR(); // nothing to see when the deployment has no web site
    static std::string Link(std::string_view site, std::string_view username);
    static void Fields(auto& self, auto&& field)
    {
        field("Dark", self.Dark);
        field("Light", self.Light);
    }
};
}
