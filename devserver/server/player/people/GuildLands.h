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
    void SendLands(); // those of the present map

private:
    void Answer(const CommandWords& words); // "build c 14043 1200 3000 0 0 90", "build d VID"
    void Build(const CommandWords& words);
    void TearDown(uint32_t vid);
    bool IsBuiltUp(glm::vec2 place) const; // by another house
    bool OwnsLandAt(glm::vec2 place);
};
}
