#include "Creatures.h"

using namespace Platform;

const std::vector<Creature>& Creatures()
{
    static const WolfColours Dog{.coat = {Colour::Hex(0x6B4A30), Colour::Hex(0xA87C4F), Colour::Hex(0xDCC39A)},
                                 .eyes = Colour::Hex(0x1B191C),
                                 .isTame = true};
    static const WolfColours Grey{.coat = {Colour::Hex(0x4A5059), Colour::Hex(0x8B9198), Colour::Hex(0xB4B0A6)},
                                  .eyes = Colour::Hex(0xF2C35A)};
    static const WolfColours Black{.coat = {Colour::Hex(0x23262F), Colour::Hex(0x3A3E4A), Colour::Hex(0x5A5C66)},
                                   .eyes = Colour::Hex(0xF06A3A),
                                   .mane = 0.3f};
    static const WolfColours White{.coat = {Colour::Hex(0x8FA0B6), Colour::Hex(0xB9C4D0), Colour::Hex(0xD8DCDE)},
                                   .eyes = Colour::Hex(0x7FD4FF),
                                   .mane = 1};
    static const Colour StarGlow = Colour::Hex(0xF4F0FF); // almost white: each race tints it
    static const std::vector<Creature> all{
        {"dog", "dog", [](CreatureSkin& skin) { AddWolf(skin, Dog); }},
        {"wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, Grey); }},
        {"black-wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, Black); }},
        {"whitemane", "whitemane", [](CreatureSkin& skin) { AddWolf(skin, White); }},
        {"boar", "boar", AddBoar},
        {"bear", "bear", AddBear},
        {"horse", "horse", [](CreatureSkin& skin) { AddHorse(skin, false); }},
        {"charger", "horse", [](CreatureSkin& skin) { AddHorse(skin, true); }},
        {"spider", "spider", AddSpider},
        {"thornbush", "thornbush", AddThornbush},
        {"emberling", "sprite", [](CreatureSkin& skin) { AddSprite(skin, false); }},
        {"rimeling", "sprite", [](CreatureSkin& skin) { AddSprite(skin, true); }},
        {"barrow-walker", "barrow-walker", [](CreatureSkin& skin) { AddBarrowWalker(skin, false); }},
        {"barrow-king", "barrow-king", [](CreatureSkin& skin) { AddBarrowWalker(skin, true); }},
        {"raven", "raven", AddRaven},
        {"star", "star-stone", [](CreatureSkin& skin) { AddStarStone(skin, StarGlow); }},
    };
    return all;
}
