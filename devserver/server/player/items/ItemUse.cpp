#include "server/player/items/ItemUse.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "data/SkillData.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
using namespace GameMain::MetaData;

namespace
{
bool IsBox(const ItemData& kind)
{
    return kind.Type == ITEM_TYPE_GIFTBOX || (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_TREASURE_BOX);
}

constexpr uint32_t Campfire = 27600, Cape = 70038, Finders[] = {27989, 50004, 76006};

// Sockets of a scroll that stores a position, in hundredths of a unit.
constexpr uint32_t PlaceSocketX = 0, PlaceSocketY = 1;
}

void ItemUse::Start() { On(&ItemUse::Use); }

void ItemUse::Use(const PacketCGItemUse& request)
{
    const ItemPos pos = ToBagPosition(request._pos);
    const GameItemData* item = _player.inventory.ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind || Fights::IsDead(*_body)) return;
    if (_player.exchange.IsOffered(pos)) return Inform("SAY_OFFERED");
    if (IsWorn(pos))
        _player.equipment.TakeOff(pos);
    else if (EquipmentCellFor(*kind) >= 0)
        _player.equipment.Wear(pos);
    else if (kind->Type == ITEM_TYPE_PET && kind->SubType == PET_EGG)
        _player.pet.CallOrSendBack(pos);
    else if (!UseSpecial(pos))
    {
        const bool isBox = IsBox(*kind);
        if (isBox ? GiveContents(*kind) : Consume(*kind))
            _player.inventory.Take(pos, 1);
        else if (!isBox)
            Inform(IsUsedOnItems(*kind) ? "SAY_DRAG_ONTO" : "SAY_NOTHING");
    }
    _player.quickSlots.ReplaceUsedUp(pos, *kind);
}

bool ItemUse::Consume(const ItemData& kind)
{
    if (kind.Type == ITEM_TYPE_FISH)
    {
        _player.recovery.Heal(kind.GetValue(0), 0);
        return true;
    }
    if (kind.Type != ITEM_TYPE_USE) return false;
    const auto percent = [&](int32_t value, EnumPointTypes most) {
        return int32_t(int64_t(kind.GetValue(value)) * Point(most) / 100);
    };
    switch (kind.SubType)
    {
    case USE_POTION:
    case USE_POTION_CONTINUE:
        _world.SendToViewers(*_body,
                             PacketGCSpecialEffect{uint8_t(kind.GetValue(0) ? 1 : 2), _body->Vid()}); // red or blue
        _player.recovery.Heal(kind.GetValue(0) * (100 + Point(POINT_POTION_BONUS)) / 100,
                              kind.GetValue(1) * (100 + Point(POINT_POTION_BONUS)) / 100);
        return true;
    case USE_POTION_NODELAY: _player.recovery.Heal(percent(3, POINT_MAX_HP), percent(4, POINT_MAX_SP)); return true;
    case USE_MONEYBAG: return _player.inventory.Earn(10'000);
    case USE_AFFECT:
        // For those with a duration see PotionIn().
        _player.recovery.Heal(kind.GetValue(0), kind.GetValue(1));
        return true;
    case USE_CLEAR: StatusEffects::EndType(_world, *_body, NEW_AFFECT_POISON); return true;
    case USE_INVISIBILITY:
        StatusEffects::Add(
            _world, *_body,
            {.type = NEW_AFFECT_INVISIBILITY, .flag = AFFECT_EUNHYEONG, .end = Now() + kind.GetValue(0) * 1000ll});
        return true;
    default: return false;
    }
}

bool ItemUse::UseSpecial(ItemPos pos)
{
    const uint32_t vnum = _player.inventory.ItemAt(pos)->Vnum;
    if (std::ranges::count(Finders, vnum)) return FindStar(pos);
    const ItemData& kind = *FindItemKind(vnum);
    const auto takeOneIf = [&](bool hadEffect) {
        if (hadEffect) _player.inventory.Take(pos, 1);
        return true;
    };
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_BAIT)
    {
        _player.fishing.PutOnBait(pos);
        return true;
    }
    if (kind.Type == ITEM_TYPE_SKILLBOOK)
        return takeOneIf(_player.training.ReadBook(_player.inventory.ItemAt(pos)->Sockets[0]));
    if (kind.Type == ITEM_TYPE_SKILLFORGET)
        return takeOneIf(_player.training.ForgetSkill(_player.inventory.ItemAt(pos)->Sockets[0]));
    if (kind.Type == ITEM_TYPE_POLYMORPH)
    {
        WearMask(_player.inventory.Take(pos, 1).Sockets[0]);
        return true;
    }
    if (kind.Type == ITEM_TYPE_LOTTERY)
    {
        _player.inventory.Take(pos, 1);
        DrawLot();
        return true;
    }
    if (vnum == Campfire)
    {
        _player.inventory.Take(pos, 1);
        _player.recovery.LightFire();
        return true;
    }
    if (const auto potion = PotionIn(*_player.inventory.ItemAt(pos)))
    {
        Drink(pos, *potion);
        return true;
    }
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_CREATE_STONE) return takeOneIf(CutStone());
    if (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_TALISMAN && kind.GetValue(0)) return takeOneIf(GoBack(pos));
    if (kind.Type == ITEM_TYPE_USE && (kind.SubType == USE_TALISMAN || kind.SubType == USE_MOVE))
    {
        _player.inventory.Take(pos, 1);
        _player.travel.GoHome();
        return true;
    }
    if (kind.Type == ITEM_TYPE_PET && kind.SubType == PET_FEEDSTUFF) return _player.pet.Feed(pos);
    return vnum == Cape && takeOneIf(ProvokeAll());
}

