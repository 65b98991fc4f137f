#pragma once
#include "CreatureSkin.h"
#include <functional>

struct Creature
{
    std::string name, rig; // the latter a file
    std::function<void(CreatureSkin&)> add;
};
const std::vector<Creature>& Creatures();

// The look of a wolf or a dog.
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
void AddHorse(CreatureSkin& skin, bool isCharger); // a charger is black
void AddSpider(CreatureSkin& skin);
void AddThornbush(CreatureSkin& skin);
void AddSprite(CreatureSkin& skin, bool isIce);
void AddRaven(CreatureSkin& skin);
void AddStarStone(CreatureSkin& skin, Platform::Colour glow);
void AddBarrowWalker(CreatureSkin& skin, bool isKing);
