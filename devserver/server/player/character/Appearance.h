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
    void Update();                             // from the worn items and the points
    bool HidesWeapon(const ItemData& costume); // whether others see it instead of the weapon, which must have its type

private:
    void ShowEquipment(uint32_t vid); // of another player, in a window
};
}
