#pragma once
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"
#include "net/packets/GCQuest.h"

// What the world's file says of its people, each field under its own name.
namespace DevServer
{
using namespace VuriZaz;

struct GivenItem
{
    uint32_t Vnum = 0, Count = 1;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count); }
};

// What quests ask for besides things.
struct Kills
{
    uint32_t Race = 0, Count = 1;
    static void Fields(auto& self, auto&& wire) { wire(self.Race, self.Count); }
};
ENUMERATION(Feat, uint8_t, NONE, COLLECT, PET, RIDE, STONE, SHOP, READ, BONUS, GUILD, REFINE_6, JEWEL) // what somebody has done once

// One script of a conversation. The last thing that was typed replaces "{input}".
struct DialogPage
{
    std::string Script;
    std::vector<uint8_t> Next;    // the page behind each answer; it ends with an answer that has none
    std::vector<GivenItem> Needs; // what the player has to give; without it the page stays away
    std::vector<Kills> Kills;     // since he has taken the quest
    Feat Did = Feat::NONE;        // at any time
    std::vector<GivenItem> Items; // what he gets with it
    int32_t Gold = 0, Experience = 0;
    std::vector<QuestRewardItem> Rewards; // to choose from
    uint8_t SkillGroup = 0;               // that he belongs to from then on
    bool IsEnd = false;                   // of the quest
    uint16_t Begins = 0;                  // the quest that he takes with it
    uint8_t Again = 0;                    // the page for who has had its things; 0: there are some each time
    std::string Command;                  // that he gives instead of reading on: "/guild leave"
    static void Fields(auto& self, auto&& wire)
    {
        wire(countedText<uint16_t>(self.Script), counted<uint8_t>(self.Next), counted<uint8_t>(self.Needs), counted<uint8_t>(self.Kills), self.Did,
             counted<uint8_t>(self.Items), self.Gold, self.Experience, counted<uint8_t>(self.Rewards), self.SkillGroup, boolIs1(self.IsEnd), self.Begins,
             self.Again, countedText<uint8_t>(self.Command));
    }
};

struct Quest
{
    uint16_t Index = 0;
    std::string Title, ClockName, CounterName, IconFileName;
    int32_t ClockValue = 0, CounterValue = 0;
    std::vector<DialogPage> Pages; // behind its button
    uint32_t Race = 0;             // who says them instead, once somebody has given the quest to the player; others run from the start
    std::string Hint;              // what its button says then
    int32_t Level = 0;             // whom it is for. 0: anybody, and nobody is led there
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Index, text<65>(self.Title), text<65>(self.ClockName), text<65>(self.CounterName), text<25>(self.IconFileName), self.ClockValue,
             self.CounterValue, counted<uint8_t>(self.Pages), self.Race, countedText<uint16_t>(self.Hint), self.Level);
    }
};

// Where a guild may build: 40 x 40 around a named place. Without a guild it waits for one.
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

// Stays open while it has items.
struct OfflineShop
{
    OfflineshopShopInfo Info;
    int32_t X = 0, Y = 0;
    std::vector<OfflineshopItemInfo> Items;
    uint64_t Earned = 0;
    std::vector<OfflineshopSafeboxItem> Returned; // for its owner to fetch
    static void Fields(auto& self, auto&& wire)
    { wire(self.Info, self.X, self.Y, counted<uint32_t>(self.Items), self.Earned, counted<uint32_t>(self.Returned)); }

    uint32_t Vid() const { return 300'000 + Info.OwnerId; }
    bool IsOpen() const { return !Items.empty(); }
    bool IsUnused() const { return !IsOpen() && !Earned && Returned.empty(); }
    OfflineshopShopInfo Told() const
    {
        OfflineshopShopInfo told = Info;
        told.Count = uint32_t(Items.size());
        return told;
    }
    OfflineshopItemInfo* Find(uint32_t itemId)
    {
        const auto found = std::ranges::find(Items, itemId, &OfflineshopItemInfo::ItemId);
        return found == Items.end() ? nullptr : &*found;
    }
    void TakeBack(uint32_t itemId)
    {
        Returned.push_back({itemId, Find(itemId)->Item});
        std::erase_if(Items, [=](const auto& item) { return item.ItemId == itemId; });
    }
};

// Who steps on the one place comes to the other: "map_a1/gate-map_b1", "map_b1/start-a".
struct Gate
{
    std::string Place, To;
    uint32_t Race = 0; // whose name says where it leads
    static void Fields(auto& self, auto&& wire) { wire(countedText<uint8_t>(self.Place), countedText<uint8_t>(self.To), self.Race); }
};

// What somebody makes, and what he takes for it: all materials and one of the others.
struct Recipe
{
    uint32_t Vnum = 0, Count = 1, Gold = 0;
    std::vector<GivenItem> Materials, OneOf;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count, self.Gold, counted<uint8_t>(self.Materials), counted<uint8_t>(self.OneOf)); }
};

// What the next grade costs, by the column RefineSet of the item.
struct Refining
{
    uint32_t Set = 0;
    int32_t Cost = 0, Percent = 100;
    std::vector<GivenItem> Materials;
    static void Fields(auto& self, auto&& wire) { wire(self.Set, self.Cost, self.Percent, counted<uint8_t>(self.Materials)); }
};

struct RefineScroll
{
    static constexpr uint8_t LosesGrade = 2, Destroys = 3, LosesNothing = 5; // if it fails: the dialog warns by the same numbers
    uint32_t Vnum = 0;
    uint8_t Type = Destroys;
    int32_t Most = 9, More = 0; // the highest grade it leads to; percent more
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Type, self.Most, self.More); }
};

// It sells, or makes the client do something, or talks. Who also makes things asks first what is wanted.
struct Npc
{
    uint32_t Race = 0;
    std::vector<std::string> Places; // one stands at each: "map_a1/trader-1"
    std::vector<PacketShopTab> Shop; // what costs nothing has the price of the item table
    std::string Command;             // to the client, "ShowMeSafeboxPassword", or in the player's name, "/guild"
    std::vector<DialogPage> Pages;
    std::vector<Recipe> Recipes;
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Race, counted<uint8_t>(self.Places), counted<uint8_t>(self.Shop), countedText<uint8_t>(self.Command), counted<uint8_t>(self.Pages),
             counted<uint8_t>(self.Recipes));
    }
};
}
