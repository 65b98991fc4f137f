#pragma once
#include "runtime/Task.h"
#include "server/connections/ClientConnection.h"
#include "server/player/character/Appearance.h"
#include "server/player/character/Experience.h"
#include "server/player/character/Recovery.h"
#include "server/player/character/SkillPath.h"
#include "server/player/character/Training.h"
#include "server/player/combat/Combat.h"
#include "server/player/combat/Duels.h"
#include "server/player/combat/SkillUse.h"
#include "server/player/items/Crafting.h"
#include "server/player/items/Equipment.h"
#include "server/player/items/Inventory.h"
#include "server/player/items/ItemRefining.h"
#include "server/player/items/ItemUpgrading.h"
#include "server/player/items/ItemUse.h"
#include "server/player/items/Loot.h"
#include "server/player/items/QuickSlots.h"
#include "server/player/movement/Horse.h"
#include "server/player/movement/Movement.h"
#include "server/player/movement/Travel.h"
#include "server/player/movement/View.h"
#include "server/player/pastimes/Cards.h"
#include "server/player/pastimes/Collections.h"
#include "server/player/pastimes/Fishing.h"
#include "server/player/pastimes/Mining.h"
#include "server/player/pastimes/Pet.h"
#include "server/player/people/Chat.h"
#include "server/player/people/Friends.h"
#include "server/player/people/GuildLands.h"
#include "server/player/people/GuildMembership.h"
#include "server/player/people/Invitations.h"
#include "server/player/people/Mailbox.h"
#include "server/player/people/PartyMembership.h"
#include "server/player/quests/Dialogs.h"
#include "server/player/quests/QuestGuide.h"
#include "server/player/quests/Quests.h"
#include "server/player/trade/Exchange.h"
#include "server/player/trade/NpcShop.h"
#include "server/player/trade/Npcs.h"
#include "server/player/trade/OfflineShops.h"
#include "server/player/trade/Storage.h"

namespace DevServer
{
// A player's connection to the game server: login, selection of a character, then the world. There, the features below
// answer the requests, each with its own state. CharacterSelection.cpp has everything from the list of characters until
// the player is in the world.
class GameConnection final : public ClientConnection
{
public:
    GameConnection(std::shared_ptr<TcpSocket> socket, World& world, uint16_t port)
        : ClientConnection("Game server", std::move(socket)), _world(world), _port(port)
    {
    }
    ~GameConnection() override;
    void Welcome() override;
    void Update(Milliseconds now);   // ten times a second
    void PassTime(uint32_t seconds); // counts the time of play, ages the worn items and drops old mails

    World& GameWorld() { return _world; }
    uint16_t Port() const { return _port; }
    Character* CurrentCharacter() const { return _character; } // null before a character is chosen
    WorldEntity& Body() { return *_body; }                     // only while the player is in the game
    uint32_t Id() const { return _character->info.Id; }
    const std::string& Name() const { return _character->info.Name; }
    OnlineCharacter AsOnlineCharacter()
    {
        return {.pid = Id(),
                .vid = _character->Vid(),
                .name = Name(),
                .level = _character->info.Level,
                .race = uint8_t(_character->info.Job),
                .player = this};
    }
    SimplePlayerInformation CurrentInfo() const; // with the position that the body stands at or walks to
    SimplePlayerInformation ListEntryOf(const Character& character) const; // in the list of characters

    int32_t Point(EnumPointTypes type) const { return _character->points[size_t(type)]; }
    void SetPoint(EnumPointTypes type, int32_t value); // also tells the client
    std::array<int32_t, POINT_MAX_NUM>
    PermanentPoints() const;                   // without temporary effects, upgrades and the party's bonuses
    bool IsLucky(EnumPointTypes chance) const; // takes a chance that is one of the points, in percent
    bool IsNew() const { return Point(POINT_LEVEL) == 1 && !Point(POINT_EXP); } // has never killed an enemy

    // Shows a line in the chat, such as a refusal. `key` is that of a quest text, which the client translates and fills
    // with `arguments`.
    void Inform(std::string_view key, std::initializer_list<std::string> arguments = {});
    void SendCommand(std::string text); // sends a command to the client

private:
    friend class Feature; // shares the world and the pointers with the features
    void Login(const PacketCGLogin2& request);
    Task<> ReplaceSilentLogin(PacketCGLogin2 request);
    void LeaveWorld();

    void SendCharacterList(); // after the login
    void ChooseEmpire(const PacketCGEmpire& request);
    void Create(const PacketCGPlayerCreate& request);
    void Delete(const PacketCGDestroyCharacter& request);
    void Select(const PacketCGPlayerSelect& request);
    void PlaceOnMap();   // where the character may be and isn't inside a wall
    void BeginPlaying(); // gives a new character its points, items and quick slots
    void GiveStartItems();
    void SendCharacter(); // all of it, before the client loads the map
    void EnterGame(const PacketCGEnterGame& request);
    void EnterWorld();    // places the body and announces everybody around
    void StartFeatures(); // lets them answer requests, and send what the client has to know
    void SendMessages();  // about what has happened before or during the login

    World& _world;
    const uint16_t _port;
    Account* _account = nullptr;
    Character* _character = nullptr;
    WorldEntity* _body = nullptr;
    uint32_t _loginKey = 0;
    uint32_t _uncountedSeconds = 0; // of play, since the last full minute

public:
    // ---- character
    Experience experience{*this};
    Training training{*this};
    SkillPath skillPath{*this};
    Recovery recovery{*this};
    Appearance appearance{*this};
    // ---- items
    Inventory inventory{*this};
    QuickSlots quickSlots{*this};
    Equipment equipment{*this};
    ItemUse itemUse{*this};
    ItemUpgrading upgrading{*this};
    ItemRefining refining{*this};
    Crafting crafting{*this};
    Loot loot{*this};
    // ---- fights
    Combat combat{*this};
    SkillUse skillUse{*this};
    Duels duels{*this};
    // ---- quests
    Dialogs dialogs{*this};
    Quests quests{*this};
    QuestGuide guide{*this};
    // ---- trade
    Npcs npcs{*this};
    NpcShop npcShop{*this};
    Storage storage{*this};
    Exchange exchange{*this};
    OfflineShops offlineShops{*this};
    // ---- other players
    Chat chat{*this};
    Invitations invitations{*this};
    Friends friends{*this};
    PartyMembership party{*this};
    GuildMembership guild{*this};
    GuildLands guildLands{*this};
    Mailbox mailbox{*this};
    // ---- the world around the player
    View view{*this};
    Movement movement{*this};
    Travel travel{*this};
    Horse horse{*this};
    // ---- pastimes
    Fishing fishing{*this};
    Mining mining{*this};
    Pet pet{*this};
    Cards cards{*this};
    Collections collections{*this};
};

void World::SendToViewers(const WorldEntity& entity, const auto& packet, const GameConnection* except) const
{
    for (GameConnection* player : players)
        if (player != except && player->view.Sees(entity)) player->Send(packet);
}

void World::SendToAll(const auto& packet) const
{
    for (GameConnection* player : players)
        player->Send(packet);
}
}
