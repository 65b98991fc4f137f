#pragma once
#include "data/SkillData.h"
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Active skills. Costs, times and powers are those that the client shows.
class SkillUse final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    struct Cast // the latest use of a skill
    {
        Milliseconds usedAt = 0;
        Milliseconds readyAt = 0;                         // when the player may use the skill again
        std::map<std::string_view, int32_t> effects = {}; // strength of what each hit does, by the effect's name
        size_t maxVictims = 0;                            // 0 = unlimited, but an arrow hits only one then
        std::set<uint32_t> victims = {};                  // VIDs; the target counts from the beginning
        bool AddVictim(uint32_t vid)                      // false if there are enough others
        {
            if (maxVictims && victims.size() >= maxVictims && !victims.contains(vid)) return false;
            victims.insert(vid);
            return true;
        }
    };
    Cast* FindCast(uint32_t skill, Milliseconds now); // null if the last use is too long ago
    void Hit(const Cast& cast, WorldEntity& victim);
    int32_t PassiveBonus(uint32_t skill) const;          // percent
    bool RollDrop(const DropItem& item, uint32_t skill); // whether the item is found; the skill raises its chance
    void UpdateWisps(Milliseconds now);                  // sends wisps of the dark arts against enemies

private:
    using SkillData = GameMain::MetaData::SkillData;
    void Use(const PacketCGUseSkill& request);
    float PowerOf(uint32_t skill) const;             // 0 = not learned, 1 = full power
    bool PayFor(const SkillData& kind, float power); // false if the player can't pay
    void Begin(Cast& cast, const SkillData& kind, float power, uint32_t targetVid);
    void ApplyEffects(Cast& cast, const SkillData& kind, float power, uint32_t targetVid);
    WorldEntity* FindBuffTarget(const SkillData& kind, uint32_t targetVid) const;
    void CallHorse();
    WorldEntity* NearestEnemy(float range, Milliseconds now) const; // the player's target or an attacker; null = none

    std::map<uint32_t, Cast> _casts; // by skill
    Milliseconds _nextWisp = 0;
};
}
