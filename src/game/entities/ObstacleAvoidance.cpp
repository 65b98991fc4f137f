#include "entities/ObstacleAvoidance.h"
#include "actors/PointInstance.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <array>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace GameMain
{
static glm::vec3 Turned(glm::vec3 direction, float degrees)
{
    return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 1, 0)) * direction;
}

static bool IsThing(const IGameEntity& other) // whether it never walks
{
    const EnumActorType type = other.GetActorType();
    return type == TYPE_STONE || type == TYPE_DOOR || type == TYPE_BUILDING || type == TYPE_OBJECT ||
           other.IsResource();
}

bool BlocksMovement(const IGameEntity& other)
{
    constexpr uint32_t TouchedFromItsPlace = 61001;
    const bool isPerson =
        other.IsNPC() && other.IsClickable() && !other.IsMoving() && other.GetRace() != TouchedFromItsPlace;
    return (isPerson || IsThing(other)) && !other.IsDead();
}

namespace
{
struct Place
{
    glm::vec2 middle;
    float near; // units; it takes the cells with a centre this near
    bool Takes(float x, float z) const { return glm::distance(middle, glm::floor(glm::vec2(x, z)) + 0.5f) < near; }
};

void AddPlaces(const GameEntity& one, std::vector<Place>& places)
{
    constexpr float Least = 0.95f, Beside = 0.4f, Overhead = 1.6f; // units; Least covers one to four cells
    const glm::vec3 place = one.GetPixelPosition();
    if (!IsThing(one)) return void(places.push_back({{place.x, place.z}, Least}));
    for (const DynamicSphereInstance& ball : one.GetActor()->GetBodyPointInstance().GetSpheres())
        if (ball.Position.y - ball.Radius < place.y + Overhead)
            places.push_back({{ball.Position.x, ball.Position.z}, std::max(ball.Radius + Beside, Least)});
}

const std::vector<Place>& PlacesTaken() // the same during a frame
{
    static std::vector<Place> places;
    static std::optional<uint32_t> frame;
    if (std::exchange(frame, Clock::Frame()) == Clock::Frame()) return places;
    places.clear();
    if (!CharacterManager::Instantiated()) return places;
    const Ref<IGameEntity> main = CharacterManager::Instance().GetMainEntity();
    for (const auto& one : CharacterManager::Instance().GetAliveEntities())
    {
        if (!BlocksMovement(*one)) continue;
        const size_t before = places.size();
        AddPlaces(*one, places);
        const glm::vec3 here = main && IsThing(*one) ? main->GetPixelPosition() : glm::vec3(-1e9f);
        const bool isAroundHim = std::any_of(places.begin() + int64_t(before), places.end(),
                                             [&](const Place& place) { return place.Takes(here.x, here.z); });
        if (isAroundHim) places.resize(before); // built around the player, who may leave it
    }
    return places;
}
}

bool IsTaken(float x, float z)
{
    return std::ranges::any_of(PlacesTaken(), [&](const Place& place) { return place.Takes(x, z); });
}

bool IsClosed(float x, float z) { return MapManager::Instance().IsAttrOn(x, z, AttrFlags::Block) || IsTaken(x, z); }

glm::vec3 FreePlaceBeside(glm::vec3 to, glm::vec3 from)
{
    constexpr int Far = 6;
    constexpr float Edge = 0.1f, OnHisSide = 0.5f; // units from the edge of a cell; weight of the distance to `from`
    if (!IsTaken(to.x, to.z)) return to;
    glm::vec3 nearest = to;
    float least = std::numeric_limits<float>::max();
    for (int x = -Far; x <= Far; ++x)
        for (int z = -Far; z <= Far; ++z)
        {
            const glm::vec3 cell(std::floor(to.x) + float(x), to.y, std::floor(to.z) + float(z));
            const glm::vec3 place =
                glm::clamp(to, cell + glm::vec3(Edge, 0, Edge), cell + glm::vec3(1 - Edge, 0, 1 - Edge));
            const float far = glm::distance(place, to) +
                              OnHisSide * glm::distance(glm::vec2(place.x, place.z), glm::vec2(from.x, from.z));
            if (far < least && !IsClosed(place.x, place.z))
            {
                nearest = place;
                least = far;
            }
        }
    return nearest;
}

float FreeLength(glm::vec3 from, glm::vec3 way)
{
    constexpr float Behind = 1e-3f; // units behind the edge of a cell, surely in the next one
    const glm::vec2 start(from.x, from.z), line(way.x, way.z);
    const float length = glm::length(line);
    if (length == 0) return 1;
    for (float share = 0; share < 1;)
    {
        const glm::vec2 at = start + line * share;
        float next = 1;
        for (int axis = 0; axis < 2; ++axis)
        {
            if (line[axis] == 0) continue;
            const float edge = line[axis] > 0 ? std::ceil(at[axis]) : std::floor(at[axis]);
            next = std::min(next, (edge - start[axis]) / line[axis] + Behind / length);
        }
        next = std::max(next, share + Behind / length);
        const glm::vec2 cell = start + line * std::min(next, 1.0f);
        if (IsClosed(cell.x, cell.y)) return std::max(next - Behind / length, 0.0f);
        share = next;
    }
    return 1;
}

