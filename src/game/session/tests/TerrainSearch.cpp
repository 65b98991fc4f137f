#include "TerrainSearch.h"
#include "world/DistanceField.h"
#include "world/MapManager.h"
#include <gtest/gtest.h>

namespace GameMain::Testing
{
glm::vec3 FindStone(glm::vec3 near)
{
    constexpr float StoneDistance = 5, FreeLength = 12;
    const auto isFree = [](float x, float z) { return !MapManager::Instance().IsAttrOn(x, z, AttrFlags::Block); };
    const auto hasStoneAhead = [&](glm::vec3 position) {
        if (isFree(position.x, position.z + StoneDistance)) return false;
        for (float ahead = 0; ahead < FreeLength; ++ahead)
        {
            const bool isAtStone = std::abs(ahead - StoneDistance) < 2;
            if (!isAtStone && !isFree(position.x, position.z + ahead)) return false;
            for (const float aside : {-3, -2, 2, 3})
                if (!isFree(position.x + aside, position.z + ahead)) return false;
        }
        return true;
    };
    for (float distance = 0; distance < 100; ++distance) // only in the quarters ahead and behind
        for (float x = -distance; x <= distance; ++x)
            for (const float z : {-distance, distance})
                if (const glm::vec3 position = near + glm::vec3(x, 0, z); hasStoneAhead(position)) return position;
    ADD_FAILURE() << "there should be a stone nearby";
    return near;
}

glm::vec3 FindShore(glm::vec3 near)
{
    const MapManager& map = MapManager::Instance();
    const auto isBlocked = [&map](float x, float z) { return map.IsAttrOn(x, z, AttrFlags::Block); };
    const auto isWater = [&map](float x, float z) {
        return map.IsAttrOn(x, z, AttrFlags::Water) && map.GetWaterHeight(x, z) >= map.GetTerrainHeight(x, z);
    };
    const auto isShore = [&](glm::vec3 position) {
        for (float aside = -2; aside <= 2; ++aside)
        {
            const float x = position.x + aside;
            if (isBlocked(x, position.z - 2) || isBlocked(x, position.z) || !isWater(x, position.z + 6)) return false;
        }
        return true;
    };
    for (float distance = 0; distance < 200; distance += 2)
        for (float x = -distance; x <= distance; x += 2)
            for (const float z : {-distance, distance})
                for (const glm::vec3 offset : {glm::vec3(x, 0, z), glm::vec3(z, 0, x)})
                    if (isShore(near + offset)) return near + offset;
    ADD_FAILURE() << "there should be a shore nearby";
    return near;
}

glm::vec3 FindSlope(glm::vec3 near)
{
    const MapManager& map = MapManager::Instance();
    const auto isSlope = [&map](glm::vec3 position) {
        constexpr float Length = 3, MinRise = 1, MaxRise = 1.5f;
        for (float ahead = -5; ahead <= 5; ++ahead)
            if (map.IsAttrOn(position.x, position.z + ahead, AttrFlags::Block)) return false;
        const float height = map.GetHeight(position.x, position.z);
        const float riseAhead = map.GetHeight(position.x, position.z + Length) - height;
        const float riseBehind = height - map.GetHeight(position.x, position.z - Length);
        return std::min(riseAhead, riseBehind) > MinRise && std::max(riseAhead, riseBehind) < MaxRise;
    };
    for (float x = -100; x < 100; ++x)
        for (float z = -100; z < 100; ++z)
            if (const glm::vec3 position = near + glm::vec3(x, 0, z); isSlope(position)) return position;
    ADD_FAILURE() << "there should be a hill nearby";
    return near;
}

Detour FindDetour(glm::vec3 near, int minSteps, int maxSteps)
{
    constexpr int Distance = 10, SearchRange = 400; // cells, which are one unit wide
    const auto grids = MapManager::Instance().GetMap()->Grids();
    const auto centreOf = [](glm::ivec2 cell) { return glm::vec3(-(float(cell.x) + 0.5f), 0, float(cell.y) + 0.5f); };
    const DistanceField fromNear = DijkstraMap(*grids, near, near, {}); // cheap to look up, unlike a path for each pair
    const glm::ivec2 centre = CellAt(near);
    for (int x = -SearchRange; x < SearchRange; x += 2)
        for (int z = -SearchRange; z < SearchRange; z += 2)
        {
            const glm::ivec2 start = centre + glm::ivec2(x, z), end = start + glm::ivec2(0, Distance);
            const int startSteps = fromNear.StepsAt(start), endSteps = fromNear.StepsAt(end);
            if (grids->IsBlocked(start) || grids->IsBlocked(end) || startSteps == DistanceField::NotReached) continue;
            const bool isPathTooShort =
                endSteps != DistanceField::NotReached && std::abs(endSteps - startSteps) < minSteps;
            if (isPathTooShort) continue; // probably
            const int steps = DijkstraMap(*grids, centreOf(start), centreOf(end), {}).StepsAt(start);
            if (steps >= minSteps && steps <= maxSteps) return {centreOf(start), centreOf(end)};
        }
    ADD_FAILURE() << "there should be such positions nearby";
    return {near, near};
}
}
