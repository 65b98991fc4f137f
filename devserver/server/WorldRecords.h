#pragma once
#include "net/packets/GCItems.h"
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

// One script of a conversation. The last thing that was typed replaces "{input}".
struct DialogPage
{
    std::string Script;
    std::vector<uint8_t> Next;    // the page behind each answer; it ends with an answer that has none
    std::vector<GivenItem> Items; // what the player gets with it
    int32_t Gold = 0;
    std::vector<QuestRewardItem> Rewards; // to choose from
    bool IsEnd = false;                   // of the quest
    static void Fields(auto& self, auto&& wire)
    {
        wire(countedText<uint16_t>(self.Script), counted<uint8_t>(self.Next), counted<uint8_t>(self.Items), self.Gold, counted<uint8_t>(self.Rewards),
             boolIs1(self.IsEnd));
    }
};

struct Quest
{
    uint16_t Index = 0;
    std::string Title, ClockName, CounterName, IconFileName;
    int32_t ClockValue = 0, CounterValue = 0;
    std::vector<DialogPage> Pages; // behind its button
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Index, text<65>(self.Title), text<65>(self.ClockName), text<65>(self.CounterName), text<25>(self.IconFileName), self.ClockValue,
             self.CounterValue, counted<uint8_t>(self.Pages));
    }
};

// It sells, or makes the client do something, or talks.
struct Npc
{
    uint32_t Race = 0; // and its VID
    std::vector<PacketShopTab> Shop; // what costs nothing has the price of the item table
    std::string Command;             // "ShowMeSafeboxPassword"
    std::vector<DialogPage> Pages;
    static void Fields(auto& self, auto&& wire)
    { wire(self.Race, counted<uint8_t>(self.Shop), countedText<uint8_t>(self.Command), counted<uint8_t>(self.Pages)); }
};
}
