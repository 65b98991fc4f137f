#include "core/GameTypes.h"
#include "core/Log.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include <cmath>

// The list of characters, and the way of the selected one into the world.
namespace DevServer
{
// Removes items that no table knows: the tables or the saved file may have been changed.
static void LeaveOutUnknown(Character& character)
{
    if (ItemData::All().empty()) return; // the tables aren't loaded
    for (ItemContainer* box : {&character.items, &character.dragonSouls})
        std::erase_if(box->Items, [&](const auto& entry) {
            const uint32_t vnum = entry.second.Vnum;
            if (FindItemKind(vnum)) return false;
            Platform::Log::Write(LogLevel::Error,
                                 fmt::format("{} had {}, which no table knows", character.info.Name, vnum), "Server");
            character.unknown.push_back(vnum);
            return true;
        });
}

void GameConnection::ListCharacters()
{
    On(&GameConnection::ChooseEmpire);
    On(&GameConnection::Create);
    On(&GameConnection::Delete);
    On(&GameConnection::Select);

    PacketGCLoginSuccess list;
    for (size_t i = 0; i < _account->characters.size(); ++i)
    {
        Character& character = _account->characters[i];
        for (const GivenItem& item : std::exchange(character.worn, {}))
            if (const ItemData* kind = FindItemKind(item.Vnum); kind && WearCell(*kind) >= 0)
                character.items.Items[WearCell(*kind)] = MakeItem(item.Vnum, uint8_t(item.Count));
        LeaveOutUnknown(character);
        list.SimplePlayerInformation[i] = ListEntryOf(character);
        if (const Guild* guild = _world.GuildOf(character.info.Id))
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
static void Dress(SimplePlayerInformation& info, const ItemContainer& items)
{
    constexpr uint32_t FirstAccessory = 85000;
    const auto worn = [&items](EnumWearPositions place) {
        const auto found = items.Items.find(Equipment_Start + place);
        return found == items.Items.end() ? 0 : found->second.Vnum;
    };
    for (const EnumWearPositions place : {WEAR_BODY, WEAR_COSTUME_BODY})
        if (worn(place)) info.MainPartId = uint16_t(worn(place));
    if (const ItemData* hair = FindItemKind(worn(WEAR_COSTUME_HAIR))) info.HairPartId = int16_t(hair->GetShapeId());
    if (worn(WEAR_COSTUME_ACCE)) info.AccePartId = int16_t(worn(WEAR_COSTUME_ACCE) - FirstAccessory);
}

// Returns the character's entry in the list, with the address of this game server.
SimplePlayerInformation GameConnection::ListEntryOf(const Character& character) const
{
    SimplePlayerInformation info = character.info;
    if (!info.Id) return info;
    Dress(info, character.items);
    uint8_t* const stats[] = {&info.Stat_STR, &info.Stat_VIT, &info.Stat_DEX, &info.Stat_INT};
    for (size_t i = 0; character.hasPlayed && i < std::size(stats); ++i)
        *stats[i] = uint8_t(std::clamp(character.points[POINT_REAL_ST + i], 0, 255));
    info.Addr = 0x0100007F;
    info.Port = _port;
    return info;
}

void GameConnection::ChooseEmpire(const PacketCGEmpire& request)
{
    if (request.Empire > EMPIRE_NONE && request.Empire < EMPIRE_NUM) _account->empire = request.Empire;
    Send(PacketGCEmpire{_account->empire});
}

// Strength, vitality, dexterity and intelligence of each class, if the client sends none.
static constexpr uint8_t FirstStats[JOB_MAX_NUM][4] = {
    {8, 7, 4, 2}, {6, 4, 9, 2}, {6, 5, 4, 6}, {3, 5, 4, 9}, {7, 6, 6, 2}};

// Names have at least two characters: digits and letters, also accented ones.
static bool IsProperName(std::string_view name)
{
    constexpr size_t Shortest = 2;
    constexpr char32_t FirstAccented = 0xC0, Times = 0xD7, Divided = 0xF7;
    const auto isFit = [](char32_t point) {
        if (point < 0x80) return std::isalnum(int(point)) != 0;
        return point >= FirstAccented && point != Times && point != Divided;
    };
    return Length(name) >= Shortest && std::ranges::all_of(ToCodePoints(name), isFit);
}

void GameConnection::Create(const PacketCGPlayerCreate& request)
{
    constexpr uint8_t Taken = 1, Refused = 0;
    if (!_world.NameIsFree(request.Name)) return Send(PacketGCCreateFailure{Taken});
    if (request.Index >= _account->characters.size() || _account->characters[request.Index].info.Id ||
        !IsProperName(request.Name) || request.Race >= MAIN_RACE_MAX_NUM || _account->empire == EMPIRE_NONE)
        return Send(PacketGCCreateFailure{Refused});
    SimplePlayerInformation& info = _account->characters[request.Index].info;
    info.Id = _world.NewId();
    info.Name = request.Name;
    info.Job = EnumRace(request.Race);
    info.Level = 1;
    info.MainPartId = request.Shape;
    const auto& usual = FirstStats[RaceToJob(request.Race)];
    const bool isAsked = request.StatStr || request.StatVit || request.StatDex || request.StatInt;
    info.Stat_STR = isAsked ? request.StatStr : usual[0];
    info.Stat_VIT = isAsked ? request.StatVit : usual[1];
    info.Stat_DEX = isAsked ? request.StatDex : usual[2];
    info.Stat_INT = isAsked ? request.StatInt : usual[3];
    _world.PutAtStart(info, _account->empire);
    Send(PacketGCPlayerCreateSuccess{request.Index, ListEntryOf(_account->characters[request.Index])});
}

void GameConnection::Delete(const PacketCGDestroyCharacter& request)
{
    if (request.Index >= _account->characters.size() || request.Code != _world.deleteCode)
        return Send(PacketGCPlayerDeleteWrongSocialId{});
    const uint32_t pid = _account->characters[request.Index].info.Id;
    // a master has to hand over or end the guild first.
    if (const Guild* guild = _world.GuildOf(pid); pid && guild && guild->Info.MasterPID == pid)
        return Send(PacketGCPlayerDeleteWrongSocialId{});
    _world.Forget(pid);
    _account->characters[request.Index] = {};
    Send(PacketGCDestroyCharacterSuccess{request.Index});
}

void GameConnection::Select(const PacketCGPlayerSelect& request)
{
    if (request.Slot >= _account->characters.size() || !_account->characters[request.Slot].info.Id) return Cut();
    _character = &_account->characters[request.Slot];
    Refuse<PacketCGEmpire, PacketCGPlayerCreate, PacketCGDestroyCharacter, PacketCGPlayerSelect>();
    On(&GameConnection::EnterGame);
    Send(PacketGCPhase{PHASE_LOADING});
    SimplePlayerInformation& info = _character->info;
    if (_character->hasPlayed && Point(POINT_HP) <= 0) // players who left the game dead revive in their village
    {
        _character->points[POINT_HP] = Point(POINT_MAX_HP);
        std::erase_if(_character->effects, [](const StatusEffect& one) { return !one.OutlivesDeath(); });
        _world.PutAtStart(info, _account->empire);
    }
    if (!_world.wars.Admits(_world, info.Id, {info.X, info.Y})) _world.PutAtStart(info, _account->empire);
    // The map may have changed, or the player was inside a house.
    const glm::ivec2 place = _world.atlas.OutOfWalls({info.X, info.Y});
    info.X = place.x;
    info.Y = place.y;
    constexpr float Volume = 1.4f; // of 5: about as loud as in the title, and quieter than hits
    const std::string music = _world.atlas.MapAt({info.X, info.Y}) + ".mp3";
    Send(PacketGCMainCharacter4_BGM_VOL{_character->Vid(), uint16_t(info.Job), info.Name, music, Volume, info.X, info.Y,
                                        0, _account->empire, info.SkillGroup});
    SendCharacter();
}

// ---- entering the world

void GameConnection::BeginPlaying()
{
    BeginLife(*_character);
    if (!Point(POINT_GOLD)) _character->points[POINT_GOLD] = _world.start.gold;
    std::set<int32_t> cells; // equipment cells that are filled already: of two weapons only the first is given
    for (const GivenItem& item : _world.start.items)
        if (const ItemData* kind = FindItemKind(item.Vnum);
            kind && kind->CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL)))
            if (!_world.start.isWorn || !kind->IsEquipment() || cells.insert(WearCell(*kind)).second)
                inventory.Give(item.Vnum, item.Count);
    for (const auto& [cell, item] : std::map(_character->items.Items))
        if (const ItemData* kind = FindItemKind(item.Vnum);
            _world.start.isWorn && cell < ItemSlot_Count && kind && kind->IsEquipment())
            if (!inventory.ItemAt(ItemPos(WearCell(*kind)))) equipment.Wear(ItemPos(cell));
    for (int32_t cell = ItemSlot_Count; const GivenItem& item : _character->owned)
        _character->items.Items[--cell] = MakeItem(item.Vnum, uint8_t(item.Count));
    PutPotionsAtHand(*_character);
}

void GameConnection::SendCharacter()
{
    if (!std::exchange(_character->hasPlayed, true)) BeginPlaying();
    KnowTongues(*_character);
    LearnToRide(*_character);
    equipment.UpdateBonuses();
    equipment.UpdateDefence();
    Send(PacketGCPoints{_character->points});
    inventory.SendAll();
    quickSlots.SendAll();
    training.SendSkills();
}

// Returns the place itself, or the nearest one with room, so that players don't stand inside each other.
static glm::ivec2 BesideOthers(const World& world, glm::ivec2 place)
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
    equipment.UpdateUpgrades();
    equipment.UpdateDefence();
    appearance.Update();
    const Quest* first = IsNew() ? quests.Leading() : nullptr;
    if (const auto goal = first ? guide.GoalOf(*first) : std::nullopt)
        _body->LookAt(goal->place.at); // towards the arrows that the first hint mentions
    else if (_character->passesGate)
        travel.TurnFromGate();
    _character->passesGate = false;
    Wars::FaceField(_world, *_body);
    const Moment now = Now();
    _body->Announce(*this, now);
    Send(PacketGCPoints{_character->points}); // the client hasn't heard of changes since SendCharacter()
    view.Begin();
    view.SendNpcMarks();
    _world.RefreshViews();
}

