#pragma once
#include "server/World.h"

// How characters grow, and what it costs them.
namespace DevServer
{
void BeginLife(Character& character);            // points and skills of who plays for the first time
int32_t LeftToLearn(const Character& character); // points that the skills of its path still take; after that, books teach
bool LearnToRide(Character& character);          // as soon as it is grown; false: not now
void KnowTongues(Character& character);          // those of all lands
void PutPotionsAtHand(Character& character);     // on foot and on horseback
uint8_t GradeOf(uint8_t skillLevel);             // which counts on through the grades
}
