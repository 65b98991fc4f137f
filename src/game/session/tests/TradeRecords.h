#pragma once
#include "core/Items.h"
#include "net/packets/GCOfflineShop.h"
#include <map>

// Records of what two trading players own and see, for comparison. The players are in two programs: ToText() and
// Parse...() pass the records from one to the other.
namespace GameMain::Testing
{
// Amounts by item. Keys are the item's ID with its sockets and bonuses, such as "11210[28430,1,0]+7:12"; or Gold.
using ItemAmounts = std::map<std::string, int64_t>;
constexpr const char* Gold = "gold";
void Add(ItemAmounts& amounts, const std::string& item, int64_t count); // amounts of 0 are left out
void Add(ItemAmounts& amounts, const GameItemData& item, int64_t factor = 1);
void Add(ItemAmounts& amounts, const ItemAmounts& others, int64_t factor = 1);
ItemAmounts Purchase(const GameItemData& item, int64_t price); // the item is gained, the price is lost
std::string ToText(const ItemAmounts& amounts);
std::string ToText(const GameItemData& item);

// How an order may change what the player owns, according to the player's windows. By default it changes nothing.
struct ExpectedChange
{
    enum Partner : int {
        Nobody,
        OtherPlayer, // or the ground: what one loses, the other gains
        Game         // NPCs, quests and mails, which create and destroy items
    };
    Partner partner = Nobody;
    bool isCertain = false;                 // false = the order may also have no effect
    std::vector<ItemAmounts> outcomes = {}; // possible gains, of which losses are negative; empty = any
};
std::string ToText(const ExpectedChange& change);
ExpectedChange ParseChange(const std::string& text);

// Texts that the windows show, by window and cell, such as "27001 50" at "bag 5". Empty cells are left out.
using WindowContents = std::map<std::string, std::string>;
void SetCell(WindowContents& contents, const char* window, int32_t cell, const std::string& text);
std::string ToText(QuickSlot slot);
std::string ToText(const std::vector<OfflineshopItemInfo>& offers);
std::string ToText(const WindowContents& contents);
WindowContents ParseContents(const std::string& text);
}
