#pragma once
#include "machine/Random.h"
#include "net/packets/GCCommunity.h"
#include "races/RaceTimings.h"
#include "runtime/Clock.h"
#include "server/world/Atlas.h"
#include "server/world/Character.h"
#include "server/world/Items.h"
#include "server/world/Monsters.h"
#include "server/world/People.h"
#include "server/world/VisibleEntity.h"
#include "server/world/Wars.h"
#include "server/world/WorldEntity.h"
#include "server/world/WorldRecords.h"
#include "text/Json.h"
#include <set>

// A server for one machine, to play and test against: everything lives in memory and on the main thread.
namespace GameMain::MetaData
{
struct GuildBuilding;
}

namespace DevServer
{
using namespace VuriZaz;

class World
{
public:
    static World Load(const std::string& path); // path: a file like world.json; throws if something is wrong
    static World Read(std::string_view json);

    Account* FindAccount(std::string_view name); // null if unknown
    bool NameIsFree(std::string_view characterName) const;
    Character* FindCharacter(auto test) // players may be offline; null if there is none
    {
        for (Account& account : accounts)
            for (Character& character : account.characters)
                if (character.info.Id && test(character)) return &character;
        return nullptr;
    }
    uint32_t NewId() { return ++_lastId; }
    void KeepId(uint32_t id) { _lastId = std::max(_lastId, id); } // marks an ID as used
    void PutAtStart(SimplePlayerInformation& character, EnumEmpire empire) const;

    // Returns the key with which a player who has logged in at the account server enters the game servers.
    uint32_t GrantKey(const Account& account, const std::array<uint32_t, 4>& securityKey);
    // Null = refused.
    Account* Redeem(const std::string& name, uint32_t loginKey, const std::array<uint32_t, 4>& securityKey);
    // With this signature a client can ask the web services for the character.
    std::string SignLink(uint32_t pid, std::string_view time) const;

    Atlas atlas;
    std::string deleteCode;
    struct // for new characters
    {
        int32_t gold = 0, isWorn = 0; // isWorn: whether weapon and armour are put on
        std::vector<GivenItem> items; // each character gets those that its class can use
    } start;
    std::vector<Account> accounts;
    std::vector<Npc> npcs;
    std::vector<Quest> quests;
    std::vector<Refining> refinings;
    std::vector<RefineScroll> scrolls;
    std::vector<DropItem> fishes;          // the first one whose chance comes true is caught
    int64_t opened = Clock::UnixSeconds(); // time of the first start, in Unix seconds
    std::map<uint32_t, int32_t> traded;    // how often each reward of a quest was chosen
    std::vector<DialogPage> training; // the dialog for choosing a skill path; it begins with one page for each class
    std::vector<Companion> companions;
    std::vector<Guild> guilds;
    Wars wars;
    std::vector<Party> parties;
    std::vector<Land> lands;
    std::vector<Building> builtBefore;            // added once the tables are loaded
    std::map<uint32_t, OfflineShop> offlineShops; // by their owners' PIDs
    Json web;                                     // see WebServices.h
    uint16_t webPort = 0;                         // port of the web services

    std::vector<GameConnection*> players;                      // in the game
    GameConnection* FindPlayer(const std::string& name) const; // null if not in the game
    void SendToAll(const auto& record) const;
    void RefreshOfflineShop(uint32_t owner); // updates all players who look at this offline shop

