#include "Races.h"
#include "Words.h"
#include <algorithm>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <set>

std::vector<Race> ReadRaces(const std::string& path)
{
    std::vector<Race> races;
    const auto rest = [](Words& line) {
        std::string text;
        while (!line.Done())
            text += (text.empty() ? "" : " ") + line.Take();
        return text;
    };
    ReadLines(path, [&](Words& line) {
        if (line.Take("race")) return void(races.emplace_back().path = line.Take());
        if (races.empty()) throw std::runtime_error("no race has begun");
        Race& race = races.back();
        if (line.Take("like")) // copies the lines of another race, except its name
        {
            const std::string other = line.Take(), own = race.path;
            const auto found =
                std::find_if(races.begin(), races.end() - 1, [&](const Race& one) { return one.path == other; });
            if (found == races.end() - 1)
                throw std::runtime_error(fmt::format("no race before this one is called \"{}\"", other));
            race = Race(*found);
            race.path = own;
        }
        else if (line.Take("person"))
        {
            race.person = line.Take();
            if (!line.Done()) race.dress = line.Take();
        }
        else if (line.Take("creature"))
            race.creature = line.Take();
        else if (line.Take("thing"))
            race.thing = rest(line);
        else if (line.Take("ball"))
        {
            const float radius = line.Number();
            race.balls.push_back({0, radius, line.Three()});
        }
        else if (line.Take("also"))
            race.also = line.Take();
        else if (line.Take("moves"))
            race.motions = line.Take();
        else if (line.Take("for"))
            race.who = line.Take();
        else if (line.Take("size"))
            race.size = line.Number();
        else if (line.Take("hero"))
            race.isHero = true;
        else if (line.Take("holds"))
            race.holds = line.Take();
        else if (line.Take("shoots"))
            race.shoots = line.Take();
        else if (line.Take("smoke"))
            race.smoke = rest(line);
        else if (line.Take("effect"))
            race.effect = line.Take();
        else if (const bool isShape = line.Take("shape"); isShape || line.Take("hair"))
        {
            const int number = int(line.Number());
            (isShape ? race.shapes : race.hairs).push_back({number, rest(line)});
        }
        else if (line.Take("plays")) // a motion under another name
        {
            const int chance = int(line.Option("chance", 100.0f));
            const std::string motion = line.Take(), mode = line.Take();
            race.more.push_back({mode, line.Take(), motion, chance});
        }
        else
            throw std::runtime_error(fmt::format("\"{}\" is not understood", rest(line)));
    });
    return races;
}

const Clip& ClipCache::Get(const std::string& rigName, const Rig& rig, const Motion& motion)
{
    BakedClip* baked = nullptr;
    {
        const std::lock_guard hold(_lock);
        auto& place = _all[{rigName, &motion}];
        if (!place) place = std::make_unique<BakedClip>();
        baked = place.get();
    }
    std::call_once(baked->once, [&] {
        Motion own = motion;
        if (motion.loops && glm::length(motion.travel) > 0)
            own.Stretch(motion.length * rig.size); // shorter legs step faster
        baked->clip = Bake(rig, own);
    });
    return baked->clip;
}

std::string ClipAddress(const std::string& rigName, const std::string& motion)
{
    return fmt::format("motions/{}/{}.clip", rigName, motion);
}

std::vector<std::pair<Motion::Use, const Motion*>> MotionsOf(const Race& race, const MotionBook& book)
{
    std::vector<std::pair<Motion::Use, const Motion*>> all;
    std::set<std::pair<std::string, std::string>> own; // modes and names for which the race has motions of its own
    for (const Race::Attack& more : race.more)
    {
        all.push_back({{more.mode, more.name, more.chance, {}}, &book.Find(more.motion)});
        own.emplace(more.mode, more.name);
    }
    for (const bool isOwn : {true, false})
        for (const Motion& motion : book.All())
            for (const Motion::Use& use : motion.uses)
            {
                if (use.who.empty() == isOwn || (isOwn && use.who != race.who) ||
                    (!race.isHero && use.mode != "GENERAL"))
                    continue;
                if (isOwn)
                    own.emplace(use.mode, use.name);
                else if (own.contains({use.mode, use.name}))
                    continue;
                all.push_back({use, &motion});
            }
    return all;
}
