#include "drawing/InSight.h"
#include "drawing/Mesh.h"
#include "runtime/Clock.h"
#include <glm/geometric.hpp>
#include <unordered_map>

namespace Platform
{
InSight::Beam::Beam(glm::vec3 eye) : _eye(eye)
{
    const glm::vec3 who = Who.value_or(eye);
    _ways[0] = MakeWay(eye, who), _ways[1] = MakeWay(eye + EyeMoves * Seconds, who + WhoMoves * Seconds);
    const glm::mat3& axes = _ways[0].solid.axes;
    _ways[2] = Around({eye + axes[2] * 0.8f, 0.3f, {1, 0.1f, 0.8f}, axes}); // what stands there would fill half of the picture
}

InSight::Beam::Way InSight::Beam::MakeWay(glm::vec3 eye, glm::vec3 who)
{
    constexpr float Behind = 0.5f, Before = 0.7f, Above = 0.15f; // units: behind the eye, before him, above his chest
    constexpr float Round = 0.2f, Wide = 0.2f, Tall = 0.3f;
    who.y += Above;
    const glm::vec3 ahead = glm::normalize(who - eye + glm::vec3(0, 0, 1e-5f));
    const glm::vec3 right = glm::normalize(glm::cross(ahead, glm::vec3(0, 1, 0)) + glm::vec3(1e-5f, 0, 0));
    const float half = std::max(glm::distance(who, eye) - Before + Behind, 0.1f) / 2;
    return Around({eye + ahead * (half - Behind), Round, {Wide, Tall, half}, {right, glm::cross(right, ahead), ahead}});
}

bool InSight::Beam::Meets(glm::vec3 low, glm::vec3 high) const
{
    const auto meets = [&](const Way& way) { return glm::all(glm::lessThan(low, way.high)) && glm::all(glm::lessThan(way.low, high)); };
    constexpr float Knees = 0.8f; // below his chest: floors and steps hide nobody
    return Who && high.y > Who->y - Knees && std::ranges::any_of(_ways, meets);
}

bool InSight::Beam::Meets(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place) const
{
    for (size_t i = first; i + 2 < first + count; i += 3)
    {
        const auto corner = [&](size_t k) { return glm::vec3(place * glm::vec4(mesh.Vertices()[mesh.Indices()[i + k]].position, 1)); };
        const Triangle triangle{corner(0), corner(1), corner(2)};
        const auto& [a, b, c] = triangle;
        if (Meets(glm::min(a, glm::min(b, c)), glm::max(a, glm::max(b, c))) &&
            std::ranges::any_of(_ways, [&](const Way& way) { return Touches(way.solid, triangle); }))
            return true;
    }
    return false;
}

bool InSight::Beam::MeetsBody(glm::vec3 middle, float radius, glm::vec3 feet) const
{
    constexpr float Near = 1.2f, Aside = 0.8f, Before = 1.3f, Tall = 1.1f; // Tall: one's head hides the other's legs
    if (!Who) return false;
    const float more = std::max(radius - 1, 0.0f); // of a giant
    if (glm::distance(_eye, {middle.x, glm::clamp(_eye.y, middle.y - 0.9f, middle.y + 0.8f), middle.z}) < Near + more * 0.6f) return true;
    if (glm::distance(glm::vec2(feet.x, feet.z), glm::vec2(Who->x, Who->z)) < 0.15f) return false; // himself, his clothes and his horse
    const glm::vec3 way = *Who - _eye, to = middle - _eye;
    const float length = std::max(glm::length(way), 0.01f), along = glm::dot(to, way) / length;
    glm::vec3 off = to - way * (along / length);
    off.y = std::max(std::abs(off.y) - Tall, 0.0f);
    return along > 0 && length - along > Before - more * 0.4f && glm::length(off) < Aside + more * 0.3f;
}

bool InSight::Beam::MeetsCrown(glm::vec3 foot, float wide, float low, float high) const
{
    constexpr float Step = 0.8f, Lowest = 1.2f; // along the line of sight; what is lower hides nobody
    if (!Who || high < Lowest) return false;
    const auto aside = [&](glm::vec3 place) { return glm::distance(glm::vec2(place.x, place.z), glm::vec2(foot.x, foot.z)); };
    if (_eye.y < foot.y + high + 0.5f && aside(_eye) < std::max(wide, 0.5f) + 0.8f) return true;
    const float length = std::max(glm::distance(_eye, *Who), 0.01f);
    for (float along = 0; along < length; along += Step)
    {
        const glm::vec3 place = glm::mix(_eye, *Who, along / length);
        const float up = place.y - foot.y;
        if (up > low - 0.3f && up < high + 0.3f && aside(place) < wide) return true;
    }
    return false;
}

float InSight::ShareOf(const void* thing, bool isInWay, float rest, bool isNew)
{
    constexpr float Stays = 0.6f; // seconds, gone after the way is free
    struct Fading
    {
        float share, stays = 0;
        uint32_t frame = 0;
    };
    static std::unordered_map<const void*, Fading> all;
    static uint32_t frame = 0;
    if (std::exchange(frame, Clock::Frame()) != Clock::Frame()) std::erase_if(all, [](const auto& one) { return one.second.frame + 1 < Clock::Frame(); });
    const auto found = all.find(thing);
    if (found == all.end() && !isInWay) return 1;
    Fading& fading = found == all.end() ? all.try_emplace(thing, isNew ? rest : 1).first->second : found->second;
    if (std::exchange(fading.frame, Clock::Frame()) == Clock::Frame()) return fading.share;
    const float dt = Clock::Delta();
    fading.stays = isInWay ? Stays : fading.stays - dt;
    const float goal = fading.stays > 0 ? rest : 1;
    fading.share += glm::clamp(goal - fading.share, -dt / Seconds, dt / Seconds);
    const float share = fading.share;
    if (share == 1) all.erase(thing);
    return share;
}
}
