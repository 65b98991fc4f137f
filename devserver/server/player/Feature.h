#pragma once
#include "core/CommandWords.h"
#include "server/ServerTexts.h"
#include "server/connections/ClientConnection.h"
#include "server/world/World.h"

namespace DevServer
{
using VuriZaz::CommandWords;

// Keys of frequent refusals, for Inform().
constexpr const char *NoRoom = "SAY_NO_ROOM", *DoesntFit = "SAY_DOESNT_FIT";

constexpr int32_t HundredthsPerUnit = 100; // many packets have positions in hundredths of a unit

// Returns the number at this index of a command line; 0 if there is none.
uint32_t NumberAt(const CommandWords& words, size_t index);

// A feature of a player in the game, such as the bag or the party. It has its own state and handles its own requests.
// GameConnection owns all features; they reach each other through _player. In Start(), a feature registers its handlers
// and sends its state to the client.
class Feature
{
public:
    explicit Feature(GameConnection& player);
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;

protected:
    uint32_t Id() const { return _character->info.Id; }
    const std::string& Name() const { return _character->info.Name; }
    int32_t Point(EnumPointTypes type) const { return _character->points[size_t(type)]; }
    void SetPoint(EnumPointTypes type, int32_t value); // also sends it to the client

    template<class Record> void Send(const Record& record) const { _client.Send(record); }
    void Inform(std::string_view key, std::initializer_list<std::string> arguments = {}); // a line in the player's chat
    void SendCommand(std::string text);                                                   // the client runs it

    // Sets the handler of a kind of request: On(&Loot::Drop) or On<PacketCGItemDrop>([this](...) { ... }).
    template<class Request, class Handler> void On(Handler handler) { _client.On<Request>(std::move(handler)); }
    template<class FeatureType, class Request> void On(void (FeatureType::*handler)(const Request&))
    {
        On<Request>([this, handler](const Request& request) { (static_cast<FeatureType*>(this)->*handler)(request); });
    }
    // Sets the handler of a command, which arrives as a line of chat: "/ride".
    void OnCommand(std::string_view name, std::function<void(const CommandWords&)> handler);

    GameConnection& _player;
    World& _world;
    // References to the connection's own pointers, because those change:
    Account* const& _account;
    Character* const& _character;
    WorldEntity* const& _body; // null before the player enters the world

private:
    ClientConnection& _client; // the same object as _player, whose type is incomplete here
};
}
