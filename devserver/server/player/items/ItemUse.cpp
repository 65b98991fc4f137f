#include "server/player/items/ItemUse.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCWorld.h"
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

// Item IDs.
constexpr uint32_t Campfire = 27600, CapeOfCourage = 70038, Compass = 50004, StarFinders[] = {27989, Compass, 76006};

// Sockets of a return scroll with the stored position, in hundredths of a unit.
constexpr uint32_t PositionSocketX = 0, PositionSocketY = 1;

const WorldEntity* NearestStar(const World& world, glm::vec2 position) // null if there is none
{
    const WorldEntity* nearest = nullptr;
    float minDistance = std::numeric_limits<float>::max();
    for (const auto& [vid, entity] : world.entities)
    {
        if (entity->type != TYPE_STONE || Fights::IsDead(*entity)) continue;
        const float distance = glm::distance(entity->PositionAt(Now()), position);
        if (distance >= minDistance) continue;
        minDistance = distance;
        nearest = entity.get();
    }
    return nearest;
}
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
}

bool ItemUse::Consume(const ItemData& kind)
{
    if (kind.Type == ITEM_TYPE_FISH)
    {
        _player.recovery.Heal(kind.GetValue(0), 0); // the first value of a fish is the health that it restores
        return true;
    }
    if (kind.Type != ITEM_TYPE_USE) return false;
    // Health and spirit points that the item restores, in columns of the item table.
    constexpr int32_t HealthValue = 0, SpiritValue = 1, HealthPercentValue = 3, SpiritPercentValue = 4;
    constexpr int32_t MoneybagGold = 10'000;
    const auto percentOf = [&](EnumPointTypes maxPoint, int32_t column) {
        return int32_t(int64_t(kind.GetValue(column)) * Point(maxPoint) / 100);
    };
    switch (kind.SubType)
    {
    case USE_POTION:
    case USE_POTION_CONTINUE:
    {
        constexpr uint8_t RedSparks = 1, BlueSparks = 2;
        const uint8_t effect = kind.GetValue(HealthValue) ? RedSparks : BlueSparks;
        _world.SendToViewers(*_body, PacketGCSpecialEffect{effect, _body->Vid()});
        const int32_t percent = 100 + Point(POINT_POTION_BONUS);
        _player.recovery.Heal(kind.GetValue(HealthValue) * percent / 100, kind.GetValue(SpiritValue) * percent / 100);
        return true;
    }
    case USE_POTION_NODELAY:
        _player.recovery.Heal(percentOf(POINT_MAX_HP, HealthPercentValue), percentOf(POINT_MAX_SP, SpiritPercentValue));
        return true;
    case USE_MONEYBAG: return _player.inventory.Earn(MoneybagGold);
    case USE_AFFECT: // those with a duration are handled by TakeBonus()
        _player.recovery.Heal(kind.GetValue(HealthValue), kind.GetValue(SpiritValue));
        return true;
    case USE_CLEAR: StatusEffects::EndType(_world, *_body, NEW_AFFECT_POISON); return true;
    case USE_INVISIBILITY: // the first value is the duration in seconds
        StatusEffects::Add(
            _world, *_body,
            {.type = NEW_AFFECT_INVISIBILITY, .flag = AFFECT_EUNHYEONG, .end = Now() + kind.GetValue(0) * 1000ll});
        return true;
    default: return false;
    }
}

bool ItemUse::UseSpecial(ItemPos pos)
{
    const GameItemData item = *_player.inventory.ItemAt(pos); // a copy, because its cell may get empty
    const ItemData& kind = *FindItemKind(item.Vnum);
    if (std::ranges::count(StarFinders, item.Vnum))
        FindStar(pos);
    else if (item.Vnum == Campfire)
    {
        _player.inventory.Take(pos, 1);
        _player.recovery.LightCampfire();
    }
    else if (item.Vnum == CapeOfCourage)
        TakeOneIf(ProvokeMonsters(), pos);
    else if (kind.Type == ITEM_TYPE_SKILLBOOK)
        TakeOneIf(_player.training.ReadBook(item.Sockets[0]), pos);
    else if (kind.Type == ITEM_TYPE_SKILLFORGET)
        TakeOneIf(_player.training.ForgetSkill(item.Sockets[0]), pos);
    else if (kind.Type == ITEM_TYPE_POLYMORPH)
        Polymorph(_player.inventory.Take(pos, 1).Sockets[0]);
    else if (kind.Type == ITEM_TYPE_LOTTERY)
    {
        _player.inventory.Take(pos, 1);
        DrawLot();
    }
    else if (kind.Type == ITEM_TYPE_BLEND)
        return TakeBonus(pos);
    else if (kind.Type == ITEM_TYPE_PET && kind.SubType == PET_FEEDSTUFF)
        return _player.pet.Feed(pos);
    else
        return kind.Type == ITEM_TYPE_USE && UseByPurpose(pos, kind);
    return true;
}

