#pragma once
#include "core/Items.h"
#include "server/world/WorldEntity.h"

namespace DevServer
{
struct OfflineShop;

// An item on the ground. Money has its amount in a socket.
struct GroundItem
{
    GameItemData item;
    glm::vec2 place{0};
    uint32_t ownerVid = 0; // only this player may take it yet; 0 = everybody may
    std::string owner;
    uint32_t appearance = 0;  // changes with the owner
    Moment free = 0, end = 0; // when everybody may take it, and when it vanishes
};

// Something that a player can see. One of the three pointers is set.
struct VisibleEntity
{
    uint32_t vid, appearance;
    glm::vec2 place;
    const WorldEntity* entity = nullptr;
    const GroundItem* item = nullptr;
    const OfflineShop* shop = nullptr;
};
}
