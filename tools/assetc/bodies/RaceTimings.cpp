// Writes the small file with the speeds and attack timings of all races, which races/RaceTimings.h explains.
#include "Races.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <glm/geometric.hpp>

namespace
{
// Can a fight begin with it? Later steps of a combo need the first one.
bool IsFirstAttack(const Motion::Use& use)
{
    return use.name == "NORMAL_ATTACK" || use.name == "COMBO_ATTACK_1" || use.name.starts_with("SPECIAL");
}

// Returns how far the attacking bones, with what they hold, get from the centre of the body between two times. Metres.
float ReachOf(const RaceSources& sources, const Motion& motion, const Clip& clip, float from, float to)
{
    constexpr float PawLength = 0.2f, WeaponLength = 0.8f; // roughly: monsters only come so close before they attack
    constexpr std::string_view HitWith = "hit-with=";
    std::vector<std::pair<size_t, float>> attackingBones; // with the length of what they hit with
    for (const Motion::Moment& moment : motion.moments)
        if (moment.name.starts_with(HitWith))
            attackingBones.emplace_back(sources.rig.Find(moment.name.substr(HitWith.size())), PawLength);
    if (attackingBones.empty() && sources.rig.Has("WeaponR"))
        attackingBones.emplace_back(sources.rig.Find("WeaponR"), WeaponLength);
    float reach = 0;
    for (float time = from; time < to + 0.001f; time += 1 / 30.0f)
    {
        const std::vector<glm::mat4> transforms = BoneTransforms(sources.rig, clip.PoseAt(sources.rig, time));
        for (const auto& [bone, length] : attackingBones)
            reach = std::max(reach, std::hypot(transforms[bone][3].x, transforms[bone][3].z) + length);
    }
    return reach;
}

// Returns the element of an attack; empty if the motion hits nothing.
std::string WriteAttack(const RaceSources& sources, const Motion::Use& use, const Motion& original, const Clip& clip)
{
    Motion motion = original;
    motion.Stretch(clip.length);
    const float shot = motion.TimeOf("shoot", -1);
    const float from = motion.TimeOf("hit-start", -1), to = motion.TimeOf("hit-end", from);
    const bool isShot = shot >= 0;
    if (!isShot && from < 0) return {};
    return fmt::format("<Blow Mode=\"MODE_{}\" Name=\"NAME_{}\" Length=\"{:.3g}\" Time=\"{:.3g}\" Reach=\"{:.3g}\"/>",
                       use.mode, use.name, clip.length, isShot ? shot : from,
                       isShot ? 0 : ReachOf(sources, motion, clip, from, to));
}
}

std::string WriteRaceTiming(const RaceSources& sources)
{
    std::string speeds, attacks;
    for (const auto& [use, motion] : MotionsOf(sources.race, sources.book))
    {
        const bool isGait = use.mode == "GENERAL" && (use.name == "WALK" || use.name == "RUN");
        const bool isAttack = IsFirstAttack(use) && !use.mode.starts_with("HORSE");
        if (!isGait && !isAttack) continue;
        const Clip& clip = sources.clipCache.Get(sources.rigName, sources.rig, *motion);
        if (isGait)
            speeds += fmt::format(" {}=\"{:.4g}\"", use.name == "WALK" ? "Walk" : "Run",
                                  glm::length(clip.travel) / clip.length);
        else
            attacks += WriteAttack(sources, use, *motion, clip);
    }
    return fmt::format("<Race Path=\"{}\"{}>{}</Race>\n", sources.race.path, speeds, attacks);
}