void GameConnection::EnterGame(const PacketCGEnterGame&)
{
    Refuse<PacketCGEnterGame>();
    _world.players.push_back(this);
    Send(PacketGCPhase{PHASE_GAME});
    Send(PacketGCTime{int32_t(Clock::UnixSeconds())});
    quests.TakeMainQuest();
    EnterWorld();
    // These only prepare to answer requests.
    chat.Open();
    training.Open();
    recovery.Open();
    appearance.Open();
    inventory.Open();
    quickSlots.Open();
    itemUse.Open();
    upgrading.Open();
    refining.Open();
    crafting.Open();
    loot.Open();
    skillUse.Open();
    duels.Open();
    dialogs.Open();
    guide.Open();
    npcs.Open();
    npcShop.Open();
    storage.Open();
    exchange.Open();
    movement.Open();
    horse.Open();
    fishing.Open();
    cards.Open();
    // These also send what the client has to know, and it depends on their order.
    pet.Open();
    combat.Open();
    quests.Open();
    party.Open();
    friends.Open();
    guild.Open();
    guildLands.Open();
    mailbox.Open();
    collections.Open();
    offlineShops.Open();
    Command("horse_state 1 3 3"); // every player has a horse: level, health, strength
    Command("event okey 1");      // every player may play cards
    chat.SendSettings();
    if (_character->usesCombo) Command("combo 1");
    for (const StatusEffect& brought : std::exchange(_character->effects, {}))
        if (brought.end > Now()) Fights::Begin(_world, *_body, brought);
    for (const uint32_t vnum : std::exchange(_character->unknown, {}))
        Inform("SAY_ITEM_UNKNOWN", {std::to_string(vnum)});
    for (const std::string& line : std::exchange(_character->missed, {}))
        Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = line, .Buffer = {}});
    if (_character->wantsHints && IsNew()) Inform("HINT_WAY");
    skillPath.Offer(); // again, if the player left without an answer
}
}