    // ---- creatures, and items on the ground (WorldCreatures.cpp)
    std::map<uint32_t, std::unique_ptr<WorldEntity>> entities; // by VID, like `ground`
    std::map<uint32_t, GroundItem> ground;
    uint32_t NewVid() { return ++_lastVid; }
    void Settle(); // fills the world, once the tables are loaded
    struct Passage // a gate, and the lands that it joins
    {
        Atlas::Place place;
        std::string from, to;
    };
    std::vector<Passage> passages;
    WorldEntity& Add(EnumActorType type, uint32_t race, glm::vec2 place, uint32_t vid);
    WorldEntity* FindEntity(uint32_t vid) const;
    WorldEntity* FindNpc(uint32_t race) const;
    void Remove(uint32_t vid);
    // True if nobody stands there or walks there, and no item lies there.
    bool IsFree(glm::vec2 place, float room, const WorldEntity* but = nullptr) const;
    float PaceOf(const WorldEntity& entity, bool isRunning) const; // units a second
    void SetPace(WorldEntity& entity, float pace) const; // changes the speed for this running pace, as far as possible
    void LayDown(const GameItemData& item, glm::vec2 place, const WorldEntity& owner);
    std::vector<VisibleEntity> VisibleEntities(Moment now) const; // sorted by VID
    void RefreshViews();                                          // updates what the players see
    void TellHealth(const WorldEntity& entity) const;             // for players who have it as their target
    AttackTiming AttackOf(const WorldEntity& entity) const;
    Monsters monsters;
    std::vector<Gate> gates;
    struct Challenge
    {
        Moment lapses = 0;
        bool isRevenge = false; // lasts through changes of maps, until one of the two has killed the other
    };
    std::set<std::pair<uint32_t, uint32_t>> duels; // VIDs, the lower one first
    // By challenger and challenged player; for revenge by murderer and victim.
    std::map<std::pair<uint32_t, uint32_t>, Challenge> challenges;
    bool IsDuel(uint32_t a, uint32_t b) const { return duels.contains(std::minmax(a, b)); }
    void EndDuels(uint32_t vid, uint32_t killer = 0); // after a death, or when a player leaves
    void LetAvenge(const WorldEntity& victim,
                   const WorldEntity& murderer); // lets the victim begin a duel without consent
    void TellRevenge(uint32_t vid) const;        // tells both players
    // To all players who see the entity.
    void SendToViewers(const WorldEntity& seen, const auto& record, const GameConnection* but = nullptr) const;
    static constexpr double StepTime = 0.1; // seconds
    void Step(Moment now);

    // ---- players and companions (WorldPeople.cpp, Parties.cpp)
    std::vector<Person> Everybody() const;
    // Find(&Person::pid, 7); pid is 0 if nobody in the game fits.
    template<class T> Person Find(T Person::* what, const T& value) const
    {
        for (const Person& person : Everybody())
            if (person.*what == value) return person;
        return {};
    }
    Party* PartyOf(uint32_t pid);
    bool AreInParty(const WorldEntity& a, const WorldEntity& b) const;
    void RemoveFromParty(uint32_t pid);
    void TellParties() const; // tells their members what has changed
    static constexpr size_t PartyExperience = 6;
    // Attack, health, spirit, defence, attack speed, more spirit, experience.
    std::array<int16_t, 7> PartyGains(const Party& party, uint32_t pid) const;
    void ShowGroups(uint32_t pid); // updates the party flag and the guild that others see
    Guild* GuildOf(uint32_t pid);
    Guild* FindGuild(std::string_view name);
    Guild* FindGuild(uint32_t id);
    void SendToGuild(const Guild& guild, const PacketGCGuild& told) const;
    void AddToGuild(Guild& guild, const Person& person, uint8_t grade);
    void RemoveFromGuild(Guild& guild, uint32_t pid);
    void Forget(uint32_t pid); // after the character was deleted
    void SetGuildMaster(Guild& guild, uint32_t pid);
    void EndGuild(Guild& guild); // its land is free again

    // ---- guild lands (WorldLands.cpp)
    std::vector<GuildLand> LandsOf(const std::string& map); // in the units of the map
    bool IsLandOf(const Guild& guild, glm::vec2 place);
    // Moves creatures of the type `who` out of the place where a house is built or a player revives.
    void ClearGround(glm::vec2 place, float room, EnumActorType who);

private:
    void AddAccount(const Json& entry);
    void EndChallenges(auto isOver);
    void FillShops(Moment now);
    void CloseShops(Moment now);
    // Goods of companions, whose shops are refilled each hour.
    std::map<uint32_t, std::vector<OfflineshopItemInfo>> _stocks;
    // When shops were refilled, and when the minutes of shops were counted last.
    Moment _filled = Now(), _counted = _filled;
    void KnowGuildMembers();
    void TellGuildSize(Guild& guild) const;
    struct Grant
    {
        std::string name;
        std::array<uint32_t, 4> securityKey;
    };
    std::map<uint32_t, Grant> _grants;
    std::vector<uint8_t> _linkKey = Random::SecureBytes(32);
    uint32_t _lastId = 0, _lastVid = 1'000'000;
    bool _isSettled = false;
    Asset<RaceTimings> _raceTimings;
};

std::vector<GivenItem> MaterialsOf(const GameMain::MetaData::GuildBuilding& building);
}
