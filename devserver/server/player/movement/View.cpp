#include "server/player/movement/View.h"
#include "core/GameTypes.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include <algorithm>
#include <cmath>

namespace DevServer
{
namespace
{
// Units; entities are announced when nearer than Near, and removed when farther than Far.
constexpr float Near = 150, Far = 170;
}

// Compares what the client knows with what is there, and sends the difference. Both lists are sorted by VID.
void View::Update(const std::vector<VisibleEntity>& visible, Milliseconds now)
{
    const glm::vec2 eye = _body->PositionAt(now);
    std::vector<Known> next;
    next.reserve(_known.size() + 8);
    auto known = _known.begin();
    const auto forget = [&] {
        TakeAway(known->vid, known->isItem, known->isShop);
        ++known;
    };
    for (const VisibleEntity& entity : visible)
    {
        while (known != _known.end() && known->vid < entity.vid)
            forget(); // it is gone
        const bool isKnown = known != _known.end() && known->vid == entity.vid;
        const bool isInSight = entity.entity == _body || glm::distance(eye, entity.position) <= (isKnown ? Far : Near);
        if (isInSight)
        {
            const bool hasChanged = isKnown && known->revision != entity.revision;
            // The revision of an item changes when its owner's right to it ends.
            if (hasChanged && entity.item)
                Send(PacketGCItemOwnership{entity.vid, entity.item->ownerVid, entity.item->owner});
            else if (!isKnown || hasChanged)
                Announce(entity, now);
            next.push_back({entity.vid, entity.revision, entity.item != nullptr, entity.shop != nullptr});
            if (isKnown) ++known;
        }
        else if (isKnown)
            forget();
    }
    while (known != _known.end())
        forget();
    _known = std::move(next);
}

void View::Announce(const VisibleEntity& entity, Milliseconds now)
{
    if (entity.entity) return entity.entity->Announce(_player, now);
    if (entity.shop) return _player.offlineShops.Announce(*entity.shop);
    Send(PacketGCItemGroundAdd{entity.position.x, entity.position.y, 0, entity.vid, entity.item->item.Vnum});
    if (entity.item->ownerVid) Send(PacketGCItemOwnership{entity.vid, entity.item->ownerVid, entity.item->owner});
}

void View::TakeAway(uint32_t vid, bool isItem, bool isShop)
{
    if (isItem)
        Send(PacketGCItemGroundDel{vid});
    else if (isShop)
        Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_REMOVE_SHOP_ENTITY, .RemoveShopEntity = vid});
    else
        Send(PacketGCCharacterDelete{vid});
}

bool View::Sees(const WorldEntity& entity) const
{
    const auto known = std::ranges::lower_bound(_known, entity.Vid(), {}, &Known::vid);
    return known != _known.end() && known->vid == entity.Vid();
}

// Announces the player anew. The client then forgets the items on the ground, so they have to be sent again.
void View::AnnounceAgain()
{
    _body->Reappear();
    std::erase_if(_known, [](const Known& known) { return known.isItem; });
    _world.RefreshViews();
}

// Sends the marks of NPCs and gates on the atlas, relative to the corner of the map.
void View::SendNpcMarks()
{
    const std::string map = _world.atlas.MapAt(_body->Destination());
    const glm::ivec2 base(_world.atlas.MapOriginAt(_body->Destination()));
    PacketGCNPCPosition people;
    for (const auto& [vid, entity] : _world.entities)
        if (((entity->type == TYPE_NPC && entity->npc) || entity->type == TYPE_WARP) &&
            _world.atlas.MapAt(entity->Destination()) == map)
            people.NpcPositions.push_back({uint8_t(entity->type), entity->race,
                                           int32_t(entity->Destination().x) - base.x,
                                           int32_t(entity->Destination().y) - base.y});
    Send(people);
}

void View::Begin() { _known = {{_body->Vid(), _body->revision, false, false}}; }
}
