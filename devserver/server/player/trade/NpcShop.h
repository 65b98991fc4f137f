#pragma once
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The shop of an NPC.
class NpcShop final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    static constexpr uint32_t CourtToken = 80017; // the item that pays for the goods of the court
    bool IsOpen() const { return _npc; }
    // When the character dies, the client closes the window without a packet.
    void OnClosedByDeath() { _npc = nullptr; }
    // Hides the tabs before `firstTab`: the client always shows the first one that it gets.
    void OpenWindow(const Npc& npc, uint32_t vid, size_t firstTab = 0);

private:
    void HandleRequest(const PacketCGShop& request);
    EnumPacketShopSubHeader Buy(size_t windowCell); // counted through all tabs of the window; returns the reply
    void Sell(uint16_t cell, uint8_t count);
    static uint32_t PriceOf(const GameShopItemData& item);

    const Npc* _npc = nullptr; // null = closed
    size_t _firstTab = 0;      // the first tab that the window shows
};
}
