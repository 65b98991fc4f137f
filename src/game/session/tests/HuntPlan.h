#pragma once
#include "CombatTest.h"
#include <random>

namespace GameMain::Testing
{
ENUMERATION(HuntControl, uint8_t, AutoHunt, Taps, AttackButton)
ENUMERATION(HuntPosture, uint8_t, OnFoot, Mounted, Masked)
ENUMERATION(HuntTerrain, uint8_t, Field, Walls, Shore) // Walls: also cliffs

// The circumstances of one hunt.
struct HuntPlan
{
    std::string place; // where the prey lives, as in the world's file
    uint32_t prey = 0; // race
    HuntTerrain terrain = HuntTerrain::Field;
    HuntPosture posture = HuntPosture::OnFoot;
    uint32_t mask = 0; // race; 0 = none
    HuntControl control = HuntControl::AutoHunt;
    uint32_t weapon = 0; // the first one of its kind
    bool hasArrows = false;
    double frameTime = 0;    // seconds
    bool stutters = false;   // some frames take a quarter of a second
    bool hasLongWay = false; // the player comes from far away, without a stop

    std::string Describe() const;
};

HuntPlan DrawHunt(std::mt19937& random, const std::vector<DevServer::Spawn>& spawns, const CharacterBuild& build);
}
