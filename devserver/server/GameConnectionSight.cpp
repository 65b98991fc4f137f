#include "net/packets/GCWorld.h"
#include "runtime/Find.h"
#include "server/GameConnection.h"
#include <algorithm>
#include <cmath>

// What the client is told about the creatures, items and shops around the player.
namespace DevServer
{
namespace
{
// Units; creatures are announced when nearer than Near, and removed when farther than Far.
constexpr float Near = 150, Far = 170;

// Returns the place itself, or the nearest one with room, so that players don't stand inside each other.
glm::ivec2 BesideOthers(const World& world, glm::ivec2 place)
{
    constexpr float Room = 1.5f, Turn = 2.4f; // metres; an angle that spreads points evenly
    for (int i = 0; i < 50; ++i)
    {
        const glm::ivec2 at =
            place + glm::ivec2(glm::round(Room * std::sqrt(float(i)) *
                                          glm::vec2(std::cos(Turn * float(i)), std::sin(Turn * float(i)))));
        if (world.IsFree(at, Room) && world.atlas.Reach(place, at) == glm::vec2(at)) return at;
    }
    return place;
}
}

// Announces the own character first: the client measures from there what is in view.
void GameConnection::EnterWorld()
{
    _world.Settle();
    const SimplePlayerInformation& info = _character->info;
    _body = &_world.Add(TYPE_PC, info.Job, BesideOthers(_world, {info.X, info.Y}), _character->Vid());
    _body->player = this;
    _body->name = info.Name;
    _body->empire = uint8_t(_account->empire);
    _body->looks.MountVnum = _character->mount;
    UpdateItemUpgrades();
    UpdateDefence();
    ShowLooks();
    const Quest* first = IsNew() ? LeadingQuest() : nullptr;
    if (const auto goal = first ? GoalOf(*first) : std::nullopt)
        _body->LookAt(goal->place.at); // towards the arrows that the first hint mentions
    else if (_character->passesGate)
        TurnFromGate();
    _character->passesGate = false;
    Wars::FaceField(_world, *_body);
    const Moment now = Now();
    _body->Announce(*this, now);
    Send(PacketGCPoints{_character->points}); // the client hasn't heard of changes since `SendPlayer`
    _known = {{_body->Vid(), _body->appearance, false, false}};
    TellPeople();
    _world.RefreshViews();
}

// Sends the marks of NPCs and gates on the atlas, relative to the corner of the map.
void GameConnection::TellPeople()
{
    const std::string map = _world.atlas.MapAt(_body->Goal());
    const glm::ivec2 base(_world.atlas.BaseAt(_body->Goal()));
    PacketGCNPCPosition people;
    for (const auto& [vid, entity] : _world.entities)
        if (((entity->type == TYPE_NPC && entity->npc) || entity->type == TYPE_WARP) &&
            _world.atlas.MapAt(entity->Goal()) == map)
            people.NpcPositions.push_back({uint8_t(entity->type), entity->race, int32_t(entity->Goal().x) - base.x,
                                           int32_t(entity->Goal().y) - base.y});
    Send(people);
}

bool GameConnection::Sees(const WorldEntity& entity) const
{
    const auto known = std::ranges::lower_bound(_known, entity.Vid(), {}, &Known::vid);
    return known != _known.end() && known->vid == entity.Vid();
}

// Compares what the client knows with what is there, and sends the difference. Both lists are sorted by VID.
void GameConnection::LookAround(const std::vector<VisibleEntity>& visible, Moment now)
{
    const glm::vec2 eye = _body->PlaceAt(now);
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
        const bool isInSight = entity.entity == _body || glm::distance(eye, entity.place) <= (isKnown ? Far : Near);
        if (isInSight)
        {
            const bool hasChanged = isKnown && known->appearance != entity.appearance;
            // It belongs to nobody now.
            if (hasChanged && entity.item)
                Send(PacketGCItemOwnership{entity.vid, entity.item->ownerVid, entity.item->owner});
            else if (!isKnown || hasChanged)
                Announce(entity, now);
            next.push_back({entity.vid, entity.appearance, entity.item != nullptr, entity.shop != nullptr});
            if (isKnown) ++known;
        }
        else if (isKnown)
            forget();
    }
    while (known != _known.end())
        forget();
    _known = std::move(next);
}