// Returns the temporary effect of an item. Blends have it in their sockets, other items in their table.
std::optional<ItemUse::Potion> ItemUse::PotionIn(const GameItemData& item)
{
    const ItemData& kind = *FindItemKind(item.Vnum);
    if (kind.Type == ITEM_TYPE_BLEND)
        return Potion{GetPointType(uint8_t(item.Sockets[0])), int32_t(item.Sockets[1]), int32_t(item.Sockets[2])};
    if (kind.Type != ITEM_TYPE_USE || (kind.SubType != USE_ABILITY_UP && kind.SubType != USE_AFFECT) ||
        !kind.GetValue(2))
        return {};
    return Potion{GetPointType(uint8_t(kind.GetValue(0))), kind.GetValue(2), kind.GetValue(1)};
}

// Keeps the potion while a stronger one works. Clients try waters and dews again each minute: these cause no message,
// and are kept also while an equal one works.
void ItemUse::Drink(ItemPos pos, const Potion& potion)
{
    constexpr Milliseconds Minute = 60'000;
    const bool isTriedAgain = FindItemKind(_player.inventory.ItemAt(pos)->Vnum)->SubType != USE_ABILITY_UP;
    const auto isEnough = [&](const StatusEffect& one) {
        const bool isLike = isTriedAgain && one.value == potion.value && one.end > Now() + Minute;
        return one.point == potion.point && !one.skill && (one.value > potion.value || isLike);
    };
    if (std::ranges::any_of(_body->effects, isEnough)) return isTriedAgain ? void() : Inform("SAY_STRONGER_POTION");
    StatusEffect effect{
        .type = NEW_AFFECT_MALL, .point = potion.point, .value = potion.value, .end = Now() + potion.seconds * 1000ll};
    if (potion.point == POINT_ATT_SPEED)
    {
        effect.type = NEW_AFFECT_ATT_SPEED;
        effect.flag = AFFECT_ATT_SPEED_POTION;
    }
    if (potion.point == POINT_MOV_SPEED)
    {
        effect.type = NEW_AFFECT_MOV_SPEED;
        effect.flag = AFFECT_MOV_SPEED_POTION;
    }
    StatusEffects::Add(_world, *_body, effect);
    _player.inventory.Take(pos, 1);
}

void ItemUse::Unlock(ItemPos key, ItemPos box)
{
    const ItemData& kind = *FindItemKind(_player.inventory.ItemAt(box)->Vnum);
    if (kind.Type != ITEM_TYPE_TREASURE_BOX) return Inform("SAY_KEY");
    if (!GiveContents(kind)) return;
    _player.inventory.GiveAway(key, 1);
    _player.inventory.GiveAway(box, 1);
}

bool ItemUse::GiveContents(const ItemData& box)
{
    const Json* content = _world.web["chests"].Find(std::to_string(box.Id));
    const auto* items = content ? content->As<Json::Array>() : nullptr;
    if (!items)
    {
        Inform("SAY_NOTHING");
        return false;
    }
    std::vector<GameItemData> all;
    for (const Json& item : *items)
        std::ranges::copy(MakeItems(uint32_t(Number(item, "itemId")), uint32_t(std::max(Number(item, "quantity"), 1))),
                          std::back_inserter(all));
    return _player.inventory.Give(all) || (Inform(NoRoom), false);
}

