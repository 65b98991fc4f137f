#pragma once
#include "core/Namespaces.h"
#include "drawing/Shapes.h"
#include "runtime/Object.h"

namespace GameMain
{
// Shows a QR code with a link to the game's web site that names the inviting player. Its object needs an Image.
class ReferralQrCode final : public Component
{
public:
    Colour Dark = Colour(0, 0, 0), Light = Colour(255, 255, 255);

    void GenerateQR(); // for the last login; shows nothing if no web site is configured
    static std::string Link(std::string_view site, std::string_view username);
    static void Fields(auto& self, auto&& field)
    {
        field("Dark", self.Dark);
        field("Light", self.Light);
    }
};
}
