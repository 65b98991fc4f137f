#pragma once
#include "net/packets/GCCommunity.h"
#include "net/packets/GCLogin.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Enumeration.h"
#include "server/world/Items.h"
#include "server/world/WorldEntity.h"
#include "server/world/WorldRecords.h"
#include <chrono>
#include <map>
#include <set>

// Accounts and their characters.
namespace DevServer
{
// Actions at the web services that a character can do only once for each mail, event, reward or day.
ENUMERATION(WebAction, uint8_t, ReadMail, ClaimedMail, BoughtEvent, ClaimedReward, MarkedDay, ClaimedDay)

enum class Invitation { Party, Guild, Friendship, PartyRequest };

struct Character
{
    SimplePlayerInformation info; // Id 0 = the slot is empty
    // Items that the world's file gives. They become real at a login, as the file may be read before the tables.
    std::vector<GivenItem> startEquipment; // put on at the next login
    std::vector<GivenItem> startItems;     // put at the end of the bag at the first login
    std::vector<uint32_t> removedItems;    // vnums that no table knows, until the player is told
    static constexpr uint32_t FirstVid = 1000;
    uint32_t Vid() const { return FirstVid + info.Id; }

    // Valid once the character has played:
    bool hasPlayed = false;
    std::array<int32_t, POINT_MAX_NUM> points{};
    ItemContainer items{Inventory_Count, ItemSlot_Count}; // including worn items
    ItemContainer dragonSouls{DragonSoul_Inventory_Count};
    std::array<QuickSlot, QUICKSLOT_MAX_COUNT> quickSlots;
    std::map<uint8_t, uint32_t> emptySlots; // quick slots whose item is used up, and the item that they wait for
    std::array<PlayerSkill, SKILL_MAX_NUM> skills;
    std::set<uint16_t> takenQuests, doneQuests;
    uint16_t trackedQuest = 0; // index of the main quest that the arrows lead to, until it is done
    std::set<std::string> friends;
    std::map<uint32_t, PacketCollectionItem> collections;
    std::map<std::pair<uint16_t, uint32_t>, uint32_t> kills; // by quest and race
    std::set<QuestObjective> objectives;
    std::set<uint32_t> gifts;                           // races of the NPCs that have given their gift
    std::set<std::pair<WebAction, int32_t>> webActions; // with the ID of the mail, event, reward or day
    std::set<std::chrono::sys_days> playDays;           // UTC days on which the character was played
    int32_t refusals = 0;                               // kinds of invitations: bits of Invitations::Refusal
    bool wantsHints = true;
    bool usesCombo = false;            // the skill "combo" is switched on
    uint8_t pkMode = 0;                // EnumPkMode
    std::vector<StatusEffect> effects; // while the character is out of the game
    std::string unknownFields;         // of the saved game, from a newer version; saved again for it

    uint32_t mount = 0;      // race of the horse that the character rides; 0 = none
    bool passesGate = false; // on the way to another map

    // Invitations to this character: the kind, the number that the answer contains (a VID, a guild's ID, else a PID),
    // and the PID of the player who has asked. Only invited players may agree, also after a change of maps.
    std::map<std::pair<Invitation, uint32_t>, uint32_t> invitations;
    std::vector<std::string> missedMessages; // answers of others that came while the player was away

    // The fields that are saved, with their names in the saved game. A new field needs only a line here, and perhaps a
    // converter in SavedTypes.h. A test finds fields that are forgotten.
    static void SavedFields(auto& self, auto&& field)
    {
        field("Info", self.info);
        // A character without points has never played. When a game is loaded, hasPlayed is set before this runs.
        if (self.hasPlayed) field("Points", self.points);
        field("Items", self.items);
        field("DragonSouls", self.dragonSouls);
        field("QuickSlots", self.quickSlots);
        field("Skills", self.skills);
        field("DoneQuests", self.doneQuests);
        field("TakenQuests", self.takenQuests);
        field("TrackedQuest", self.trackedQuest);
        field("Friends", self.friends);
        field("Collections", self.collections);
        field("WebDeeds", self.webActions);
        field("Kills", self.kills);
        field("Feats", self.objectives);
        field("Refuses", self.refusals);
        field("WantsHints", self.wantsHints);
        field("Gifts", self.gifts);
        field("Lasting", self.effects);
        field("EmptySlots", self.emptySlots);
        field("UsesCombo", self.usesCombo);
        field("PkMode", self.pkMode);
        field("Days", self.playDays);
    }
};

struct Account
{
    std::string name, password;
    EnumEmpire empire = EMPIRE_NONE;
    std::array<Character, 5> characters;
    std::string storagePassword = "000000";
    ItemContainer safebox{3 * Inventory_Page_Size}, mall{Inventory_Page_Size};
    uint32_t storedGold = 0;
    std::vector<Mail> mails;
    std::string unknownFields;            // see Character::unknownFields
    bool isClosed = false;                // not in the world's file any more: it is kept, but nobody can log in
    GameConnection* connection = nullptr; // the one that has logged in; null = none

    const Mail& AddMail(Mail mail); // sent now, and kept for a week
    bool RemoveExpiredMails();      // false if there were none

    static void SavedFields(auto& self, auto&& field) // see Character::SavedFields
    {
        field("Name", self.name);
        field("Empire", self.empire);
        field("StoredGold", self.storedGold);
        field("Safebox", self.safebox);
        field("Mall", self.mall);
        field("Mails", self.mails);
    }
};
}
