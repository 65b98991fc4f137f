#pragma once
#include "TradeRecords.h"
#include "server/world/World.h"

namespace GameMain::Testing
{
struct PreparedOrder
{
    std::vector<std::string> steps;              // for TradingPlayer; those after an "@" are commands for the server
    std::optional<ExpectedChange> expected = {}; // null = the change that the player's windows promise
};

// Prepares orders that need more than the player has, such as "end-quest 17": the server gives the player the required
// items and kills first. Their number selects the quest or recipe.
class OrderPreparation
{
public:
    OrderPreparation(DevServer::World& world, DevServer::Character& character) : _world(world), _character(character) {}
    PreparedOrder Prepare(const std::string& order);

private:
    void RefillBag(uint32_t number);
    void GiveItems(const std::vector<DevServer::GivenItem>& items);
    PreparedOrder EndQuest(uint32_t number);
    PreparedOrder PlayCards();
    PreparedOrder OpenChest();
    PreparedOrder Craft(uint32_t number);
    PreparedOrder VisitTrader(uint32_t number);
    PreparedOrder TakeMail();
    PreparedOrder TakeMissedMail();
    PreparedOrder Travel();

    DevServer::GameConnection& Connection() const;
    std::string ClickNpc(uint32_t race) const;
    std::optional<int32_t> FindCell(uint32_t itemId) const; // in the bag

    DevServer::World& _world;
    DevServer::Character& _character;
};
}