// Sends the distance to the nearest fallen star, as a step from 0 to 3, and its direction in degrees of the scene,
// whose x axis is mirrored.
bool ItemUse::FindStar(ItemPos pos)
{
    constexpr uint32_t Compass = 50004;
    const uint32_t uses = _player.inventory.ItemAt(pos)->Vnum == Compass ? 10 : 6;
    constexpr float Steps[] = {10, 50, 150}; // units
    const glm::vec2 here = _body->PositionAt(Now());
    const WorldEntity* nearest = nullptr;
    const auto away = [&](const WorldEntity& star) { return glm::distance(star.PositionAt(Now()), here); };
    for (const auto& [vid, entity] : _world.entities)
        if (entity->type == TYPE_STONE && !Fights::IsDead(*entity) && (!nearest || away(*entity) < away(*nearest)))
            nearest = entity.get();
    if (!nearest)
    {
        Inform("SAY_NO_STAR");
        return true;
    }
    const glm::vec2 way = nearest->PositionAt(Now()) - here;
    const auto step = std::ranges::lower_bound(Steps, away(*nearest)) - std::begin(Steps);
    SendCommand(fmt::format("StoneDetect {} {} {}", _body->Vid(), step, int(glm::degrees(std::atan2(-way.x, way.y)))));
    if (++_player.inventory.ItemAt(pos)->Sockets[0] >= uses)
        _player.inventory.Take(pos);
    else
        _player.inventory.SendItemUpdate(pos);
    return true;
}

bool ItemUse::ProvokeAll()
{
    constexpr float Reach = 15; // units
    const glm::vec2 here = _body->PositionAt(Now());
    bool hasProvoked = false;
    for (const auto& [vid, entity] : _world.entities)
    {
        if (!entity->ai || entity->type != TYPE_ENEMY || Fights::IsDead(*entity) ||
            glm::distance(entity->PositionAt(Now()), here) > Reach)
            continue;
        _world.monsters.Provoke(*entity, *_body, Now());
        hasProvoked = true;
    }
    return hasProvoked;
}

// The first use stores the position, the next one warps there. Returns false if the scroll isn't used up.
bool ItemUse::GoBack(ItemPos scroll)
{
    auto& sockets = _player.inventory.ItemAt(scroll)->Sockets;
    const glm::vec2 here = _body->PositionAt(Now()) * 100.0f, marked(sockets[PlaceSocketX], sockets[PlaceSocketY]);
    for (const glm::vec2 there : {marked / 100.0f, marked}) // older games stored whole units
        if (_world.atlas.Contains(there))
        {
            _player.travel.Warp(there);
            return true;
        }
    sockets[PlaceSocketX] = uint32_t(here.x);
    sockets[PlaceSocketY] = uint32_t(here.y);
    _player.inventory.SendItem(scroll);
    Inform("SAY_REMEMBERS");
    return false;
}

bool ItemUse::CutStone()
{
    constexpr uint32_t Splinter = 50604, StoneOfStrength = 28030, Needed = 3;
    if (_player.inventory.ContainerOf(INVENTORY)->Count(Splinter) < int32_t(Needed))
    {
        Inform("SAY_NO_MATERIALS");
        return false;
    }
    if (!_player.inventory.Give(StoneOfStrength))
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.TakeOwned(Splinter, Needed);
    return true;
}

void ItemUse::WearMask(uint32_t race)
{
    constexpr Milliseconds Lasts = 600'000;
    _player.horse.Ride(false);
    StatusEffects::Add(_world, *_body,
                       {.type = NEW_AFFECT_POLYMORPH,
                        .value = int32_t(race ? race : _player.experience.LastVictim()),
                        .flag = AFFECT_POLYMORPH,
                        .end = Now() + Lasts * (100 + _player.skillUse.GainFrom(SkillIndex_Polymorph)) / 100});
}

void ItemUse::DrawLot()
{
    constexpr uint32_t Prize = 5000;
    if (_world.random.Chance(10))
        _player.inventory.Receive({}, Prize);
    else
        Inform("SAY_FOUND_NOTHING");
}
}
