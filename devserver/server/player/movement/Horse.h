#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The horse that the player rides.
class Horse final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Ride(bool isRiding); // false = dismount

private:
    uint32_t ChooseHorse() const; // the race of the player's best horse
};
}
