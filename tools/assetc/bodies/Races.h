#pragma once
#include "Clip.h"
#include <map>
#include <memory>
#include <mutex>

// Who there is in the game: a block for each race in races/*.txt, see there.
struct Race
{
    struct Look // an armour or a hair
    {
        int number;
        std::string what; // a dress, or a hair with its colours
    };
    struct Attack // what the race adds to a motion
    {
        std::string mode, name, motion;
        int chance = 100;
    };
    std::string path;               // in the game's table of races
    std::string person, dress;      // of people.txt, or
    std::string creature, rig;      // of Creatures(), or
    std::string thing;              // of Things.cpp
    std::vector<Rig::Ball> balls{}; // what others bump into, instead of those of its rig
    std::string motions;            // a folder
    std::string who;                // whose motions it plays: those `for=` it
    std::string holds;              // a weapon that belongs to its body
    std::string shoots;             // what flies at the moments `shoot`
    std::string also;               // another address of its body
    std::string smoke;              // an effect
    std::string effect;             // what its body always shows or sounds like
    float size = 1;                 // against others with such a body
    bool isHero = false;            // has all modes and parts
    std::vector<Look> shapes{}, hairs{};
    std::vector<Attack> more{}; // motions under further names
};
std::vector<Race> ReadRaces(const std::string& path);

// Motions on bones, each baked once for all who need it. Any thread.
class Bakery
{
public:
    // The clip of heroes of other sizes goes as fast as the others', so that all walk and run alike.
    const Clip& Get(const std::string& rigName, const Rig& rig, const Motion& motion);

private:
    struct Loaf
    {
        std::once_flag once;
        Clip clip;
    };
    std::mutex _lock;
    std::map<std::pair<std::string, const Motion*>, std::unique_ptr<Loaf>> _all;
};

struct RaceSources
{
    const Race& race;
    const std::string& rigName;
    const Rig& rig;
    const MotionBook& book;
    Bakery& bakery;
};
// The race's file: text that the game reads, with lengths, travel, blows and moments from the motions.
std::string WriteRace(const RaceSources& sources);
std::string WritePace(const RaceSources& sources); // its line in the file of all paces (Paces.cpp)
// The motions that it plays, each under a mode and a name of the game.
std::vector<std::pair<Motion::Use, const Motion*>> MotionsOf(const Race& race, const MotionBook& book);
std::string ClipAddress(const std::string& rigName, const std::string& motion);
