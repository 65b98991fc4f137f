#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCItems.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Exchange with other players, or with companions, who give an item for free. Also gifts.
class Exchange final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsOffered(ItemPos pos) const; // by this player
    void Abandon();                    // the player leaves the world
    void End();
    void End(std::string_view reasonKey); // also shows the reason to the partner, with this player's name
    void Update();                        // ends it if one of the two is dead or gone

private:
    void HandleRequest(const PacketCGExchange& request);
    void GiveItem(const PacketCGGiveItem& request); // a gift, without an exchange
    void StartWith(uint32_t vid);
    void OfferItem(ItemPos pos, uint8_t windowCell);
    void OfferGold(uint32_t gold);
    void SendOfferChange(const PacketGCExchange& change); // call it after the change; both sides have to accept again
    void Accept();
    void Complete();
    void SendToBoth(PacketGCExchange packet); // sets PacketGCExchange::IsMe
    void SetAccepted(bool isAccepted);
    std::vector<GameItemData> OfferedItems() const;
    // Returns why this player can't exchange the offer for these items, as a line for both players; empty = possible.
    std::string FindObstacle(const std::vector<GameItemData>& receivedItems, uint32_t receivedGold);
    void TakeOffered();
    void Receive(const std::vector<GameItemData>& items, uint32_t gold);
    bool IsBusy() const; // with an exchange, a shop or a storage

    struct Offer
    {
        Exchange* partner; // null for a companion
        std::string partnerName;
        struct Item
        {
            ItemPos pos;
            GameItemData offered; // at that time: it must not have changed since
        };
        std::map<uint8_t, Item> items = {}; // by their cells in the window
        uint32_t gold = 0;
        bool isAccepted = false;
        GameItemData companionsGift = {};
    };
    std::optional<Offer> _offer; // of this player; none = there is no exchange
};
}
