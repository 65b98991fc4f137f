#pragma once
#include "server/World.h"

// The growth of characters: stats, skills and levels.
namespace DevServer
{
void BeginLife(Character& character);            // points and skills of a new character
int32_t LeftToLearn(const Character& character); // skill points that its path can still use; books teach the rest
bool LearnToRide(Character& character);          // once the level is high enough; false if nothing changes
void KnowTongues(Character& character);          // teaches all languages
void PutPotionsAtHand(Character& character);     // puts potions into the quick slots, for walking and riding
uint8_t GradeOf(uint8_t skillLevel);             // skill levels count on through the grades
}
