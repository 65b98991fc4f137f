#pragma once
#include "server/connections/GameConnection.h"
#include <deque>
#include <functional>

namespace GameMain::Testing
{
// Watches the player and the monsters on the server after each frame, and finds the first fault of a hunt.
class HuntWatch
{
public:
    // `canReach`: whether the player can run to this creature. It is slow, so it is called seldom.
    HuntWatch(DevServer::GameConnection& player, std::function<bool(const DevServer::WorldEntity&)> canReach)
        : _player(player), _canReach(std::move(canReach))
    {
    }
    // `position`: of the character in the player's client, in the scene.
    void Observe(double seconds, glm::vec3 position);
    void Note(std::string event); // for the history

    std::string fault; // empty = none
    std::string History() const { return fmt::format("{}", fmt::join(_history, "\n")); }
    double IdleTime() const { return _idleTime; } // seconds without a hit
    int kills = 0;
    double time = 0;    // seconds of game time
    double runTime = 0; // seconds that the player may need to run to an enemy, who may be behind a long wall

private:
    struct Monster
    {
        int32_t health = 0;
        double lastHit = -100;
    };
    void ObserveMonster(const DevServer::WorldEntity& monster, DevServer::Milliseconds frameLength);
    bool CanFight(const DevServer::WorldEntity& monster) const;
    void ObservePosition(double seconds, glm::vec3 position);
    void ObserveStops();
    void ObserveIdleness(double seconds);
    void Report(const std::string& text);

    DevServer::GameConnection& _player;
    const std::function<bool(const DevServer::WorldEntity&)> _canReach;
    std::map<uint32_t, Monster> _monsters; // by VID
    std::optional<glm::vec3> _lastPosition;
    bool _wasMoving = false;
    std::deque<double> _changes; // times of the last starts and stops
    double _idleTime = 0;
    std::deque<std::string> _history;
};
}
