#pragma once
#include "CreatureSkin.h"
#include <functional>

struct Creature
{
    std::string name, rig, motions; // files and folders of these names
    std::function<void(CreatureSkin&)> add;
    float room = 1;                  // that its motions take, for pictures
    bool isDrawn = true;             // false: moves as another one does
    glm::vec3 from{1, 0.12f, 0.12f}; // the side that shows most of its motions
};
const std::vector<Creature>& Creatures();

// How a wolf or dog looks.
struct Fur
{
    CreatureSkin::Coat coat;
    Platform::Colour eyes;
    float mane = 0; // 0: short hair, 1: a lion's
    bool isTame = false;
};

void AddWolf(CreatureSkin& skin, const Fur& look);
void AddBoar(CreatureSkin& skin);
void AddBear(CreatureSkin& skin);
void AddHorse(CreatureSkin& skin, bool isCharger); // a black one
void AddSpider(CreatureSkin& skin);
void AddThornbush(CreatureSkin& skin);
void AddSprite(CreatureSkin& skin, bool isIce);
void AddRaven(CreatureSkin& skin);
void AddStarStone(CreatureSkin& skin, Platform::Colour glow);
void AddBarrowWalker(CreatureSkin& skin, bool isKing);
