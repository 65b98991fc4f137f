// Writes the small file with the speeds and attack timings of all races, which races/RaceTimings.h explains.
#include "Races.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <glm/geometric.hpp>

namespace
{
bool IsFirstBlow(const Motion::Use& use)
{
    return use.name == "NORMAL_ATTACK" || use.name == "COMBO_ATTACK_1" || use.name.starts_with("SPECIAL");
}

// Returns how far the attacking bones, with what they hold, get from the middle of the body between two times.
float ReachOf(const RaceSources& sources, const Motion& motion, const Clip& clip, float from, float to)
{
    std::vector<std::pair<size_t, float>> striking; // a bone, and how far it extends
    for (const Motion::Moment& moment : motion.moments)
        if (moment.name.starts_with("hit-with="))
            striking.push_back({size_t(sources.rig.Find(moment.name.substr(9))), 0.2f});
    if (striking.empty() && sources.rig.Has("WeaponR")) striking.push_back({size_t(sources.rig.Find("WeaponR")), 0.8f});
    float reach = 0;
    for (float time = from; time < to + 0.001f; time += 1 / 30.0f)
    {
        const auto places = Places(sources.rig, clip.At(sources.rig, time));
        for (const auto& [bone, length] : striking)
            reach = std::max(reach, std::hypot(places[bone][3].x, places[bone][3].z) + length);
    }
    return reach;
}
}

std::string WriteRaceTiming(const RaceSources& sources)
{
    std::string text = fmt::format("<Race Path=\"{}\"", sources.race.path), blows;
    for (const auto& [use, motion] : MotionsOf(sources.race, sources.book))
    {
        const bool isPace = use.mode == "GENERAL" && (use.name == "WALK" || use.name == "RUN");
        if (!isPace && (!IsFirstBlow(use) || use.mode.starts_with("HORSE"))) continue;
        const Clip& clip = sources.clipCache.Get(sources.rigName, sources.rig, *motion);
        if (isPace)
        {
            text += fmt::format(" {}=\"{:.4g}\"", use.name == "WALK" ? "Walk" : "Run",
                                glm::length(clip.travel) / clip.length);
            continue;
        }
        Motion own = *motion;
        own.Stretch(clip.length);
        const float shot = own.When("shoot", -1), from = own.When("hit-start", -1), to = own.When("hit-end", from);
        if (shot < 0 && from < 0) continue;
        blows += fmt::format(
            "<Blow Mode=\"MODE_{}\" Name=\"NAME_{}\" Length=\"{:.3g}\" Time=\"{:.3g}\" Reach=\"{:.3g}\"/>", use.mode,
            use.name, clip.length, shot < 0 ? from : shot, shot < 0 ? ReachOf(sources, own, clip, from, to) : 0);
    }
    return text + ">" + blows + "</Race>\n";
}
