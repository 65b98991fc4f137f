#pragma once
#include "session/tests/ServerSessionTest.h"
#include "testing/TestPlayer.h"

namespace GameMain::Testing
{
// Selka, who plays with a client of her own on the same server, next to Arven.
struct Neighbour : DevServer::Testing::TestPlayer
{
    explicit Neighbour(ServerSessionTest& arven) : TestPlayer(Prepare(arven), "newcomer") {}

private:
    static DevServer::Server& Prepare(ServerSessionTest& arven)
    {
        const glm::vec2 place = arven.connection->Body().Goal();
        arven.hero.AnswerGetPixelPosition = {-place.x, 0, place.y}; // so that Arven sees her
        DevServer::World& lands = arven.server.Data;
        DevServer::Account& own = *lands.FindAccount("newcomer");
        if (!own.characters[0].info.Id) std::swap(own.characters[0], lands.accounts.front().characters[1]);
        own.empire = lands.accounts.front().empire;
        return arven.server;
    }
};
}
