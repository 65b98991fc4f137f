#include "core/GameTypes.h"
#include "core/Log.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/world/Leveling.h"
#include "server/world/StatusEffects.h"
#include <cmath>

// The list of characters, and how the selected one enters the world.
namespace DevServer
{
// Removes items that no table knows: the tables or the saved file may have been changed.
static void RemoveUnknownItems(Character& character)
{
    if (ItemData::All().empty()) return; // the tables aren't loaded
    for (ItemContainer* container : {&character.items, &character.dragonSouls})
        std::erase_if(container->Items, [&](const auto& entry) {
            const uint32_t vnum = entry.second.Vnum;
            if (FindItemKind(vnum)) return false;
            Platform::Log::Write(LogLevel::Error,
                                 fmt::format("{} had {}, which no table knows", character.info.Name, vnum), "Server");
            character.removedItems.push_back(vnum);
            return true;
        });
}

static void PutOnStartEquipment(Character& character)
{
    for (const GivenItem& item : std::exchange(character.startEquipment, {}))
    {
        const ItemData* kind = FindItemKind(item.Vnum);
        const int32_t cell = kind ? EquipmentCellFor(*kind) : -1;
        if (cell >= 0) character.items.Items[cell] = MakeItem(item.Vnum, uint8_t(item.Count));
    }
}

void GameConnection::SendCharacterList()
{
    On(&GameConnection::ChooseEmpire);
    On(&GameConnection::Create);
    On(&GameConnection::Delete);
    On(&GameConnection::Select);

    PacketGCLoginSuccess list;
    for (size_t i = 0; i < _account->characters.size(); ++i)
    {
        Character& character = _account->characters[i];
        PutOnStartEquipment(character);
        RemoveUnknownItems(character);
        list.SimplePlayerInformation[i] = ListEntryOf(character);
        if (const Guild* guild = _world.guilds.Of(character.info.Id))
        {
            list.GuildIds[i] = guild->Info.GuildID;
            list.GuildNames[i].Value = guild->Info.Name;
        }
    }
    Send(list);
    Send(PacketGCEmpire{_account->empire});
}

// Fills in the visible clothes. A costume hides the armour; without both the character wears those chosen at its
// creation.
static void AddVisibleClothes(SimplePlayerInformation& info, const ItemContainer& items)
{
    constexpr uint32_t FirstAccePart = 85000; // the list counts wings and capes from this vnum
    const auto wornAt = [&items](EnumWearPositions position) -> uint32_t { // returns a vnum, 0 = none
        const auto found = items.Items.find(Equipment_Start + position);
        return found == items.Items.end() ? 0 : found->second.Vnum;
    };
    for (const EnumWearPositions position : {WEAR_BODY, WEAR_COSTUME_BODY})
        if (const uint32_t vnum = wornAt(position)) info.MainPartId = uint16_t(vnum);
    if (const ItemData* hair = FindItemKind(wornAt(WEAR_COSTUME_HAIR))) info.HairPartId = int16_t(hair->GetShapeId());
    if (const uint32_t acce = wornAt(WEAR_COSTUME_ACCE)) info.AccePartId = int16_t(acce - FirstAccePart);
}

// Returns the character's entry in the list, with the address of this game server.
SimplePlayerInformation GameConnection::ListEntryOf(const Character& character) const
{
    SimplePlayerInformation info = character.info;
    if (!info.Id) return info;
    AddVisibleClothes(info, character.items);
    uint8_t* const stats[] = {&info.Stat_STR, &info.Stat_VIT, &info.Stat_DEX, &info.Stat_INT};
    for (size_t i = 0; character.hasPlayed && i < std::size(stats); ++i)
        *stats[i] = uint8_t(std::clamp(character.points[POINT_REAL_ST + i], 0, 255));
    constexpr uint32_t LocalHost = 0x0100007F; // 127.0.0.1 in network byte order
    info.Addr = LocalHost;
    info.Port = _port;
    return info;
}

void GameConnection::ChooseEmpire(const PacketCGEmpire& request)
{
    if (request.Empire > EMPIRE_NONE && request.Empire < EMPIRE_NUM) _account->empire = request.Empire;
    Send(PacketGCEmpire{_account->empire});
}

// Sets the stats that the client has sent, or if it sends none, those of the class.
static void SetStats(SimplePlayerInformation& info, const PacketCGPlayerCreate& request)
{
    struct Stats
    {
        uint8_t strength, vitality, dexterity, intelligence;
    };
    constexpr Stats StatsOfJobs[JOB_MAX_NUM] = {{8, 7, 4, 2}, {6, 4, 9, 2}, {6, 5, 4, 6}, {3, 5, 4, 9}, {7, 6, 6, 2}};
    const bool hasSent = request.StatStr || request.StatVit || request.StatDex || request.StatInt;
    const Stats stats = hasSent ? Stats{request.StatStr, request.StatVit, request.StatDex, request.StatInt}
                                : StatsOfJobs[RaceToJob(request.Race)];
    info.Stat_STR = stats.strength;
    info.Stat_VIT = stats.vitality;
    info.Stat_DEX = stats.dexterity;
    info.Stat_INT = stats.intelligence;
}

// Names have at least two characters: digits and letters, also accented ones.
static bool IsValidName(std::string_view name)
{
    constexpr size_t MinLength = 2;
    constexpr char32_t FirstAccented = 0xC0, MultiplicationSign = 0xD7, DivisionSign = 0xF7;
    const auto isAllowed = [](char32_t character) {
        if (character < 0x80) return std::isalnum(int(character)) != 0;
        return character >= FirstAccented && character != MultiplicationSign && character != DivisionSign;
    };
    return Length(name) >= MinLength && std::ranges::all_of(ToCodePoints(name), isAllowed);
}

void GameConnection::Create(const PacketCGPlayerCreate& request)
{
    constexpr uint8_t NameTaken = 1, Refused = 0; // reasons
    if (!_world.IsNameFree(request.Name)) return Send(PacketGCCreateFailure{NameTaken});
    const bool isSlotFree = request.Index < _account->characters.size() && !_account->characters[request.Index].info.Id;
    if (!isSlotFree || !IsValidName(request.Name) || request.Race >= MAIN_RACE_MAX_NUM ||
        _account->empire == EMPIRE_NONE)
        return Send(PacketGCCreateFailure{Refused});
    Character& character = _account->characters[request.Index];
    SimplePlayerInformation& info = character.info;
    info.Id = _world.NewId();
    info.Name = request.Name;
    info.Job = EnumRace(request.Race); // despite its name, the race, which also tells the sex
    info.Level = 1;
    info.MainPartId = request.Shape;
    SetStats(info, request);
    _world.PutAtStart(info, _account->empire);
    Send(PacketGCPlayerCreateSuccess{request.Index, ListEntryOf(character)});
}

void GameConnection::Delete(const PacketCGDestroyCharacter& request)
{
    if (request.Index >= _account->characters.size() || request.Code != _world.deleteCode)
        return Send(PacketGCPlayerDeleteWrongSocialId{});
    const uint32_t pid = _account->characters[request.Index].info.Id;
    // A master has to hand over or end the guild first. Clients know no other packet for a refusal.
    if (const Guild* guild = _world.guilds.Of(pid); pid && guild && guild->Info.MasterPID == pid)
        return Send(PacketGCPlayerDeleteWrongSocialId{});
    _world.RemoveDeletedCharacter(pid);
    _account->characters[request.Index] = {};
    Send(PacketGCDestroyCharacterSuccess{request.Index});
}

void GameConnection::Select(const PacketCGPlayerSelect& request)
{
    if (request.Slot >= _account->characters.size() || !_account->characters[request.Slot].info.Id) return Disconnect();
    _character = &_account->characters[request.Slot];
    RemoveHandlers<PacketCGEmpire, PacketCGPlayerCreate, PacketCGDestroyCharacter, PacketCGPlayerSelect>();
    On(&GameConnection::EnterGame);
    Send(PacketGCPhase{PHASE_LOADING});
    if (_character->hasPlayed && Point(POINT_HP) <= 0) // players who left the game dead revive in their village
    {
        _character->points[POINT_HP] = Point(POINT_MAX_HP);
        std::erase_if(_character->effects, [](const StatusEffect& effect) { return !effect.OutlivesDeath(); });
        _world.PutAtStart(_character->info, _account->empire);
    }
    PlaceOnMap();
    constexpr float MusicVolume = 1.4f; // of 5: about as loud as in the title, and quieter than hits
    const SimplePlayerInformation& info = _character->info;
    const std::string music = _world.atlas.MapAt({info.X, info.Y}) + ".mp3";
    Send(PacketGCMainCharacter4_BGM_VOL{_character->Vid(), uint16_t(info.Job), info.Name, music, MusicVolume, info.X,
                                        info.Y, /*Z=*/0, _account->empire, info.SkillGroup});
    SendCharacter();
}

void GameConnection::PlaceOnMap()
{
    SimplePlayerInformation& info = _character->info;
    if (!_world.wars.MayBeAt(_world, info.Id, {info.X, info.Y})) _world.PutAtStart(info, _account->empire);
    // The map may have changed, or the player was inside a house.
    const glm::ivec2 position = _world.atlas.NearestWalkable({info.X, info.Y});
    info.X = position.x;
    info.Y = position.y;
}

// ---- entering the world

void GameConnection::BeginPlaying()
{
    InitialisePoints(*_character);
    equipment.UpdateBonuses(); // of what the character wears from the start
    if (!Point(POINT_GOLD)) _character->points[POINT_GOLD] = _world.start.gold;
    GiveStartItems();
    _character->points[POINT_HP] = Point(POINT_MAX_HP); // worn items may have raised the maxima
    _character->points[POINT_SP] = Point(POINT_MAX_SP);
    AddPotionQuickSlots(*_character);
}

// Gives what all new characters get, as far as this one can use it, and at the end of the bag the character's own
// items.
void GameConnection::GiveStartItems()
{
    const bool wearsEquipment = _world.start.isWorn;
    std::set<int32_t> equipmentCells; // that are filled already: of two weapons only the first is given
    for (const GivenItem& item : _world.start.items)
    {
        const ItemData* kind = FindItemKind(item.Vnum);
        if (!kind || !kind->CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL))) continue;
        if (wearsEquipment && kind->IsEquipment() && !equipmentCells.insert(EquipmentCellFor(*kind)).second) continue;
        inventory.Put(item.Vnum, item.Count);
    }
    if (wearsEquipment)
        for (const auto& [cell, item] : std::map(_character->items.Items)) // a copy, as wearing an item moves it
        {
            const ItemData* kind = FindItemKind(item.Vnum);
            const bool isWearable = cell < ItemSlot_Count && kind && kind->IsEquipment();
            if (isWearable && !inventory.ItemAt(ItemPos(EquipmentCellFor(*kind)))) equipment.Wear(ItemPos(cell));
        }
    // Doesn't look for room: these items have to be one cell high.
    for (int32_t cell = ItemSlot_Count; const GivenItem& item : _character->startItems)
        _character->items.Items[--cell] = MakeItem(item.Vnum, uint8_t(item.Count));
}

