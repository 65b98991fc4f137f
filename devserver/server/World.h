#pragma once
#include "machine/Random.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCLogin.h"
#include "races/RacePaces.h"
#include "runtime/Clock.h"
#include "server/Atlas.h"
#include "server/Creature.h"
#include "server/Items.h"
#include "server/Monsters.h"
#include "server/People.h"
#include "server/Sight.h"
#include "server/Wars.h"
#include "server/WorldRecords.h"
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

// What is done once for a character at the web services: with a mail, an event, a reward or a day.
ENUMERATION(WebDeed, uint8_t, ReadMail, ClaimedMail, BoughtEvent, ClaimedReward, MarkedDay, ClaimedDay)

enum class Invitation { Party, Guild, Friendship, PartyRequest };

struct Character
{
    SimplePlayerInformation info;  // no id: the slot is empty
    std::vector<GivenItem> worn;   // put on when somebody looks: the world may be read before the tables
    std::vector<GivenItem> owned;  // at the end of its bag from the beginning
    std::vector<uint32_t> unknown; // what was left out, until he hears of it
    uint32_t Vid() const { return 1000 + info.Id; }

    // Since it has played for the first time:
    bool hasPlayed = false;
    std::array<int32_t, POINT_MAX_NUM> points{};
    ItemBox items{Inventory_Count, ItemSlot_Count}; // with what is worn
    ItemBox dragonSouls{DragonSoul_Inventory_Count};
    std::array<QuickSlot, QUICKSLOT_MAX_COUNT> quickSlots;
    std::map<uint8_t, uint32_t> emptySlots; // quick slots, and what they wait for: it is used up
    std::array<PlayerSkill, SKILL_MAX_NUM> skills;
    std::set<uint16_t> takenQuests, doneQuests;
    std::set<std::string> friends;
    std::map<uint32_t, PacketCollectionItem> collections;
    std::map<std::pair<uint16_t, uint32_t>, uint32_t> kills; // for a quest, of a race
    std::set<Feat> feats;
    std::set<uint32_t> gifts;                       // the races of those who have welcomed him with something
    std::set<std::pair<WebDeed, int32_t>> webDeeds; // and with which one
    std::set<std::chrono::sys_days> days;           // of UTC, on which it has played
    int32_t refuses = 0;                            // bits of `Refusal`
    bool wantsHints = true;
    bool usesCombo = false;       // has switched the skill on
    uint8_t pkMode = 0;           // of `EnumPkMode`
    std::string later;            // what only a newer game has kept of him
    std::vector<Lasting> lasting; // until it is back in the game
    uint32_t mount = 0;           // under it, on the way to another land
    bool passesGate = false;      // to get there

    // What it has been asked, with the number that the answer brings (a VID, a guild's, else a PID), and the PID of who has asked. Only who has
    // been asked may agree, also in the next land.
    std::map<std::pair<Invitation, uint32_t>, uint32_t> invitations;
    std::vector<std::string> missed; // what others have answered while it wasn't there
};

struct Account
{
    std::string name, password;
    EnumEmpire empire = EMPIRE_NONE;
    std::array<Character, 5> characters;
    std::string storagePassword = "000000";
    ItemBox safebox{3 * Inventory_Page_Size}, mall{Inventory_Page_Size};
    uint32_t storedGold = 0;
    std::vector<Mail> mails;
    std::string later;           // as a character's
    GameVisitor* line = nullptr; // who has logged in

    const Mail& AddMail(Mail mail); // as sent now, for a week
    bool DropOldMails();            // false: there were none
};

class World
{
public:
    static World Load(const std::string& path); // a file like world.json; throws with what is wrong
    static World Read(std::string_view json);

    Account* FindAccount(std::string_view name); // none when unknown
    bool NameIsFree(std::string_view characterName) const;
    Character* FindCharacter(auto test) // of a player, who may be away; or none
    {
        for (Account& account : accounts)
            for (Character& character : account.characters)
                if (character.info.Id && test(character)) return &character;
        return nullptr;
    }
    uint32_t NewId() { return ++_lastId; }
    void KeepId(uint32_t id) { _lastId = std::max(_lastId, id); } // it is taken
    void PutAtStart(SimplePlayerInformation& character, EnumEmpire empire) const;

    // Who has logged in at the account server enters the game servers with this key.
    uint32_t GrantKey(const Account& account, const std::array<uint32_t, 4>& securityKey);
    Account* Redeem(const std::string& name, uint32_t loginKey, const std::array<uint32_t, 4>& securityKey); // none: refused
    std::string SignLink(uint32_t pid, std::string_view time) const; // who has it asks the web services for that character

    Atlas atlas;
    std::string deleteCode;
    struct // of new characters
    {
        int32_t gold = 0, isWorn = 0; // weapon and armour
        std::vector<GivenItem> items; // each gets those that his class can use
    } start;
    std::vector<Account> accounts;
    std::vector<Npc> npcs;
    std::vector<Quest> quests;
    std::vector<Refining> refinings;
    std::vector<RefineScroll> scrolls;
    std::vector<DropItem> fishes;          // the first that happens is on the hook
    int64_t opened = Clock::UnixSeconds(); // for the first time
    std::map<uint32_t, int32_t> traded;    // how often, of what quests offer
    std::vector<DialogPage> training;      // the first pages ask who is old enough which skills he wants to learn: one for each class
    std::vector<Companion> companions;
    std::vector<Guild> guilds;
    Wars wars;
    std::vector<Party> parties;
    std::vector<Land> lands;
    std::vector<Building> builtBefore;            // stand there once the tables are there
    std::map<uint32_t, OfflineShop> offlineShops; // by their owners' PIDs
    Json web;                                     // see WebServices.h
    uint16_t webPort = 0;                         // where they are

