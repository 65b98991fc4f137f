#pragma once
#include "core/BattleStatus.h"
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Attacks, shots and the player's target.
class Combat final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    uint32_t Target() const { return _target; } // VID; 0 = none
    bool HasAttackedWithin(Milliseconds duration) const;
    void SendHealth(const WorldEntity& entity); // if the entity is the player's target
    BattleStatusSnapshot Status();              // as the character window shows it

private:
    // `skill`: 0 = a normal attack.
    void Attack(uint32_t skill, uint32_t vid);
    void AttackWithSkill(uint32_t skill, WorldEntity& victim);
    void AttackNormally(WorldEntity& victim);
    void Shoot(uint32_t skill);
    bool CanPush(const WorldEntity& victim, Milliseconds now) const;
    void PushCreatures(const PacketCGSyncPosition& request);

    void SetTarget(const PacketCGTarget& request);
    void SetFlyTarget(const PacketCGFlyTargeting& request);
    void AddFlyTarget(const PacketCGAddFlyTargeting& request); // for skills with several fly targets

    uint32_t _target = 0;
    std::vector<uint32_t> _flyTargets; // VIDs that the next shots fly to
    size_t _shotCount = 0;             // since the first fly target was chosen
    // Time of the last hit, by the victim's VID and whether a skill was used.
    std::map<std::pair<uint32_t, bool>, Milliseconds> _lastHits;
};
}
