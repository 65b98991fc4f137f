/*
 * Watches a hunt frame by frame and reports what should not happen: monsters that recover during a
 * fight, a character that jumps back, stutters between running and standing, or hits nothing for
 * long. Observe moves the clock on and then runs the checks, which compare the world with what
 * they stored the last time. They share the idle time, which a hit, a death or the lack of a
 * reachable enemy sets back to zero. Findings go through Report into the history.
 */
#include "HuntWatch.h"
#include "server/world/Fights.h"

namespace GameMain::Testing
{
void HuntWatch::Note(std::string event)
{
    constexpr size_t MaxEvents = 40;
    _history.push_back(fmt::format("  {:7.2f} {}", time, std::move(event)));
    if (_history.size() > MaxEvents) _history.pop_front();
}

void HuntWatch::Report(const std::string& text)
{
    Note(text);
    // Later faults are often consequences, so the first one stays; the others appear only in the
    // history.
    if (fault.empty()) fault = text;
}

void HuntWatch::Observe(double seconds, glm::vec3 position)
{
    time += seconds;
    _idleTime += seconds;
    // Monsters come before ObserveIdleness, as a hit in this frame must reset _idleTime first.
    for (const auto& [vid, entity] : _player.GameWorld().entities)
        if (entity->type == TYPE_ENEMY && entity->ai)
            ObserveMonster(*entity, DevServer::Milliseconds(seconds * 1000) + 1);
    ObservePosition(seconds, position);
    ObserveStops();
    ObserveIdleness(seconds);
}

// Monsters don't swim: they give up an archer on the other side. Also, hits may push them into a safe zone.
bool HuntWatch::CanFight(const DevServer::WorldEntity& monster) const
{
    constexpr int Samples = 40;
    const DevServer::Milliseconds now = DevServer::Now();
    if (!DevServer::Fights::CanAttack(_player.GameWorld(), monster, _player.Body())) return false;
    // Both ends are sampled too, 41 points in all: at a distance of 40 units they lie one unit
    // apart.
    for (int i = 0; i <= Samples; ++i)
        if (_player.GameWorld().atlas.HasAttribute(
                glm::mix(monster.PositionAt(now), _player.Body().PositionAt(now), float(i) / Samples),
                AttrFlags::Water))
            return false;
    return true;
}

void HuntWatch::ObserveMonster(const DevServer::WorldEntity& monster, DevServer::Milliseconds frameLength)
{
    constexpr double RecentHit = 3; // seconds
    // A monster seen for the first time starts with its present health, so it shows neither loss
    // nor recovery.
    const auto [found, isNew] = _monsters.try_emplace(monster.Vid(), Monster{monster.health});
    Monster& last = found->second;
    // Poison goes on when the player has left.
    if (monster.health < last.health && _player.combat.HasAttackedWithin(frameLength))
    {
        last.lastHit = time;
        _idleTime = 0;
        Note(fmt::format("{} loses {}, has {}", monster.Vid(), last.health - monster.health, monster.health));
        kills += DevServer::Fights::IsDead(monster);
    }
    else if (monster.health > last.health && last.health > 0 && time - last.lastHit < RecentHit && CanFight(monster))
        Report(fmt::format("monster {} recovers {:.1f} s after a hit", monster.Vid(), time - last.lastHit));
    last.health = monster.health;
}

void HuntWatch::ObservePosition(double seconds, glm::vec3 position)
{
    constexpr float MaxSpeed = 25, Tolerance = 1.5f; // units a second, of a dash; units
    const glm::vec3 last = _lastPosition.value_or(position);
    const float distance = glm::distance(glm::vec2(position.x, position.z), glm::vec2(last.x, last.z));
    // Height is ignored. A frame of 1/15 s allows 25 / 15 + 1.5, about 3.2 units; one of a quarter
    // of a second allows 7.75.
    if (distance > MaxSpeed * float(seconds) + Tolerance)
        Report(fmt::format("the character is put back by {:.1f} units", distance));
    _lastPosition = position;
    if (DevServer::Fights::IsDead(_player.Body())) _lastPosition.reset(); // may revive elsewhere
}

void HuntWatch::ObserveStops()
{
    constexpr double Period = 3; // seconds
    constexpr size_t MaxChanges = 9;
    const uint8_t function = _player.Body().moveFunction;
    // Other functions leave _wasMoving as it is, so running, hitting and running on counts as no
    // change.
    if (function != FUNC_MOVE && function != FUNC_WAIT) return;
    const bool isMoving = function == FUNC_MOVE;
    if (std::exchange(_wasMoving, isMoving) == isMoving) return;
    Note(isMoving ? "starts" : "stops");
    _changes.push_back(time);
    // The time just added is 0 seconds old, so the loop ends before the list is empty.
    while (time - _changes.front() > Period)
        _changes.pop_front();
    if (_changes.size() > MaxChanges) Report(fmt::format("{} starts and stops in {} seconds", _changes.size(), Period));
}

void HuntWatch::ObserveIdleness(double seconds)
{
    constexpr double MaxIdleTime = 15, CheckInterval = 1; // seconds
    constexpr float Range = 40;                           // units
    if (DevServer::Fights::IsDead(_player.Body())) _idleTime = 0;
    // True about once a second, in the first frame after a full one: at 60 frames, 3.01 s leaves
    // 0.01, less than 0.017. This spares the search in the other frames.
    const bool isNextCheck = std::fmod(_idleTime, CheckInterval) < seconds;
    if (_idleTime < 2 || !isNextCheck) return;
    const DevServer::World& world = _player.GameWorld();
    const DevServer::Milliseconds now = DevServer::Now();
    const glm::vec2 position = _player.Body().PositionAt(now);
    const bool hasEnemy = std::ranges::any_of(world.entities, [&](const auto& entry) {
        const DevServer::WorldEntity& one = *entry.second;
        // _canReach comes last, so it is asked only about enemies that are attackable and in
        // range.
        return one.type == TYPE_ENEMY && DevServer::Fights::CanAttack(world, _player.Body(), one) &&
               glm::distance(one.PositionAt(now), position) < Range && _canReach(one);
    });
    if (!hasEnemy) _idleTime = 0;
    // With a runTime of 10, the report waits until more than 25 seconds have passed.
    if (_idleTime > MaxIdleTime + runTime)
        Report(fmt::format("the character has hit nothing for {:.0f} seconds, although an enemy is near", _idleTime));
}
}
