#pragma once
#include "server/world/World.h"

// The growth of characters: stats, skills and levels.
namespace DevServer
{
constexpr int32_t HealthOfVitality = 40, SpiritOfMind = 20; // for each point
// Skill levels: points teach up to the first, books up to the second.
constexpr uint8_t LearnedByPoints = 20, PerfectMaster = 40;
constexpr int32_t FirstPoints = 3; // of a new character, or with a new skill path

// Returns the first skill of the character's path, and the end behind the last one. Without a path, both are 0.
std::pair<int32_t, int32_t> PathOf(const SimplePlayerInformation& info);
void LearnPath(Character& character);            // gives it the skills of its path
void BeginLife(Character& character);            // points and skills of a new character
int32_t LeftToLearn(const Character& character); // skill points that its path can still use; books teach the rest
bool LearnToRide(Character& character);          // once the level is high enough; false if nothing changes
void KnowTongues(Character& character);          // teaches all languages
void PutPotionsAtHand(Character& character);     // puts potions into the quick slots, for walking and riding
uint8_t GradeOf(uint8_t skillLevel);             // skill levels count on through the grades
}