bool ItemUse::UseByPurpose(ItemPos pos, const ItemData& kind)
{
    const bool isReturnScroll = kind.SubType == USE_TALISMAN && kind.GetValue(0); // the others lead home
    switch (kind.SubType)
    {
    case USE_BAIT: _player.fishing.AttachBait(pos); return true;
    case USE_ABILITY_UP:
    case USE_AFFECT: return TakeBonus(pos);
    case USE_CREATE_STONE: TakeOneIf(MakeSpiritStone(), pos); return true;
    case USE_TALISMAN:
    case USE_MOVE:
        if (isReturnScroll)
        {
            TakeOneIf(UseReturnScroll(pos), pos);
            return true;
        }
        _player.inventory.Take(pos, 1);
        _player.travel.GoHome();
        return true;
    default: return false;
    }
}

void ItemUse::TakeOneIf(bool hadEffect, ItemPos pos)
{
    if (hadEffect) _player.inventory.Take(pos, 1);
}

// Returns the temporary bonus of an item. Blends have it in their sockets, other items in their table.
std::optional<ItemUse::Bonus> ItemUse::BonusOf(const GameItemData& item)
{
    constexpr int32_t KindValue = 0, SecondsValue = 1, BonusValue = 2; // columns of the item table
    const ItemData& kind = *FindItemKind(item.Vnum);
    if (kind.Type == ITEM_TYPE_BLEND)
        return Bonus{GetPointType(uint8_t(item.Sockets[0])), int32_t(item.Sockets[1]), int32_t(item.Sockets[2])};
    if (!kind.GetValue(BonusValue)) return {};
    return Bonus{GetPointType(uint8_t(kind.GetValue(KindValue))), kind.GetValue(BonusValue),
                 kind.GetValue(SecondsValue)};
}

// Keeps the item while a stronger one works. Clients try waters and dews again each minute: these cause no message, and
// are also kept if an equal one works for more than another minute.
bool ItemUse::TakeBonus(ItemPos pos)
{
    constexpr Milliseconds Minute = 60'000;
    const GameItemData& item = *_player.inventory.ItemAt(pos);
    const auto bonus = BonusOf(item);
    if (!bonus) return false;
    const bool isRetried = FindItemKind(item.Vnum)->SubType != USE_ABILITY_UP;
    const auto makesUseless = [&](const StatusEffect& effect) {
        if (effect.point != bonus->point || effect.skill) return false;
        const bool isEqual = isRetried && effect.value == bonus->value && effect.end > Now() + Minute;
        return effect.value > bonus->value || isEqual;
    };
    if (std::ranges::any_of(_body->effects, makesUseless))
    {
        if (!isRetried) Inform("SAY_STRONGER_POTION");
        return true;
    }
    StatusEffect effect{
        .type = NEW_AFFECT_MALL, .point = bonus->point, .value = bonus->value, .end = Now() + bonus->seconds * 1000ll};
    if (bonus->point == POINT_ATT_SPEED)
    {
        effect.type = NEW_AFFECT_ATT_SPEED;
        effect.flag = AFFECT_ATT_SPEED_POTION;
    }
    if (bonus->point == POINT_MOV_SPEED)
    {
        effect.type = NEW_AFFECT_MOV_SPEED;
        effect.flag = AFFECT_MOV_SPEED_POTION;
    }
    StatusEffects::Add(_world, *_body, effect);
    _player.inventory.Take(pos, 1);
    return true;
}

void ItemUse::Unlock(ItemPos key, ItemPos box)
{
    const ItemData& kind = *FindItemKind(_player.inventory.ItemAt(box)->Vnum);
    if (kind.Type != ITEM_TYPE_TREASURE_BOX) return Inform("SAY_KEY");
    if (!GiveContents(kind)) return;
    _player.inventory.Take(key, 1);
    _player.inventory.Take(box, 1);
}

bool ItemUse::GiveContents(const ItemData& box)
{
    const Json* content = _world.web["chests"].Find(std::to_string(box.Id));
    const auto* entries = content ? content->As<Json::Array>() : nullptr;
    if (!entries)
    {
        Inform("SAY_NOTHING");
        return false;
    }
    std::vector<GameItemData> items;
    for (const Json& entry : *entries)
    {
        const auto count = uint32_t(std::max(Number(entry, "quantity"), 1));
        std::ranges::copy(MakeItems(uint32_t(Number(entry, "itemId")), count), std::back_inserter(items));
    }
    if (_player.inventory.Put(items)) return true;
    Inform(NoRoom);
    return false;
}