// The free cells that up to `Reach` steps lead to from a position.
template<int Reach> class Around
{
public:
    // The map mirrors x: the edge between two columns belongs to the one with less x.
    explicit Around(glm::vec3 from) : _from(from), _corner(std::ceil(from.x) - 1 - Reach, std::floor(from.z) - Reach)
    {
        _steps.fill(Never);
        _before.fill(0);
        std::array<int, Size * Size> open{Own};
        _steps[Own] = 0;
        for (int next = 0, end = 1; next < end; ++next)
            for (const int step : {1, -1, Size, -Size})
            {
                const int cell = open[size_t(next)], other = cell + step;
                if (_steps[size_t(cell)] == Reach || _steps[size_t(other)] != Never || !IsFree(other)) continue;
                _steps[size_t(other)] = _steps[size_t(cell)] + 1;
                _before[size_t(other)] = cell;
                open[size_t(end++)] = other;
            }
    }

    // Returns the direction to the cell that lies farthest ahead for its steps. It leads past a slanting wall; there is
    // none before a straight one.
    std::optional<glm::vec3> WayOn(glm::vec3 direction) const
    {
        constexpr float Step = 0.1f, Least = 0.1f, Back = 1; // units; Step is the progress that each step has to bring
        const float half = (std::abs(direction.x) + std::abs(direction.z)) * 0.5f;
        int goal = Own;
        float most = Least;
        for (int cell = 0; cell < Size * Size; ++cell)
            if (const float ahead = glm::dot(To(cell), direction) + half - Step * float(_steps[size_t(cell)]);
                _steps[size_t(cell)] != Never && ahead > most)
            {
                goal = cell;
                most = ahead;
            }
        if (goal == Own) return {};
        for (int cell = goal; cell != Own; cell = _before[size_t(cell)])
            if (glm::dot(To(cell), direction) + half < -Back) return {};
        return glm::normalize(Towards(goal));
    }

    std::optional<glm::vec3> WayTo(glm::vec3 place) const
    {
        const glm::ivec2 at = glm::ivec2(std::ceil(place.x) - 1, std::floor(place.z)) - _corner;
        const int goal = at.y * Size + at.x;
        if (glm::clamp(at, 0, Size - 1) != at || goal == Own || _steps[size_t(goal)] == Never) return {};
        return Towards(goal);
    }

private:
    static constexpr int Size = 2 * Reach + 1, Own = Reach * Size + Reach, Never = Reach + 1;

    glm::vec3 Towards(int goal) const // offset to the first turn on the way to `goal`
    {
        int towards = goal;
        for (int cell = goal; cell != Own && FreeLength(_from, To(towards)) < 1; cell = _before[size_t(cell)])
            towards = cell;
        return To(towards);
    }
    glm::vec3 To(int cell) const
    {
        return {float(_corner.x + cell % Size) + 0.5f - _from.x, 0, float(_corner.y + cell / Size) + 0.5f - _from.z};
    }
    bool IsFree(int cell) const
    {
        const glm::vec3 at = _from + To(cell);
        return !IsClosed(at.x, at.z);
    }

    glm::vec3 _from;
    glm::ivec2 _corner;
    std::array<int, Size * Size> _steps, _before;
};

std::optional<glm::vec3> FindFirstWaypoint(glm::vec3 from, glm::vec3 to)
{
    constexpr int Reach = 32; // units, enough for the way around a guild's house
    if (std::abs(to.x - from.x) + std::abs(to.z - from.z) > Reach) return {};
    return Around<Reach>(from).WayTo(to);
}

// Slanting walls are stairs of cells. Looking only one cell ahead would mean a turn at each stair.
glm::vec3 SlideAlongWalls(glm::vec3 from, glm::vec3 direction, float ahead, glm::vec3 before)
{
    constexpr float FarAhead = 5, Beside = 2.5f, Wider = 20; // units to look ahead and aside; degrees
    if (!MapManager::Instantiated()) return direction;
    const glm::vec3 asked = glm::normalize(glm::vec3(direction.x, 0, direction.z) + glm::vec3(0, 0, 1e-9f));
    const float wall = glm::cross(before, asked).y > 0 ? 90.0f : -90.0f;
    const bool slides = glm::dot(before, asked) > 0 && FreeLength(from, Turned(before, wall) * Beside) < 1;
    if (FreeLength(from, asked * (slides ? FarAhead : ahead)) == 1) return direction;
    const std::optional<glm::vec3> way = Around<6>(from).WayOn(asked);
    if (!way) return direction;
    if (slides && FreeLength(from, before * ahead) == 1) return before;
    const float side = glm::cross(asked, *way).y > 0 ? 1.0f : -1.0f,
                most = glm::degrees(std::acos(std::min(glm::dot(asked, *way), 1.0f))) + Wider;
    for (const auto& [look, widest] : {std::pair(FarAhead, most), {ahead, 90.0f}})
        for (float turn = 5; turn < widest; turn += 5)
            if (const glm::vec3 turned = Turned(asked, turn * side); FreeLength(from, turned * look) == 1)
                return turned;
    return *way;
}
}