void GameConnection::SendCharacter()
{
    const bool isNew = !std::exchange(_character->hasPlayed, true);
    if (isNew) BeginPlaying();
    TeachLanguages(*_character);
    LearnToRide(*_character);
    equipment.LoadBonuses();
    equipment.UpdateDefence();
    Send(PacketGCPoints{_character->points});
    inventory.SendAll();
    quickSlots.SendAll();
    training.SendSkills();
}

// Returns the position itself, or the nearest one with room, so that players don't stand inside each other, or inside a
// house that a guild has built meanwhile. It tries positions on a spiral.
static glm::ivec2 FreePositionNear(const World& world, const GuildLands& lands, glm::ivec2 position)
{
    constexpr float Distance = 1.5f, AngleStep = 2.4f; // units; radians that spread the positions evenly
    constexpr int MaxTries = 100;                      // up to 15 units away
    for (int i = 0; i < MaxTries; ++i)
    {
        const float angle = AngleStep * float(i), radius = Distance * std::sqrt(float(i));
        const glm::ivec2 candidate =
            position + glm::ivec2(glm::round(radius * glm::vec2(std::cos(angle), std::sin(angle))));
        const bool canWalkThere = world.atlas.StopBeforeObstacle(position, candidate) == glm::vec2(candidate);
        if (canWalkThere && world.IsPositionFree(candidate, Distance) && !lands.IsOccupied(candidate)) return candidate;
    }
    return position;
}

