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
    bool IsOffered(ItemPos pos) const;   // by this player
    void Abandon();                      // the player leaves the world
    void End(const char* why = nullptr); // `why` is told to the partner, with this player's name
    void Update();                       // ends it if one of the two is dead or gone

private:
    void Answer(const PacketCGExchange& request);
    void Present(const PacketCGGiveItem& request);
    void StartWith(uint32_t vid);
    void OfferItem(ItemPos pos, uint8_t place);
    void ChangeOffer(const PacketGCExchange& told); // both sides have to accept again
    void Accept();
    void SendToBoth(PacketGCExchange told);
    std::vector<GameItemData> OfferedItems() const;
    // Returns a line for both players; empty = possible.
    std::string WhyImpossible(const std::vector<GameItemData>& coming, uint32_t gold);
    void PayOffer();
    bool IsBusy() const; // with an exchange, a shop or a storage

    struct Offer
    {
        Exchange* partner; // null for a companion
        std::string name;  // the partner's
        struct Item
        {
            ItemPos pos;
            GameItemData shown;
        };
        std::map<uint8_t, Item> items = {}; // by their places in the window
        uint32_t gold = 0;
        bool isAccepted = false;
        GameItemData gift = {}; // of a companion
    };
    std::optional<Offer> _offer; // none = there is no exchange
};
}
