#pragma once
#include <cstdint>
#include <map>
#include <span>

namespace GameMain
{
// Uses potions automatically, as the player has chosen in GameAutoPotionSetting.
class AutoPotions
{
public:
    void Drink(double now); // now: seconds; call it in each frame while the player is alive

private:
    void DrinkRegular(double now);     // while a value is below the player's own limit
    void DrinkForAutoHunt(double now); // keeps the player alive during auto-hunt, whatever the settings are

    // Times of the next checks, in seconds. WaterHP and WaterMP restore health and spirit over time. Other waters, and
    // dews, strengthen the character.
    double _nextRegular = 0, _nextAutoHunt = 0, _nextWaterHP = 0, _nextWaterMP = 0, _nextWaters = 0, _nextDews = 0;
};
}
