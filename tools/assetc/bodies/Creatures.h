#pragma once
#include "CreatureSkin.h"
#include <functional>

struct Creature
{
    std::string name, rig; // the rig is the name of a file
    std::function<void(CreatureSkin&)> add;
};
const std::vector<Creature>& Creatures();

struct WolfColours // of a wolf or a dog
{
    CreatureSkin::Coat coat;
    Platform::Colour eyes;
    float mane = 0;      // length of the hair, from 0 (short) to 1 (a lion's)
    bool isTame = false; // a dog: its ears hang, its eyes don't glow
};

void AddWolf(CreatureSkin& skin, const WolfColours& wolf);
void AddBoar(CreatureSkin& skin);
void AddBear(CreatureSkin& skin);
void AddHorse(CreatureSkin& skin, bool isCharger); // a charger is black and wears a blanket
void AddSpider(CreatureSkin& skin);
void AddThornbush(CreatureSkin& skin);
void AddSprite(CreatureSkin& skin, bool isIce); // otherwise of fire
void AddRaven(CreatureSkin& skin);
void AddStarStone(CreatureSkin& skin, Platform::Colour glow);
void AddBarrowWalker(CreatureSkin& skin, bool isKing);
