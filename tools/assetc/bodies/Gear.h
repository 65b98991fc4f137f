#pragma once
#include "SkinnedMesh.h"
#include "WordReader.h"

struct GearColours
{
    Platform::Colour steel = Platform::Colour::Hex(0xC4CEDA), trim = Platform::Colour::Hex(0xC79A4E),
                     grip = Platform::Colour::Hex(0x4A3024), wood = Platform::Colour::Hex(0x6B4A30),
                     cloth = Platform::Colour::Hex(0x9C3B35);
};
// Makes gear from its kind and colours: `sword steel=#C4CEDA trim=#C79A4E gem=#8FE0D0 size=1.1`. The grip is at the
// origin, the blade points along +z, its edge and the flight of arrows along -y.
SkinnedMesh MakeWeapon(WordReader line);
std::pair<glm::vec3, glm::vec3> BowTips(const SkinnedMesh& bow); // where its string is tied: below and above
inline constexpr Platform::Colour BowStringColour{236, 226, 200};

// Makes an object that never moves, such as `flag #9C3B35`. It stands on the ground.
SkinnedMesh MakeObject(WordReader line);
