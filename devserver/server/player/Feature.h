#pragma once
#include "core/CommandWords.h"
#include "server/ServerTexts.h"
#include "server/connections/ClientConnection.h"
#include "server/world/World.h"

namespace DevServer
{
using VuriZaz::CommandWords;

// Texts of frequent refusals.
constexpr const char *NoRoom = "SAY_NO_ROOM", *DoesntFit = "SAY_DOESNT_FIT";

uint32_t NumberIn(const CommandWords& words, size_t place); // 0 for none

// A feature of a player in the game, such as the bag or the party. It has its own state and answers its own requests.
// GameConnection has all features; they ask each other through _player.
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
    void SetPoint(EnumPointTypes type, int32_t value); // also tells the client

    template<class Record> void Send(const Record& record) const { _client.Send(record); }
    void Inform(std::string_view key, std::initializer_list<std::string> arguments = {}); // see GameConnection
    void SendCommand(std::string text);

    // Sets the answer to a kind of request: On(&Loot::Drop) or On<PacketCGItemDrop>([this](...) { ... }).
    template<class Request, class F> void On(F answer) { _client.On<Request>(std::move(answer)); }
    template<class F, class Request> void On(void (F::*answer)(const Request&))
    {
        On<Request>([this, answer](const Request& request) { (static_cast<F*>(this)->*answer)(request); });
    }
    // Sets the answer to a command, which arrives as a line of chat: "/ride".
    void OnCommand(std::string_view name, std::function<void(const CommandWords&)> answer);

    GameConnection& _player;
    World& _world;
    // The connection's own pointers, which change:
    Account* const& _account;
    Character* const& _character;
    WorldEntity* const& _body; // null before the player enters the world

private:
    ClientConnection& _client; // the same as _player
};
}
