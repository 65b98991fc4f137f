#include "core/GameTypes.h"
#include "net/packets/GCWorld.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

// Items with a special use.
namespace DevServer
{
namespace
{
constexpr uint32_t Campfire = 27600, Mirror = 70065, Cape = 70038, Finders[] = {27989, 50004, 76006};
}

bool GameConnection::UseSpecial(ItemPos pos)
{
    const uint32_t vnum = ItemAt(pos)->Vnum;
    if (std::ranges::count(Finders, vnum)) return FindStar(pos);
    const ItemData& kind = *FindItemKind(vnum);
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_BAIT)
    {
        PutOnHook(pos);
        return true;
    }
    if (kind.Type == ITEM_TYPE_SKILLBOOK)
    {
        if (Read(ItemAt(pos)->Sockets[0])) Take(pos, 1);
        return true;
    }
    if (kind.Type == ITEM_TYPE_SKILLFORGET)
    {
        if (Forget(ItemAt(pos)->Sockets[0])) Take(pos, 1);
        return true;
    }
    if (kind.Type == ITEM_TYPE_POLYMORPH)
    {
        WearMask(Take(pos, 1).Sockets[0]);
        return true;
    }
    if (kind.Type == ITEM_TYPE_LOTTERY)
    {
        Take(pos, 1);
        DrawLot();
        return true;
    }
    if (vnum == Campfire)
    {
        Take(pos, 1);
        LightFire();
        return true;
    }
    if (const auto potion = PotionIn(*ItemAt(pos)))
    {
        Drink(pos, *potion);
        return true;
    }
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_CREATE_STONE)
    {
        if (CutStone()) Take(pos, 1);
        return true;
    }
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_TALISMAN && kind.GetValue(0))
    {
        if (GoBack(pos)) Take(pos, 1);
        return true;
    }
    if (kind.Type == ITEM_TYPE_USE && (kind.SubType == USE_TALISMAN || kind.SubType == USE_MOVE))
    {
        Take(pos, 1);
        GoHome();
        return true;
    }
    if (kind.Type == ITEM_TYPE_PET && kind.SubType == PET_FEEDSTUFF) return FeedPet(pos);
    if (vnum != Cape) return false;
    if (ProvokeAll()) Take(pos, 1);
    return true;
}

// With bait, the next fish bites sooner.
void GameConnection::PutOnHook(ItemPos bait)
{
    if (!Holds(ITEM_TYPE_ROD)) return Inform("SAY_ROD");
    if (!std::exchange(_isBaited, true)) Take(bait, 1);
}

bool GameConnection::FeedPet(ItemPos food)
{
    constexpr uint8_t RedSparks = 1;
    const WorldEntity* pet = _pet ? _world.FindEntity(_pet) : nullptr;
    if (!pet) return false;
    _world.SendToViewers(*pet, PacketGCSpecialEffect{RedSparks, _pet});
    Take(food, 1);
    return true;
}

// Sends the distance to the nearest fallen star, as a step from 0 to 3, and its direction in degrees of the scene,
// whose x axis is mirrored.
bool GameConnection::FindStar(ItemPos pos)
{
    constexpr uint32_t Compass = 50004;
    const uint32_t uses = ItemAt(pos)->Vnum == Compass ? 10 : 6;
    constexpr float Steps[] = {10, 50, 150}; // units
    const glm::vec2 here = _body->PlaceAt(Now());
    const WorldEntity* nearest = nullptr;
    const auto away = [&](const WorldEntity& star) { return glm::distance(star.PlaceAt(Now()), here); };
    for (const auto& [vid, entity] : _world.entities)
        if (entity->type == TYPE_STONE && !Fights::IsDead(*entity) && (!nearest || away(*entity) < away(*nearest)))
            nearest = entity.get();
    if (!nearest)
    {
        Inform("SAY_NO_STAR");
        return true;
    }
    const glm::vec2 way = nearest->PlaceAt(Now()) - here;
    const auto step = std::ranges::lower_bound(Steps, away(*nearest)) - std::begin(Steps);
    Command(fmt::format("StoneDetect {} {} {}", _body->Vid(), step, int(glm::degrees(std::atan2(-way.x, way.y)))));
    if (++ItemAt(pos)->Sockets[0] >= uses)
        Take(pos);
    else
        TellUpgrade(pos);
    return true;
}

bool GameConnection::ProvokeAll()
{
    constexpr float Reach = 15; // units
    const glm::vec2 here = _body->PlaceAt(Now());
    bool hasProvoked = false;
    for (const auto& [vid, entity] : _world.entities)
    {
        if (!entity->ai || entity->type != TYPE_ENEMY || Fights::IsDead(*entity) ||
            glm::distance(entity->PlaceAt(Now()), here) > Reach)
            continue;
        _world.monsters.Provoke(*entity, *_body, Now());
        hasProvoked = true;
    }
    return hasProvoked;
}

void GameConnection::MoveBonuses(ItemPos from, ItemPos to)
{
    const GameItemData source = *ItemAt(from);
    const bool isWorn = to.WindowType == INVENTORY && to.Cell >= Equipment_Start;
    const bool isSameKind = FindItemKind(source.Vnum)->SubType == FindItemKind(ItemAt(to)->Vnum)->SubType;
    if (isWorn || !isSameKind || !source.HasAnyAttribute() || !ContainerOf(INVENTORY)->Count(Mirror))
        return Inform(DoesntFit);
    ItemAt(to)->Attr = source.Attr;
    Take(from);
    TakeFromBag(Mirror, 1);
    TellUpgrade(to);
}
}
