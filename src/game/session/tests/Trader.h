#pragma once
#include "WorldTest.h"
#include "core/CommandWords.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCOfflineShop.h"

namespace GameMain::Testing
{
// Amounts by name. An item's name includes its sockets and bonuses, so that different items differ. Gold counts, too.
using Things = std::map<std::string, int64_t>;
constexpr const char* Gold = "gold";
void Add(Things& to, const std::string& name, int64_t count);
void Add(Things& to, const GameItemData& item, int64_t times = 1);
void Add(Things& to, const Things& more, int64_t times = 1);
std::string Written(const Things& things);
Things ReadThings(const std::string& text);

// The contents of the windows by place, such as "27001 50" at "bag 5". Empty places are left out.
using View = std::map<std::string, std::string>;
void Show(View& view, const char* where, int32_t place, const std::string& what);
std::string Written(const GameItemData& item);
std::string Written(QuickSlot slot);
std::string Written(const std::vector<OfflineshopItemInfo>& offers);
bool IsReckoned(int32_t point); // the client itself calculates this point

// The possible results of a player's order, according to the windows.
struct Deal
{
    enum With : int { Nobody, People, World } with = Nobody; // whose items change in return
    bool isSure = false;                                     // false = the order may also change nothing
    std::vector<Things> outcomes = {};                       // possible gains; empty = whatever the others lose
};

std::string Written(const Deal& deal);
Deal ReadDeal(const std::string& text);
std::string Written(const View& view);
View ReadView(const std::string& text);

// Does what a player can do in the windows, and reads what they show. The numbers in an order, such as "give 17 3", may
// be of any size.
class Trader
{
public:
    explicit Trader(uint32_t otherVid);
    Deal Do(const std::string& order);
    View Shown() const;

private:
    struct Held // an item in the bag
    {
        int32_t cell = 0, next = 0; // its cell, and that of the next item
        GameItemData item;
        uint8_t some = 0;
        Things Given(uint8_t count) const;
    };
    static const std::map<std::string_view, Deal (*)(Trader&, uint32_t, uint32_t)> Orders;
    static const std::map<std::string_view, Deal (*)(Trader&, const Held&, uint32_t)> OrdersWithItem;
    Deal Buy(uint32_t number);
    Deal BuyAtStand(uint32_t number);
    Deal Agree() const;
    Deal Refine();
    const OfflineshopItemInfo* OwnOffer(uint32_t number) const;

    const uint32_t _other;
    uint32_t _keeper = 0; // VID of the open shop; 0 = none
    bool _isStorageOpen = false;
    enum class Stand { None, New, Own, Others } _stand = Stand::None;
    PacketGCRefineInformationNew _refining;
    uint32_t _scroll = 0;

public:
    Lifetime Life;
};
}