    std::vector<GameVisitor*> players;                      // who is in the game
    GameVisitor* FindPlayer(const std::string& name) const; // none when away
    void TellAll(const auto& record) const;
    void TellStand(uint32_t owner); // those who look at his offline shop, after a change

    // ---- what stands and lies there (WorldCreatures.cpp)
    std::map<uint32_t, std::unique_ptr<Creature>> creatures; // by VID, like what lies on the ground
    std::map<uint32_t, GroundItem> ground;
    uint32_t NewVid() { return ++_lastVid; }
    void Settle(); // the people, once the tables are there
    struct Passage // a gate, and the lands that it joins
    {
        Atlas::Place place;
        std::string from, to;
    };
    std::vector<Passage> passages;
    Creature& Add(EnumActorType type, uint32_t race, glm::vec2 place, uint32_t vid);
    Creature* FindCreature(uint32_t vid) const;
    Creature* FindPerson(uint32_t race) const;
    void Remove(uint32_t vid);
    bool IsFree(glm::vec2 place, float room, const Creature* but = nullptr) const; // nobody stands, lies or will stand there, and nothing has fallen there
    float PaceOf(const Creature& creature, bool isRunning) const;                  // units a second
    void SetPace(Creature& creature, float pace) const;                            // at which it runs, if it can
    void LayDown(const GameItemData& item, glm::vec2 place, const Creature& owner);
    std::vector<Sight> Sights(Moment now) const;     // by VID
    void LetLook();                                  // all players, at once
    void TellHealth(const Creature& creature) const; // those whose target it is
    RaceBlow BlowOf(const Creature& creature) const;
    Monsters monsters;
    std::vector<Gate> gates;
    struct Challenge
    {
        Moment lapses = 0;
        bool isRevenge = false; // outlasts journeys, until one of the two has killed the other
    };
    std::set<std::pair<uint32_t, uint32_t>> duels;                 // VIDs, the lower one first
    std::map<std::pair<uint32_t, uint32_t>, Challenge> challenges; // who wants one from whom; for revenge the murderer from his victim
    bool IsDuel(uint32_t a, uint32_t b) const { return duels.contains(std::minmax(a, b)); }
    void EndDuels(uint32_t vid, uint32_t killer = 0);                                               // of who is dead, by whose hand, or gone
    void LetAvenge(const Creature& victim, const Creature& murderer);                               // he may begin a duel unasked
    void TellRevenge(uint32_t vid) const;                                                           // that he wants, or has to fear
    void TellWho(const Creature& seen, const auto& record, const GameVisitor* but = nullptr) const; // those who see it
    static constexpr double StepTime = 0.1;                                                         // seconds
    void Step(Moment now);

    // ---- players and companions (WorldPeople.cpp)
    std::vector<Person> Everybody() const;
    template<class T> Person Find(T Person::* what, const T& value) const // Find(&Person::pid, 7); nobody when away
    {
        for (const Person& person : Everybody())
            if (person.*what == value) return person;
        return {};
    }
    Party* PartyOf(uint32_t pid);
    bool AreInParty(const Creature& a, const Creature& b) const;
    void RemoveFromParty(uint32_t pid);
    void TellParties() const; // their members, what has changed
    static constexpr size_t PartyExperience = 6;
    std::array<int16_t, 7> PartyGains(const Party& party, uint32_t pid) const; // attack, health, spirit, defence, pace of blows, more spirit, experience
    void ShowGroups(uint32_t pid);                                             // everybody who sees him learns that he is in a party, and his guild
    Guild* GuildOf(uint32_t pid);
    Guild* FindGuild(std::string_view name);
    Guild* FindGuild(uint32_t id);
    void TellGuild(const Guild& guild, const PacketGCGuild& told) const;
    void AddToGuild(Guild& guild, const Person& person, uint8_t grade);
    void RemoveFromGuild(Guild& guild, uint32_t pid);
    void Forget(uint32_t pid); // who is deleted
    void SetGuildMaster(Guild& guild, uint32_t pid);
    void EndGuild(Guild& guild);                            // its land is free again
    std::vector<GuildLand> LandsOf(const std::string& map); // in the units of the map
    bool IsLandOf(const Guild& guild, glm::vec2 place);

private:
    void AddAccount(const Json& entry);
    void EndChallenges(auto isOver);
    void FillShops(Moment now);
    void CloseShops(Moment now);
    std::map<uint32_t, std::vector<OfflineshopItemInfo>> _stocks; // of companions, who sell the same each hour
    Moment _filled = Now(), _counted = _filled;                   // when its goods came, and the last minute of all shops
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
    Asset<RacePaces> _paces;
};

std::vector<GivenItem> MaterialsOf(const GameMain::MetaData::GuildBuilding& building);
}
