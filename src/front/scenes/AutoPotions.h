#pragma once
#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace GameMain
{
// Drinks for the player what he has chosen, see GameAutoPotionSetting.
class AutoPotions
{
public:
    void Drink(double now); // in each frame while he lives; seconds

private:
    struct Water // helps for a while
    {
        bool isOn;
        int32_t now, most, percent, tenths;
        uint32_t items[2];
        bool chosen[2];
    };
    static void DrinkWater(const Water& water, double now, double& next);
    static void DrinkAll(const std::map<int32_t, bool>& chosen, std::vector<uint32_t>& used); // each kind once
    static bool DrinkFirst(std::span<const uint32_t> items);                                  // of them in the bag; false: there is none
    static void DrinkBest(std::span<const uint32_t> items);                                   // the best stand first

    double _regular = 0, _danger = 0, _waterHP = 0, _waterMP = 0, _waters = 0, _dews = 0; // when to look again
    std::vector<uint32_t> _used;
};
}
