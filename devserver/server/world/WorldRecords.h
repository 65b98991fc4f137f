#pragma once
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"
#include "net/packets/GCQuest.h"

// The records of the world's file, and of the saved game. Both have the names of the fields.
namespace DevServer
{
using namespace VuriZaz;

struct GivenItem
{
    uint32_t Vnum = 0, Count = 1;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count); }
};

// Enemies that the player has to kill for a quest.
struct Kills
{
    uint32_t Race = 0, Count = 1;
    static void Fields(auto& self, auto&& wire) { wire(self.Race, self.Count); }
};
// Objectives that players reach once for a quest. COLLECT: give an item to a collection; PET: call one; STONE, BONUS,
// JEWEL: add one to an item; SHOP: open an offline shop; READ: a skill book; REFINE_6: refine an item to grade 6.
ENUMERATION(QuestObjective, uint8_t, NONE, COLLECT, PET, RIDE, STONE, SHOP, READ, BONUS, GUILD, REFINE_6, JEWEL)

// A page of a dialog. "{input}" stands for what the player has typed last.
struct DialogPage
{
    std::string Script;
    std::vector<uint8_t> Next;    // the page for each answer; answers without one end the dialog
    std::vector<GivenItem> Needs; // items that the player has to give; without them the page isn't shown
    // Only for the last page of a main quest, which isn't shown before:
    std::vector<Kills> Kills;                  // since the player took the quest
    QuestObjective Did = QuestObjective::NONE; // reached at any time
    // Rewards and consequences:
    std::vector<GivenItem> Items; // items that the player gets
    int32_t Gold = 0, Experience = 0;
    std::vector<QuestRewardItem> Rewards; // to choose from
    uint8_t SkillGroup = 0;               // the skill path that the player joins; 0 = none
    bool IsEnd = false;                   // ends the quest
    uint16_t Begins = 0;                  // the quest that the player gets; 0 = none
    uint8_t Again = 0;                    // the page for players who have got the items before; 0 = they get them again
    std::string Command;                  // runs instead of a text: "/guild leave"
    static void Fields(auto& self, auto&& wire)
    {
        wire(countedText<uint16_t>(self.Script), counted<uint8_t>(self.Next), counted<uint8_t>(self.Needs),
             counted<uint8_t>(self.Kills), self.Did, counted<uint8_t>(self.Items), self.Gold, self.Experience,
             counted<uint8_t>(self.Rewards), self.SkillGroup, boolIs1(self.IsEnd), self.Begins, self.Again,
             countedText<uint8_t>(self.Command));
    }
};

struct Quest
{
    uint16_t Index = 0;
    std::string Title, ClockName, CounterName, IconFileName;
    int32_t ClockValue = 0, CounterValue = 0;
    std::vector<DialogPage> Pages; // shown by the quest's button
    uint32_t Race = 0;             // the NPC that shows the pages instead; 0 = none
    bool IsFromStart = false;      // players needn't take the quest first; always so without an NPC
    std::string Hint;              // shown by the button if there is an NPC
    int32_t Level = 0;             // that the player needs; 0 = any, as for all but the main quests
    // Main quests guide players: arrows lead to their goals, and their last page may ask for `Kills` and `Did`.
    bool IsMain() const { return Level != 0; }
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Index, text<65>(self.Title), text<65>(self.ClockName), text<65>(self.CounterName),
             text<25>(self.IconFileName), self.ClockValue, self.CounterValue, counted<uint8_t>(self.Pages), self.Race,
             boolIs1(self.IsFromStart), countedText<uint16_t>(self.Hint), self.Level);
    }
};

// Where a guild may build: 40 x 40 units around a named place. Guild is empty while the land is free.
struct Land
{
    std::string Place, Guild;
    static void Fields(auto& self, auto&& wire) { wire(countedText<uint8_t>(self.Place), text<13>(self.Guild)); }
};

