#include "server/player/movement/View.h"
#include "net/packets/GCWorld.h"
#include "server/connections/GameConnection.h"
#include <algorithm>

namespace DevServer
{
namespace
{
// Units. Between the two, an entity stays as it is, so that it doesn't come and go with each step of the player.
constexpr float AppearDistance = 150, DisappearDistance = 170;
}

// Compares what the client knows with what is there, and sends the difference. Both lists are sorted by VID.
void View::Update(const std::vector<VisibleEntity>& visible, Milliseconds now)
{
    const glm::vec2 position = _body->PositionAt(now);
    std::vector<KnownEntity> next;
    next.reserve(_known.size() + 8); // with room for a few new ones
    auto known = _known.begin();
    for (const VisibleEntity& entity : visible)
    {
        for (; known != _known.end() && known->vid < entity.vid; ++known)
            SendRemoval(*known); // it no longer exists
        const bool isKnown = known != _known.end() && known->vid == entity.vid;
        const float maxDistance = isKnown ? DisappearDistance : AppearDistance;
        const bool isInView = entity.entity == _body || glm::distance(position, entity.position) <= maxDistance;
        if (isInView)
        {
            const bool hasChanged = isKnown && known->revision != entity.revision;
            if (hasChanged && entity.item)
                SendOwner(*entity.item, entity.vid); // nothing else of an item can change
            else if (!isKnown || hasChanged)
                Announce(entity, now);
            next.push_back({entity.vid, entity.revision, entity.item != nullptr, entity.shop != nullptr});
        }
        else if (isKnown)
            SendRemoval(*known);
        if (isKnown) ++known;
    }
    for (; known != _known.end(); ++known)
        SendRemoval(*known);
    _known = std::move(next);
}

void View::Announce(const VisibleEntity& entity, Milliseconds now)
{
    if (entity.entity) return entity.entity->Announce(_player, now);
    if (entity.shop) return _player.offlineShops.Announce(*entity.shop);
    AnnounceItem(*entity.item, entity.vid);
}

void View::AnnounceItem(const GroundItem& item, uint32_t vid)
{
    Send(PacketGCItemGroundAdd{item.position.x, item.position.y, 0, vid, item.item.Vnum});
    if (item.ownerVid) SendOwner(item, vid);
}

void View::SendOwner(const GroundItem& item, uint32_t vid)
{
    Send(PacketGCItemOwnership{vid, item.ownerVid, item.owner});
}

void View::SendRemoval(const KnownEntity& entity)
{
    if (entity.isItem)
        Send(PacketGCItemGroundDel{entity.vid});
    else if (entity.isShop)
        Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_REMOVE_SHOP_ENTITY, .RemoveShopEntity = entity.vid});
    else
        Send(PacketGCCharacterDelete{entity.vid});
}

bool View::Sees(const WorldEntity& entity) const
{
    const auto known = std::ranges::lower_bound(_known, entity.Vid(), {}, &KnownEntity::vid);
    return known != _known.end() && known->vid == entity.Vid();
}

// Announces the player anew. The client then forgets the items on the ground, so they have to be sent again.
void View::AnnounceAgain()
{
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP); // the client also forgets the line
    _body->Reappear();
    std::erase_if(_known, [](const KnownEntity& entity) { return entity.isItem; });
    _world.RefreshViews();
}

// Sends the marks of NPCs and gates on the atlas, relative to the map's origin.
void View::SendNpcMarks()
{
    const std::string map = _world.atlas.MapAt(_body->Destination());
    const glm::ivec2 origin(_world.atlas.MapOriginAt(_body->Destination()));
    PacketGCNPCPosition packet;
    for (const auto& [vid, entity] : _world.entities)
    {
        const bool hasMark = (entity->type == TYPE_NPC && entity->npc) || entity->type == TYPE_WARP; // pets have none
        if (!hasMark || _world.atlas.MapAt(entity->Destination()) != map) continue;
        const glm::ivec2 position = glm::ivec2(entity->Destination()) - origin;
        packet.NpcPositions.push_back({uint8_t(entity->type), entity->race, position.x, position.y});
    }
    Send(packet);
}

void View::Begin() { _known = {{_body->Vid(), _body->revision, false, false}}; }
}
