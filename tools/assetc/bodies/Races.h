#pragma once
#include "Clip.h"
#include <map>
#include <memory>
#include <mutex>

// A race of the game: a block in races/*.txt, which explain the words.
struct Race
{
    struct Look // an armour or a hairstyle
    {
        int number;
        std::string what; // a dress, or a hairstyle with its colours
    };
    struct Attack // data that the race adds to a motion
    {
        std::string mode, name, motion;
        int chance = 100;
    };
    std::string path;               // in the game's table of races
    std::string person, dress;      // of people.txt, or
    std::string creature, rig;      // of Creatures(), or
    std::string thing;              // of Things.cpp
    std::vector<Rig::Ball> balls{}; // spheres that others bump into, instead of those of its rig
    std::string motions;            // a folder
    std::string who;                // plays the motions with this name in `for=`
    std::string holds;              // a weapon that belongs to its body
    std::string shoots;             // the projectile at the moments `shoot`
    std::string also;               // another address of its body
    std::string smoke;              // an effect
    std::string effect;             // permanent effect or sound of its body
    float size = 1;                 // compared with others on the same rig
    bool isHero = false;            // has all modes and parts
    std::vector<Look> shapes{}, hairs{};
    std::vector<Attack> more{}; // motions under further names
};
std::vector<Race> ReadRaces(const std::string& path);

// Bakes motions for rigs, each only once. Any thread.
class ClipCache
{
public:
    // Heroes of all sizes have clips with the same speed, so that all walk and run equally fast.
    const Clip& Get(const std::string& rigName, const Rig& rig, const Motion& motion);

private:
    struct BakedClip
    {
        std::once_flag once;
        Clip clip;
    };
    std::mutex _lock;
    std::map<std::pair<std::string, const Motion*>, std::unique_ptr<BakedClip>> _all;
};

struct RaceSources
{
    const Race& race;
    const std::string& rigName;
    const Rig& rig;
    const MotionBook& book;
    ClipCache& clipCache;
};
// Returns the race's file for the game, with lengths, travel, attacks and moments from the motions.
std::string WriteRace(const RaceSources& sources);
// Returns the element of the race in the file that all races share (RaceTimings.cpp).
std::string WriteRaceTiming(const RaceSources& sources);
// Returns the motions of a race, each with its mode and its name in the game.
std::vector<std::pair<Motion::Use, const Motion*>> MotionsOf(const Race& race, const MotionBook& book);
std::string ClipAddress(const std::string& rigName, const std::string& motion);