void GameConnection::Announce(const VisibleEntity& entity, Moment now)
{
    if (entity.entity) return entity.entity->Announce(*this, now);
    if (entity.shop) return ShowShop(*entity.shop);
    Send(PacketGCItemGroundAdd{entity.place.x, entity.place.y, 0, entity.vid, entity.item->item.Vnum});
    if (entity.item->ownerVid) Send(PacketGCItemOwnership{entity.vid, entity.item->ownerVid, entity.item->owner});
}

void GameConnection::TakeAway(uint32_t vid, bool isItem, bool isShop)
{
    if (isItem)
        Send(PacketGCItemGroundDel{vid});
    else if (isShop)
        Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_REMOVE_SHOP_ENTITY, .RemoveShopEntity = vid});
    else
        Send(PacketGCCharacterDelete{vid});
}

bool GameConnection::Hides(const ItemData& costume)
{
    const ItemData* weapon = Weapon();
    return weapon && weapon->GetWeaponType() == costume.GetWeaponType();
}

bool GameConnection::Holds(EnumItemType tool)
{
    const GameItemData* held = ItemAt(ItemPos(Equipment_Weapon));
    const ItemData* kind = held ? FindItemKind(held->Vnum) : nullptr;
    return kind && kind->Type == tool;
}

// Updates the player's appearance and tells everybody. A weapon costume only hides a weapon of its own kind: otherwise
// the player would fight with the wrong motions and couldn't use skills.
void GameConnection::ShowLooks()
{
    const SimplePlayerInformation info = Listed(*_character);
    const GameItemData* costume = ItemAt(ItemPos(Equipment_Start + WEAR_COSTUME_WEAPON));
    const GameItemData* held = ItemAt(ItemPos(Equipment_Weapon));
    const GameItemData* weapon = costume && Hides(*FindItemKind(costume->Vnum)) ? costume : held;
    PacketGCCharacterUpdate& looks = _body->looks;
    looks.Part = {info.MainPartId, uint16_t(weapon ? weapon->Vnum : 0), 0, uint16_t(info.HairPartId),
                  uint16_t(info.AccePartId)};
    looks.MovingSpeed =
        uint8_t(std::clamp(Point(POINT_MOV_SPEED) + (looks.MountVnum ? GainFrom(SkillIndex_Riding) : 0), 0, 255));
    looks.AttackSpeed = uint8_t(std::clamp(Point(POINT_ATT_SPEED), 0, 255));
    _body->level = uint32_t(std::max(Point(POINT_LEVEL), 1));
    _world.ShowGroups(Id());
}

void GameConnection::ShowEquipment(uint32_t vid)
{
    const Person other = _world.Find(&Person::vid, vid);
    PacketGCViewEquip shown{vid};
    const auto show = [&shown](int32_t cell, const GameItemData& item) {
        auto& place = shown.Equips.at(size_t(cell - Equipment_Start));
        place = {item.Vnum, item.Count, {}, item.Attr};
        std::ranges::copy(item.Sockets, place.Sockets.begin());
    };
    if (const Companion* companion = FindBy(_world.companions, vid, &Companion::Id))
        for (const uint32_t vnum : companion->Worn)
            show(WearCell(*FindItemKind(vnum)), {.Vnum = vnum, .Count = 1});
    else if (!other.player)
        return;
    else
        for (int32_t cell = Equipment_Start; cell < Equipment_Start + int32_t(shown.Equips.size()); ++cell)
            if (const GameItemData* item = other.player->ItemAt(ItemPos(cell))) show(cell, *item);
    Send(shown);
}
}