// Sends the distance to the nearest fallen star, as a step from 0 to 3, and its direction in degrees of the scene,
// whose x axis is mirrored.
void ItemUse::FindStar(ItemPos pos)
{
    constexpr float Steps[] = {10, 50, 150};                                          // units
    const uint32_t maxUses = _player.inventory.ItemAt(pos)->Vnum == Compass ? 10 : 6; // as in the client's tooltips
    const glm::vec2 position = _body->PositionAt(Now());
    const WorldEntity* star = NearestStar(_world, position);
    if (!star) return Inform("SAY_NO_STAR");
    const glm::vec2 toStar = star->PositionAt(Now()) - position;
    const auto step = std::ranges::lower_bound(Steps, glm::length(toStar)) - std::begin(Steps);
    const int degrees = int(glm::degrees(std::atan2(-toStar.x, toStar.y)));
    SendCommand(fmt::format("StoneDetect {} {} {}", _body->Vid(), step, degrees));
    uint32_t& uses = _player.inventory.ItemAt(pos)->Sockets[0];
    if (++uses >= maxUses)
        _player.inventory.Take(pos);
    else
        _player.inventory.SendItemUpdate(pos);
}

bool ItemUse::ProvokeMonsters()
{
    constexpr float Range = 15; // units
    const glm::vec2 position = _body->PositionAt(Now());
    bool hasProvoked = false;
    for (const auto& [vid, entity] : _world.entities)
    {
        if (!entity->ai || entity->type != TYPE_ENEMY || Fights::IsDead(*entity) ||
            glm::distance(entity->PositionAt(Now()), position) > Range)
            continue;
        _world.monsters.Provoke(*entity, *_body, Now());
        hasProvoked = true;
    }
    return hasProvoked;
}

// The first use stores the position, the next one warps there. The sockets of an unused scroll are 0, a position
// outside all maps.
bool ItemUse::UseReturnScroll(ItemPos pos)
{
    GameItemData& scroll = *_player.inventory.ItemAt(pos);
    auto& sockets = scroll.Sockets;
    const glm::vec2 stored(sockets[PositionSocketX], sockets[PositionSocketY]);
    for (const glm::vec2 destination : {stored / float(HundredthsPerUnit), stored}) // old saves have whole units
        if (_world.atlas.Contains(destination))
        {
            _player.travel.Warp(destination);
            return true;
        }
    GameItemData others = scroll;
    --others.Count;
    scroll.Count = 1;
    const glm::vec2 position = _body->PositionAt(Now()) * float(HundredthsPerUnit);
    sockets[PositionSocketX] = uint32_t(position.x);
    sockets[PositionSocketY] = uint32_t(position.y);
    // The others of a stack move to another cell. If there is no room, they remember the same position.
    if (others.Count && !_player.inventory.Put({others}, {.isSilent = true})) scroll.Count += others.Count;
    _player.inventory.SendItem(pos);
    Inform("SAY_REMEMBERS");
    return false;
}

bool ItemUse::MakeSpiritStone()
{
    constexpr uint32_t Splinter = 50604, StoneOfStrength = 28030, NeededSplinters = 3;
    if (_player.inventory.ContainerOf(INVENTORY)->Count(Splinter) < int32_t(NeededSplinters))
    {
        Inform("SAY_NO_MATERIALS");
        return false;
    }
    if (!_player.inventory.Put(StoneOfStrength))
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Take(Splinter, NeededSplinters);
    return true;
}

void ItemUse::Polymorph(uint32_t race)
{
    constexpr Milliseconds BasicDuration = 600'000;
    const int32_t durationPercent = 100 + _player.skillUse.PassiveBonus(SkillIndex_Polymorph);
    _player.horse.Ride(false);
    // A marble without a race turns the player into the enemy that they have killed last.
    StatusEffects::Add(_world, *_body,
                       {.type = NEW_AFFECT_POLYMORPH,
                        .value = int32_t(race ? race : _player.experience.LastVictim()),
                        .flag = AFFECT_POLYMORPH,
                        .end = Now() + BasicDuration * durationPercent / 100});
}

void ItemUse::DrawLot()
{
    constexpr uint32_t PrizeGold = 5000, WinPercent = 10;
    if (_world.random.Chance(WinPercent))
        _player.inventory.EarnOrDrop(PrizeGold);
    else
        Inform("SAY_FOUND_NOTHING");
}
}
