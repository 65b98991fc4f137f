#pragma once
#include "assets/RecordReader.h"
#include "races/Motions.h"
#include "runtime/Fields.h"

// Speed of each race, and time and range of its attacks. The build computes them from the motions, so that client and
// server agree. The race's own file has the full data.
namespace VuriZaz
{
// A normal attack, a special one, or the first of a combo.
struct AttackTiming
{
    EnumAnimationMode Mode = MODE_GENERAL;
    EnumAnimationName Name = NAME_NORMAL_ATTACK;
    float Length = 1;  // seconds of the whole motion
    float Time = 0.3f; // seconds until it hits or shoots
    float Reach = 1;   // units from the middle of the body; 0 = ranged attack
    static void Fields(auto& self, auto&& field)
    {
        field("Mode", self.Mode);
        field("Name", self.Name);
        field("Length", self.Length);
        field("Time", self.Time);
        field("Reach", self.Reach);
    }
};

struct RaceTiming
{
    std::string Path;        // of the race's file, as in RaceList
    float Walk = 0, Run = 0; // units a second; 0 = doesn't move
    std::vector<AttackTiming> Attacks;
    static void Fields(auto& self, auto&& field)
    {
        field("Path", self.Path);
        field("Walk", self.Walk);
        field("Run", self.Run);
        field("Blow", self.Attacks); // the asset compiler writes them with this name
    }
};

struct RaceTimings
{
    static constexpr const char* Address = "RaceData/paces.asset";
    std::vector<RaceTiming> Races;
    static void Fields(auto& self, auto&& field) { field("Race", self.Races); }
    const RaceTiming* Find(uint32_t race) const; // null if unknown
};
}

template<> struct Platform::AssetReader<VuriZaz::RaceTimings> : RecordReader<VuriZaz::RaceTimings>
{
    static constexpr std::string_view Kind = "paces";
};
