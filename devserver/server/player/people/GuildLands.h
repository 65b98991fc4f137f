#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The guild's land and its buildings.
class GuildLands final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void SendLands();                          // those of the present map
    bool IsOccupied(glm::vec2 position) const; // by a house

private:
    // "build d VID" tears a building down. "build c 14043 1200 3000 0 0 90" builds: the kind, x and y in hundredths of
    // a unit, two unused numbers, and the direction in degrees.
    void HandleCommand(const CommandWords& words);
    void Build(const CommandWords& words);
    void TearDown(uint32_t vid);
    bool PayFor(const GameMain::MetaData::GuildBuilding& building); // if it fails, the player is told why
    bool OwnsLandAt(glm::vec2 position);
};
}