// Announces the own character first: the client measures from there what is in view.
void GameConnection::EnterWorld()
{
    _world.Populate();
    const SimplePlayerInformation& info = _character->info;
    const glm::vec2 position = FreePositionNear(_world, guildLands, {info.X, info.Y});
    _body = &_world.Add(TYPE_PC, info.Job, position, _character->Vid());
    _body->player = this;
    _body->name = info.Name;
    _body->empire = uint8_t(_account->empire);
    _body->visibleState.MountVnum = _character->mount;
    equipment.UpdateBonuses();
    equipment.UpdateDefence();
    appearance.Update();
    const Quest* firstQuest = IsNew() ? quests.TrackedQuest() : nullptr;
    if (const auto goal = firstQuest ? guide.FindGoal(*firstQuest) : std::nullopt)
        _body->TurnTowards(goal->place.position); // to the arrows that the first hint mentions
    else if (_character->passesGate)
        travel.FaceAwayFromGates();
    _character->passesGate = false;
    Wars::TurnToBattlefield(_world, *_body);
    _body->Announce(*this, Now());
    Send(PacketGCPoints{_character->points}); // until now, the client has ignored changes of single points
    view.Begin();
    view.SendNpcMarks();
    _world.RefreshViews();
}

void GameConnection::EnterGame(const PacketCGEnterGame&)
{
    RemoveHandlers<PacketCGEnterGame>();
    _world.players.push_back(this);
    Send(PacketGCPhase{PHASE_GAME});
    Send(PacketGCTime{int32_t(Clock::UnixSeconds())});
    quests.TakeMainQuest();
    EnterWorld();
    StartFeatures();
    SendCommand("horse_state 1 3 3"); // every player has a horse: level, health, strength
    SendCommand("event okey 1");      // every player may play cards
    chat.SendSettings();
    if (_character->usesCombo) SendCommand("combo 1");
    for (const StatusEffect& effect : std::exchange(_character->effects, {}))
        if (effect.end > Now()) StatusEffects::Add(_world, *_body, effect);
    SendMessages();
    skillPath.Offer(); // again, if the player left without an answer
}

void GameConnection::StartFeatures()
{
    // These only register their handlers.
    chat.Start();
    training.Start();
    recovery.Start();
    appearance.Start();
    inventory.Start();
    quickSlots.Start();
    itemUse.Start();
    upgrading.Start();
    refining.Start();
    crafting.Start();
    loot.Start();
    skillUse.Start();
    duels.Start();
    dialogs.Start();
    guide.Start();
    npcs.Start();
    npcShop.Start();
    storage.Start();
    exchange.Start();
    movement.Start();
    horse.Start();
    fishing.Start();
    cards.Start();
    // These also send what the client has to know, and it depends on their order.
    pet.Start();
    combat.Start();
    quests.Start();
    party.Start();
    friends.Start();
    guild.Start();
    guildLands.Start();
    mailbox.Start();
    collections.Start();
    offlineShops.Start();
}

void GameConnection::SendMessages()
{
    for (const uint32_t vnum : std::exchange(_character->removedItems, {}))
        Inform("SAY_ITEM_UNKNOWN", {std::to_string(vnum)});
    for (const std::string& message : std::exchange(_character->missedMessages, {}))
        Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = message, .Buffer = {}});
    if (_character->wantsHints && IsNew()) Inform("HINT_WAY");
}
}
