#pragma once
#include "TwoPlayersTest.h"

namespace GameMain::Testing
{
// Two players do random things, and things happen to them. When both rest, each client must show both players as the
// other one does.
struct PlayersLookAlike : TwoPlayersTest
{
    void SetUp() override;
    int Random(int end) { return int(_random() % uint32_t(end)); } // 0 to end - 1

    // All return a description for the log.
    std::string DoSomething(DevServer::GameConnection& player, DevServer::GameConnection& other);
    std::string Fight(DevServer::GameConnection& player, DevServer::GameConnection& other);
    std::string Do(const DevServer::GameConnection& player, const std::string& action);
    std::string RunOnServer(const DevServer::GameConnection& player, const std::string& command);
    std::string WearRandomItem(DevServer::GameConnection& player);
    std::string TakeOffRandomItem(DevServer::GameConnection& player);
    std::string StartDuel(const DevServer::GameConnection& player, const DevServer::GameConnection& other);
    std::string UseRandomSkill(const DevServer::GameConnection& player);
    std::string WearMask(DevServer::GameConnection& player) const;
    std::string AppearAgain(DevServer::GameConnection& player);

    virtual std::string FindDifferences(); // empty = both clients show the same
    virtual void Rest();                   // before FindDifferences()
    using Action = std::string (PlayersLookAlike::*)(DevServer::GameConnection& player,
                                                     DevServer::GameConnection& other);
    void Play(int actionCount, Action act);

    std::vector<DevServer::Spawn> spawns; // monsters; none unless a test adds them

private:
    std::mt19937 _random;
};
}
