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
    glm::vec2 position{0};
    uint32_t ownerVid = 0; // only this player may take it yet; 0 = everybody may
    std::string owner;     // the player's name
    uint32_t revision = 0; // changes with the owner
    Milliseconds ownedUntil = 0, vanishesAt = 0;
};

// Something that a player can see. One of the three pointers is set.
struct VisibleEntity
{
    uint32_t vid, revision; // see WorldEntity::revision
    glm::vec2 position;
    const WorldEntity* entity = nullptr;
    const GroundItem* item = nullptr;
    const OfflineShop* shop = nullptr;
};
}
