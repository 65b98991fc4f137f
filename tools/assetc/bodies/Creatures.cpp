#include "Creatures.h"

using namespace Platform;

const std::vector<Creature>& Creatures()
{
    static const auto hex = [](uint32_t rgb) { return Colour::Hex(rgb); };
    static const Fur dog{{hex(0x6B4A30), hex(0xA87C4F), hex(0xDCC39A)}, hex(0x1B191C), 0, true},
        grey{{hex(0x4A5059), hex(0x8B9198), hex(0xB4B0A6)}, hex(0xF2C35A)},
        black{{hex(0x23262F), hex(0x3A3E4A), hex(0x5A5C66)}, hex(0xF06A3A), 0.3f},
        white{{hex(0x8FA0B6), hex(0xB9C4D0), hex(0xD8DCDE)}, hex(0x7FD4FF), 1};
    static const std::vector<Creature> all{
        {"dog", "dog", [](CreatureSkin& skin) { AddWolf(skin, dog); }},
        {"wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, grey); }},
        {"black-wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, black); }},
        {"whitemane", "whitemane", [](CreatureSkin& skin) { AddWolf(skin, white); }},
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
        {"star", "star-stone", [](CreatureSkin& skin) { AddStarStone(skin, hex(0xF4F0FF)); }}, // each race tints it
    };
    return all;
}
