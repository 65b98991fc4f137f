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
    struct Cast // the last use of a skill
    {
        Milliseconds used = 0, free = 0;                  // when it was used, and when it may be again
        std::map<std::string_view, int32_t> effects = {}; // of each hit
        size_t most = 0;                                  // number of victims; 0 = unlimited
        std::set<uint32_t> met = {};                      // VIDs of the victims; the target counts from the beginning
        bool AddVictim(uint32_t vid)                      // false if there are enough others
        {
            if (most && met.size() >= most && !met.contains(vid)) return false;
            met.insert(vid);
            return true;
        }
    };
    Cast* FindCast(uint32_t skill, Milliseconds now); // null if it isn't active
    void Hit(const Cast& cast, WorldEntity& victim);
    int32_t GainFrom(uint32_t skill) const; // in percent, for passive skills
    void UpdateWisps(Milliseconds now);
    bool Finds(const DropItem& item, uint32_t skill); // the skill raises the chance

private:
    void Use(const PacketCGUseSkill& request);
    float PowerOf(uint32_t skill) const;
    void CallHorse();
    bool PayFor(const GameMain::MetaData::SkillData& kind, float power); // false if the player can't pay

    std::map<uint32_t, Cast> _casts; // by skill
    Milliseconds _nextWisp = 0;
};
}
