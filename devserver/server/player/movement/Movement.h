#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's steps, and where others see them.
class Movement final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void Go(const PacketCGMove& request);
    glm::vec2 PlaceOf(const PacketCGMove& request, Milliseconds now);
    std::optional<glm::vec2> PlaceBeforeRival(const PacketCGMove& request, Milliseconds now) const;
};
}
