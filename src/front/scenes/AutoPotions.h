#pragma once
#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace GameMain
{
// Uses potions automatically, as the player has chosen in GameAutoPotionSetting.
class AutoPotions
{
public:
    void Drink(double now); // now: seconds; call it in each frame while the player is alive

private:
    struct Water // a potion with a lasting effect
    {
        bool isOn;
        int32_t now, most, percent, tenths;
        uint32_t items[2];
        bool chosen[2];
    };
    static void DrinkWater(const Water& water, double now, double& next);
    static void DrinkAll(const std::map<int32_t, bool>& chosen, std::vector<uint32_t>& used); // one of each kind
    static bool DrinkFirst(std::span<const uint32_t> items); // the first of them in the bag; false if there is none
    static void DrinkBest(std::span<const uint32_t> items);  // ordered from the best on

    double _regular = 0, _danger = 0, _waterHP = 0, _waterMP = 0, _waters = 0, _dews = 0; // times of the next checks
    std::vector<uint32_t> _used;
};
}
