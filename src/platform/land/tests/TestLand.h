#pragma once
#include "drawing/InstancedMesh.h"
#include "drawing/LowPoly.h"
#include "land/Landscape.h"
#include <glm/ext/matrix_transform.hpp>

namespace Platform::Testing
{
// Returns a map of 256 x 256 units that rises by one unit every 8 to the east, from 250. It has one kind of plant, a
// pine, but no plants yet.
inline Landscape MakeSlope()
{
    Landscape land;
    land.size = {256, 256};
    land.regions = {{{.low = glm::ivec2(0), .count = glm::ivec2(128), .step = 2, .pixel = 2},
                     {.low = glm::ivec2(-512), .count = glm::ivec2(384), .step = 4, .pixel = 4},
                     {.low = glm::ivec2(-1536), .count = glm::ivec2(112), .step = 32, .pixel = 32}}};
    for (Landscape::Region& region : land.regions)
    {
        for (int y = 0; y <= region.count.y; ++y)
            for (int x = 0; x <= region.count.x; ++x)
                region.heights.push_back(uint16_t(25000 + (region.low.x + x * region.step) * 100 / 8));
        region.water.resize(region.heights.size());
        region.colours.resize(size_t(region.count.x * region.count.y));
    }
    land.meshes = {std::make_shared<Mesh>("Pine", std::vector<MeshVertex>(3), std::vector<uint32_t>{0, 1, 2})};
    land.kinds = {{.maxDistances = {10, 0, 0}, .meshes = {0, -1, -1}}};
    land.plants.resize(size_t(land.PlantSquares().x * land.PlantSquares().y));
    return land;
}

// Adds a plant of normal size. Plants of the same square have to be added in the order of their kinds.
inline void AddPlant(Landscape& land, glm::ivec2 position, uint8_t kind = 0)
{
    constexpr int SquareSize = Landscape::Plant::SquareSize;
    const glm::ivec2 fromCorner = position + Landscape::PlantMargin, square = fromCorner / SquareSize;
    const glm::ivec2 inSquare = (fromCorner - square * SquareSize) * int(Landscape::Plant::PositionsPerUnit);
    land.plants[size_t(square.y * land.PlantSquares().x + square.x)].push_back(
        {.x = uint16_t(inSquare.x),
         .y = uint16_t(inSquare.y),
         .kind = kind,
         .size = uint8_t(Landscape::Plant::NormalSize),
         .turn = 0,
         .tint = 128});
}

inline glm::mat4 TransformTo(glm::vec2 position, float height)
{
    return glm::translate(glm::mat4(1), ToScene(position, height));
}

// Returns an upright rectangle across the x axis.
inline std::shared_ptr<Mesh> MakeRectangle(const char* name, float halfWidth, float bottom, float top, float x = 0)
{
    std::vector<MeshVertex> corners(4);
    corners[0].position = {x, bottom, -halfWidth};
    corners[1].position = {x, top, -halfWidth};
    corners[2].position = {x, top, halfWidth};
    corners[3].position = {x, bottom, halfWidth};
    return std::make_shared<Mesh>(name, corners, std::vector<uint32_t>{0, 1, 2, 0, 2, 3});
}
// Returns a square around the origin.
inline std::shared_ptr<Mesh> MakeSquare(const char* name, float halfSize)
{
    return MakeRectangle(name, halfSize, -halfSize, halfSize);
}

// Returns the vertical scales of all visible instances of this mesh.
inline std::vector<float> GetScales(std::string_view mesh)
{
    std::vector<float> scales;
    for (const InstancedMesh* instanced : InstancedMesh::All())
        if (instanced->Mesh && instanced->Mesh->Name() == mesh && instanced->IsSeen)
            for (const std::span<const RenderQueue::Instance> instances : instanced->Instances)
                for (const RenderQueue::Instance& instance : instances)
                    scales.push_back(instance.rows[1].y);
    return scales;
}
}
