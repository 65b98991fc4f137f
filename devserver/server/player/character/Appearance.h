#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The player's appearance for others: clothes, weapon, speed.
class Appearance final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Update(); // from the worn items and the points
    // Returns whether others see the costume instead of the worn weapon. Both must be of the same type.
    bool HidesWeapon(const ItemData& costume);

private:
    void ShowEquipment(uint32_t vid); // of another player, in a window
};
}
