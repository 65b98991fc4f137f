#include "Creatures.h"

using namespace Platform;

const std::vector<Creature>& Creatures()
{
    static const auto hex = [](uint32_t rgb) { return Colour::Hex(rgb); };
    static const Fur dog{{hex(0x6B4A30), hex(0xA87C4F), hex(0xDCC39A)}, hex(0x1B191C), 0, true},
        grey{{hex(0x4A5059), hex(0x8B9198), hex(0xB4B0A6)}, hex(0xF2C35A)}, black{{hex(0x23262F), hex(0x3A3E4A), hex(0x5A5C66)}, hex(0xF06A3A), 0.3f},
        white{{hex(0x8FA0B6), hex(0xB9C4D0), hex(0xD8DCDE)}, hex(0x7FD4FF), 1};
    static const std::vector<Creature> all{
        {"dog", "dog", "wolf", [](CreatureSkin& skin) { AddWolf(skin, dog); }, 1.15f, false},
        {"wolf", "wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, grey); }, 1.15f},
        {"black-wolf", "wolf", "wolf", [](CreatureSkin& skin) { AddWolf(skin, black); }, 1.15f, false},
        {"whitemane", "whitemane", "wolf", [](CreatureSkin& skin) { AddWolf(skin, white); }, 1.15f, false},
        {"boar", "boar", "boar", AddBoar, 1.1f},
        {"bear", "bear", "bear", AddBear, 1.25f},
        {"horse", "horse", "horse", [](CreatureSkin& skin) { AddHorse(skin, false); }, 1.1f},
        {"charger", "horse", "horse", [](CreatureSkin& skin) { AddHorse(skin, true); }, 1.1f, false},
        {"spider", "spider", "spider", AddSpider, 1.2f, true, {0.75f, 0.4f, 0.6f}},
        {"thornbush", "thornbush", "thornbush", AddThornbush, 1.0f, true, {0.75f, 0.15f, 0.7f}},
        {"emberling", "sprite", "sprite", [](CreatureSkin& skin) { AddSprite(skin, false); }, 1.05f, true, {0.75f, 0.15f, 0.7f}},
        {"rimeling", "sprite", "sprite", [](CreatureSkin& skin) { AddSprite(skin, true); }, 1.2f, false},
        {"barrow-walker", "barrow-walker", "barrow-walker", [](CreatureSkin& skin) { AddBarrowWalker(skin, false); }, 1.1f, true, {0.9f, 0.12f, 0.5f}},
        {"barrow-king", "barrow-king", "barrow-walker", [](CreatureSkin& skin) { AddBarrowWalker(skin, true); }, 1.05f, false},
        {"raven", "raven", "raven", AddRaven, 1.5f, true, {0.85f, 0.3f, 0.55f}},
        {"star", "star-stone", "star-stone", [](CreatureSkin& skin) { AddStarStone(skin, hex(0xF4F0FF)); }, 1.3f}, // each race tints it
    };
    return all;
}
