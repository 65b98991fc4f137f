#pragma once
#include "session/tests/ServerSessionTest.h"
#include "testing/TestPlayer.h"

namespace GameMain::Testing
{
// Selka, a player with a client of her own. She stands beside Arven, the character that the test plays.
struct SecondPlayer : DevServer::Testing::TestPlayer
{
    explicit SecondPlayer(ServerSessionTest& test) : TestPlayer(PrepareServer(test), AccountName) {}

private:
    static constexpr const char* AccountName = "newcomer";

    // Moves Selka from Arven's account to an empty one, as an account can play only one character at a time.
    static DevServer::Server& PrepareServer(ServerSessionTest& test)
    {
        const glm::vec2 position = test.connection->Body().Destination();
        // So that Arven sees her. The x axis of the scene runs against that of the server.
        test.hero.AnswerGetPixelPosition = {-position.x, 0, position.y};

        DevServer::World& world = test.server.GameWorld;
        DevServer::Account& arvensAccount = world.accounts.front();
        DevServer::Account& selkasAccount = *world.FindAccount(AccountName);
        if (!selkasAccount.characters[0].info.Id) std::swap(selkasAccount.characters[0], arvensAccount.characters[1]);
        selkasAccount.empire = arvensAccount.empire;
        return test.server;
    }
};
}
