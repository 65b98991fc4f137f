#pragma once
#include "core/Items.h"
#include "server/Creature.h"

namespace DevServer
{
struct OfflineShop;

// What lies on the ground; money holds its amount in a socket.
struct GroundItem
{
    GameItemData item;
    glm::vec2 place{0};
    uint32_t ownerVid = 0; // nobody else may take it yet
    std::string owner;
    uint32_t appearance = 0;  // changes with the owner
    Moment free = 0, end = 0; // when everybody may take it, and when it vanishes
};

// What a player can see from where he stands: one of the three.
struct Sight
{
    uint32_t vid, appearance;
    glm::vec2 place;
    const Creature* creature = nullptr;
    const GroundItem* item = nullptr;
    const OfflineShop* shop = nullptr;
};
}
