#include "Races.h"
#include "WordReader.h"
#include <algorithm>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <set>

namespace
{
// Copies all lines of an earlier race, except its name.
void CopyRace(const std::string& path, std::vector<Race>& races)
{
    const auto found =
        std::find_if(races.begin(), races.end() - 1, [&](const Race& other) { return other.path == path; });
    if (found == races.end() - 1)
        throw std::runtime_error(fmt::format("no race before this one is called \"{}\"", path));
    const std::string ownPath = races.back().path;
    races.back() = Race(*found);
    races.back().path = ownPath;
}

Race::Variant ReadVariant(WordReader& line)
{
    const int number = int(line.ReadNumber());
    return {number, line.ReadRest()};
}

Race::ExtraMotion ReadExtraMotion(WordReader& line)
{
    Race::ExtraMotion extra;
    extra.chance = int(line.TakeOption("chance", 100.0f));
    extra.motion = line.ReadWord();
    extra.mode = line.ReadWord();
    extra.name = line.ReadWord();
    return extra;
}

void ReadProperty(const std::string& keyword, WordReader& line, Race& race)
{
    static const std::map<std::string, std::string Race::*> Words{
        {"creature", &Race::creature}, {"also", &Race::secondAddress}, {"moves", &Race::motionFolder},
        {"for", &Race::motionGroup},   {"holds", &Race::weapon},       {"shoots", &Race::projectile},
        {"effect", &Race::effect}};
    if (const auto word = Words.find(keyword); word != Words.end())
        race.*word->second = line.ReadWord();
    else if (keyword == "person")
    {
        race.person = line.ReadWord();
        if (!line.IsAtEnd()) race.dress = line.ReadWord();
    }
    else if (keyword == "thing")
        race.object = line.ReadRest();
    else if (keyword == "smoke")
        race.smokeEffects = line.ReadRest();
    else if (keyword == "ball")
    {
        const float radius = line.ReadNumber();
        race.collisionSpheres.push_back({.bone = 0, .radius = radius, .offset = line.ReadVector()});
    }
    else if (keyword == "size")
        race.size = line.ReadNumber();
    else if (keyword == "player-class")
        race.isPlayerClass = true;
    else if (keyword == "shape")
        race.shapes.push_back(ReadVariant(line));
    else if (keyword == "hair")
        race.hairs.push_back(ReadVariant(line));
    else if (keyword == "plays")
        race.extraMotions.push_back(ReadExtraMotion(line));
    else
        throw std::runtime_error(fmt::format("\"{}\" is not understood", keyword));
}
}

std::vector<Race> ReadRaces(const std::string& path)
{
    std::vector<Race> races;
    ReadLines(path, [&](WordReader& line) {
        const std::string keyword = line.ReadWord();
        if (keyword == "race")
            races.emplace_back().path = line.ReadWord();
        else if (races.empty())
            throw std::runtime_error("no race has begun");
        else if (keyword == "like")
            CopyRace(line.ReadWord(), races);
        else
            ReadProperty(keyword, line, races.back());
    });
    return races;
}

const Clip& ClipCache::Get(const std::string& rigName, const Rig& rig, const Motion& motion)
{
    BakedClip* baked = nullptr;
    {
        const std::lock_guard lock(_lock);
        std::unique_ptr<BakedClip>& entry = _clips[{rigName, &motion}];
        if (!entry) entry = std::make_unique<BakedClip>();
        baked = entry.get();
    }
    std::call_once(baked->once, [&] {
        Motion stretched = motion;
        if (motion.loops && glm::length(motion.travel) > 0)
            stretched.Stretch(motion.length * rig.size); // shorter legs step faster
        baked->clip = Bake(rig, stretched);
    });
    return baked->clip;
}

std::string ClipAddress(const std::string& rigName, const std::string& motion)
{
    return fmt::format("motions/{}/{}.clip", rigName, motion);
}

std::vector<std::pair<Motion::Use, const Motion*>> MotionsOf(const Race& race, const MotionBook& book)
{
    std::vector<std::pair<Motion::Use, const Motion*>> motions;
    std::set<std::pair<std::string, std::string>> ownNames; // with their modes; they replace the common motions
    for (const Race::ExtraMotion& extra : race.extraMotions)
    {
        motions.push_back({{extra.mode, extra.name, extra.chance, {}}, &book.Find(extra.motion)});
        ownNames.emplace(extra.mode, extra.name);
    }
    const auto hasMode = [&](const Motion::Use& use) { return race.isPlayerClass || use.mode == "GENERAL"; };
    for (const Motion& motion : book.All())
        for (const Motion::Use& use : motion.uses)
            if (!use.group.empty() && use.group == race.motionGroup && hasMode(use))
            {
                ownNames.emplace(use.mode, use.name);
                motions.push_back({use, &motion});
            }
    for (const Motion& motion : book.All())
        for (const Motion::Use& use : motion.uses)
            if (use.group.empty() && hasMode(use) && !ownNames.contains({use.mode, use.name}))
                motions.push_back({use, &motion});
    return motions;
}
