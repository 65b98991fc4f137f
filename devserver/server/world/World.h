#pragma once
#include "machine/Random.h"
#include "races/RaceTimings.h"
#include "runtime/Clock.h"
#include "server/world/ActiveDuels.h"
#include "server/world/Atlas.h"
#include "server/world/Character.h"
#include "server/world/Guilds.h"
#include "server/world/Items.h"
#include "server/world/LoginKeys.h"
#include "server/world/Monsters.h"
#include "server/world/Parties.h"
#include "server/world/RandomNumbers.h"
#include "server/world/ShopSupply.h"
#include "server/world/VisibleEntity.h"
#include "server/world/Wars.h"
#include "server/world/WorldContent.h"
#include "server/world/WorldEntity.h"

namespace DevServer
{
using namespace VuriZaz;

// The world of a server for one machine, to play and test against: everything lives in memory and on the main thread.
class World : public WorldContent
{
public:
    static World Load(const std::string& path); // a file like world.json; throws if something is wrong
    static World Read(std::string_view json);
    // Fills the world with NPCs, gates, buildings and monsters as the first player enters the game; later calls do
    // nothing. Without the game's tables there are no monsters.
    void Populate();
    static constexpr double StepTime = 0.1; // seconds
    void Step(Milliseconds now);

    // ---- accounts and characters
    Account* FindAccount(std::string_view name); // null if unknown or closed
    bool IsNameFree(std::string_view characterName) const;
    Character* FindCharacter(auto test) // players may be offline; null if there is none
    {
        for (Account& account : accounts)
            for (Character& character : account.characters)
                if (character.info.Id && test(character)) return &character;
        return nullptr;
    }
    void CompleteGuild(Guild& guild); // of the world's file, which only names its members
    void PutAtStart(SimplePlayerInformation& character, EnumEmpire empire) const;
    void RemoveDeletedCharacter(uint32_t pid); // from its groups; also closes its shop
    uint32_t NewId();                          // for characters, guilds and offers
    void ReserveId(uint32_t id);               // so that NewId() doesn't return it; throws if no ID is so high
    uint32_t NewMessageId() { return ++_lastMessageId; } // for lines of chat, which are too many for NewId()
    std::string SignLink(uint32_t pid, std::string_view time) const; // for the player's requests to web services

    // ---- players and companions in the game
    std::vector<OnlineCharacter> OnlineCharacters() const;
    // The pid of the result is 0 if nobody is found.
    OnlineCharacter FindByPid(uint32_t pid) const;
    OnlineCharacter FindByVid(uint32_t vid) const;
    OnlineCharacter FindByName(std::string_view name) const;
    // Sends what others see of the character, with its present party, guild and PvP mode.
    void SendVisibleState(uint32_t pid);
    // GameConnection.h defines these two templates, so their callers include it.
    void SendToAll(const auto& packet) const;
    // Sends to all players who see the entity, except one.
    void SendToViewers(const WorldEntity& entity, const auto& packet, const GameConnection* except = nullptr) const;
    void SendTargetHealth(const WorldEntity& entity) const; // to players who have it as their target
    void RefreshOfflineShop(uint32_t owner);                // for all players who have its window open

    // ---- creatures, and items on the ground (WorldEntities.cpp)
    uint32_t NewVid() { return ++_lastVid; }
    WorldEntity& Add(EnumActorType type, uint32_t race, glm::vec2 position, uint32_t vid);
    void Remove(uint32_t vid);
    WorldEntity* FindEntity(uint32_t vid) const; // null if there is none
    WorldEntity* FindNpc(uint32_t race) const;   // null if there is none
    void DropOnGround(const GameItemData& item, glm::vec2 position, const WorldEntity& owner);
    // Whether no creature stands there or walks there, and no item lies there.
    bool IsPositionFree(glm::vec2 position, float radius, const WorldEntity* except = nullptr) const;
    // Moves creatures of this type out of a circle where a house is built or a player revives.
    void ClearArea(glm::vec2 centre, float radius, EnumActorType type);
    float SpeedOf(const WorldEntity& entity, bool isRunning) const;        // units a second
    void SetRunningSpeed(WorldEntity& entity, float unitsPerSecond) const; // as far as possible
    AttackTiming AttackTimingOf(const WorldEntity& entity) const;
    bool IsArcher(const WorldEntity& entity) const;
    std::vector<VisibleEntity> VisibleEntities(Milliseconds now) const; // sorted by VID
    void RefreshViews();                                                // updates what the players see

    Atlas atlas;
    RandomNumbers random;
    std::vector<Account> accounts;
    LoginKeys loginKeys;
    std::vector<GameConnection*> players;                      // in the game
    std::map<uint32_t, std::unique_ptr<WorldEntity>> entities; // by VID, like `ground`
    std::map<uint32_t, GroundItem> ground;
    Monsters monsters;
    ActiveDuels duels;
    Parties parties;
    Guilds guilds;
    Wars wars;
    std::map<uint32_t, OfflineShop> offlineShops; // by the PIDs of their owners
    ShopSupply shopSupply;
    uint16_t webPort = 0;                      // of the web services
    int64_t firstStart = Clock::UnixSeconds(); // when this world started for the first time, also before restarts
    std::map<uint32_t, int32_t> chosenRewards; // how often players chose each reward that quests limit
    std::vector<Building> savedBuildings;      // are added by Populate()
    struct Passage                             // a gate, and the areas that it joins, see Atlas::AreaAt()
    {
        Atlas::Place place;
        std::string from, to;
        uint32_t race; // its name says where the gate leads
    };
    std::vector<Passage> passages;

private:
    void AddAccount(const Json& entry);
    void AddOfflineShop(OfflineShop shop);
    void AddNpcs();
    void AddGates();
    void AddCompanion(const Companion& companion);

    std::vector<uint8_t> _linkKey = Random::SecureBytes(32);
    uint32_t _lastMessageId = 0;
    uint32_t _lastId = 0, _lastVid = 1'000'000; // VIDs of characters and offline shops are lower
    bool _isPopulated = false;
    Asset<RaceTimings> _raceTimings;
};
}
