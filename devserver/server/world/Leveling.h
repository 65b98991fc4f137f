#pragma once
#include "server/world/World.h"

// The growth of characters: stats, skills and levels.
namespace DevServer
{
constexpr int32_t HealthPerVitality = 40, SpiritPerIntelligence = 20; // for each point
// Skill levels count on through the grades.
constexpr uint8_t MaxLevelByPoints = 20; // higher levels need books
constexpr uint8_t PerfectMaster = 40;    // the highest level
constexpr int32_t FirstPoints = 3;       // of each kind, for a new character; skill points come with the path

uint8_t SkillGradeOf(uint8_t skillLevel); // 0 to 3

// Returns the first skill of the character's path, and the end after the last one. Without a path, both are 0.
std::pair<int32_t, int32_t> PathSkillsOf(const SimplePlayerInformation& info);
void AddPathSkills(Character& character);              // at the level that suits the character
int32_t UsableSkillPoints(const Character& character); // that the skills of the path can still use

void InitialisePoints(Character& character);    // and skills, of a new character
bool LearnToRide(Character& character);         // once the level is high enough; false if nothing changes
void TeachLanguages(Character& character);      // everybody understands all of them
void AddPotionQuickSlots(Character& character); // for walking and riding, if there are potions in the bag
}
