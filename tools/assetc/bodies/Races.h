#pragma once
#include "Clip.h"
#include <map>
#include <memory>
#include <mutex>

// A race of the game: a player's class, an NPC, a monster or an object. A block in races/*.txt; docs/bodies.md explains
// its lines.
struct Race
{
    struct Variant // an armour (`shape`) or a hairstyle (`hair`) that the game can choose
    {
        int number;
        std::string description; // the name of a dress, or a hairstyle with its colours
    };
    struct ExtraMotion // plays a motion also as this mode and name
    {
        std::string mode, name, motion;
        int chance = 100;
    };
    std::string path; // in the game's table of races

    // The body is one of these three.
    std::string person, dress; // of people.txt; an empty dress is the person's own one
    std::string creature;      // of Creatures()
    std::string object;        // of Objects.cpp

    std::vector<Rig::CollisionSphere> collisionSpheres{}; // replace those of the rig; empty: keeps them
    std::string motionFolder;                             // in bodies/motions
    std::string motionGroup;                              // also plays the motions `for` this group
    std::string weapon;                                   // belongs to the body; empty: none
    std::string projectile;                               // flies at each moment `shoot`
    std::string secondAddress;                            // a copy of the body is made there
    std::string smokeEffects;                             // files; the weaker the body is, the more of them are visible
    std::string effect;                                   // permanent effect or sound of the body
    float size = 1;                                       // compared with others on the same rig
    bool isPlayerClass = false;                           // has all modes, armours and hairstyles
    std::vector<Variant> shapes{}, hairs{};
    std::vector<ExtraMotion> extraMotions{};
};
std::vector<Race> ReadRaces(const std::string& path);

// Bakes motions for rigs, each only once. Any thread may call it.
class ClipCache
{
public:
    // Player classes of all sizes have clips with the same speed, so that all walk and run equally fast.
    const Clip& Get(const std::string& rigName, const Rig& rig, const Motion& motion);

private:
    struct BakedClip
    {
        std::once_flag once;
        Clip clip;
    };
    std::mutex _lock;
    std::map<std::pair<std::string, const Motion*>, std::unique_ptr<BakedClip>> _clips;
};

struct RaceSources
{
    const Race& race;
    const std::string& rigName;
    const Rig& rig;
    const MotionBook& book;
    ClipCache& clipCache;
};
// Returns the race's file for the game, with lengths, travel, attacks and moments from the motions (RaceFile.cpp).
std::string WriteRace(const RaceSources& sources);
// Returns the element of the race in the file that all races share (RaceTimings.cpp).
std::string WriteRaceTiming(const RaceSources& sources);
// Returns the motions of a race, each with its mode and its name in the game.
std::vector<std::pair<Motion::Use, const Motion*>> MotionsOf(const Race& race, const MotionBook& book);
std::string ClipAddress(const std::string& rigName, const std::string& motion);
