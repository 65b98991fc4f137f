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
    bool HasAttackedWithin(Milliseconds time) const;
    void SendHealth(const WorldEntity& entity); // if the entity is the player's target
    BattleStatusSnapshot Status();              // as the character window shows it

private:
    void Attack(uint32_t skill, uint32_t vid);
    void Push(const PacketCGSyncPosition& request);
    void Shoot(uint32_t skill);

    void SetTarget(const PacketCGTarget& request);
    void Aim(const PacketCGFlyTargeting& request);
    void AddAim(const PacketCGAddFlyTargeting& request); // for skills with several fly targets

    uint32_t _target = 0;
    std::vector<uint32_t> _aims; // VIDs of the fly targets
    size_t _shots = 0;           // since the first one was chosen
    std::map<std::pair<uint32_t, bool>, Milliseconds>
        _attacked; // time of the last hit, by VID and whether a skill was used
};
}