struct Building
{
    uint32_t Kind = 0;
    int32_t X = 0, Y = 0, Facing = 0; // hundredths of a unit; degrees
    static void Fields(auto& self, auto&& wire) { wire(self.Kind, self.X, self.Y, self.Facing); }
};

// A shop whose owner may be away. It is open while it has items.
struct OfflineShop
{
    OfflineshopShopInfo Info;
    int32_t X = 0, Y = 0;
    std::vector<OfflineshopItemInfo> Items;
    // For the owner to fetch:
    uint64_t Earned = 0; // gold
    std::vector<OfflineshopSafeboxItem> Returned;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Info, self.X, self.Y, counted<uint32_t>(self.Items), self.Earned, counted<uint32_t>(self.Returned));
    }

    uint32_t Vid() const { return 300'000 + Info.OwnerId; } // above the VIDs of characters
    bool IsOpen() const { return !Items.empty(); }
    bool IsUnused() const { return !IsOpen() && !Earned && Returned.empty(); }
    OfflineshopShopInfo InfoForClients() const
    {
        OfflineshopShopInfo info = Info;
        info.Count = uint32_t(Items.size());
        return info;
    }
    OfflineshopItemInfo* Find(uint32_t itemId) // null if it isn't for sale
    {
        const auto found = std::ranges::find(Items, itemId, &OfflineshopItemInfo::ItemId);
        return found == Items.end() ? nullptr : &*found;
    }
    void ReturnToOwner(uint32_t itemId)
    {
        Returned.push_back({itemId, Find(itemId)->Item});
        std::erase_if(Items, [=](const auto& item) { return item.ItemId == itemId; });
    }
    void ReturnAll() // closes the shop
    {
        while (IsOpen())
            ReturnToOwner(Items.front().ItemId);
    }
};

// Leads from one place of the atlas to another: "map_a1/gate-map_b1", "map_b1/start-a".
struct Gate
{
    std::string Place, To;
    uint32_t Race = 0; // the race's name says where the gate leads
    static void Fields(auto& self, auto&& wire)
    {
        wire(countedText<uint8_t>(self.Place), countedText<uint8_t>(self.To), self.Race);
    }
};

// A product of an NPC, and its price: gold, all materials, and one of the items in `OneOf`.
struct Recipe
{
    uint32_t Vnum = 0, Count = 1, Gold = 0;
    std::vector<GivenItem> Materials, OneOf;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Vnum, self.Count, self.Gold, counted<uint8_t>(self.Materials), counted<uint8_t>(self.OneOf));
    }
};

// The price of the next grade. The column RefineSet of an item refers to it.
struct Refining
{
    uint32_t Set = 0;
    int32_t Cost = 0, Percent = 100;
    std::vector<GivenItem> Materials;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Set, self.Cost, self.Percent, counted<uint8_t>(self.Materials));
    }
};

struct RefineScroll
{
    // Consequences of a failure, with the numbers of the client's dialog.
    static constexpr uint8_t LosesGrade = 2, Destroys = 3, LosesNothing = 5;
    uint32_t Vnum = 0;
    uint8_t Type = Destroys; // one of these
    int32_t Most = 9;        // the highest grade that it leads to
    int32_t More = 0;        // percent, added to the chance
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Type, self.Most, self.More); }
};

// An NPC that sells, runs a command or talks. If it also crafts, it first asks what the player wants.
struct Npc
{
    uint32_t Race = 0;
    std::vector<std::string> Places; // of the atlas, "map_a1/trader-1"; one NPC stands at each
    std::vector<PacketShopTab> Shop; // price 0 = that of the item table
    std::string Command;             // for the client, "OpenPrivateShop", or run for the player, "/guild"
    std::vector<DialogPage> Pages;
    std::vector<Recipe> Recipes;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Race, counted<uint8_t>(self.Places), counted<uint8_t>(self.Shop), countedText<uint8_t>(self.Command),
             counted<uint8_t>(self.Pages), counted<uint8_t>(self.Recipes));
    }
};
}
