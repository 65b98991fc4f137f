#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's movement, and the position that others see.
class Movement final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void Move(const PacketCGMove& request);
    glm::vec2 PositionOfAttack(const PacketCGMove& request, Milliseconds now) const;
    std::optional<glm::vec2> PositionBeforeOpponent(const PacketCGMove& request, Milliseconds now) const;
};
}
