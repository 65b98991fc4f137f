#include "Pages.h"
#include "assets/Assets.h"
#include "ui/Image.h"
#include "ui/Rectangle.h"
#include "world/DistanceField.h"
#include <fmt/format.h>

using namespace GameMain;

namespace
{
constexpr glm::ivec2 Sectors(4, 4); // of Ravenmoor

MapGrids LoadGrids()
{
    MapGrids map(Sectors);
    for (int x = 0; x < Sectors.x; ++x)
        for (int y = 0; y < Sectors.y; ++y)
            map.SetSector({x, y}, Assets::LoadNow<SectorGrids>(fmt::format("map_a1/{:03}{:03}.sector", x, y)).Share());
    return map;
}

// Shows the height as grey. Walls are red, water is blue, and areas without fights are yellow.
Colour ColourOf(const MapGrids& map, glm::ivec2 cell)
{
    constexpr struct
    {
        AttrFlags flag;
        Colour colour;
    } Tints[] = {{AttrFlags::BanPK, {255, 235, 4}}, {AttrFlags::Water, {0, 0, 255}}, {AttrFlags::Block, {255, 0, 0}}};
    const glm::vec2 position(cell);
    const float brightness = map.HeightAt(position.x, position.y) * 1.8f + 20;
    const uint8_t grey = uint8_t(std::clamp(brightness, 0.0f, 255.0f));
    Colour colour{grey, grey, grey};
    for (const auto& tint : Tints)
        if (map.IsAttrOn(position.x, position.y, tint.flag)) colour = Mix(colour, tint.colour, 0.5f);
    return colour;
}
}

void BuildMapPlan(Ref<Object> page)
{
    const MapGrids map = LoadGrids();
    const glm::ivec2 size = map.Size();
    std::vector<Colour> pixels;
    for (glm::ivec2 cell(0); cell.y < size.y; ++cell.y)
        for (cell.x = 0; cell.x < size.x; ++cell.x)
            pixels.push_back(ColourOf(map, cell));

    // In the scene, x is negative: |x| is the distance from the map's corner.
    const glm::vec3 villageSquare(-470, 0, 536), southGate(-594, 0, 984);
    DistanceField field = DijkstraMap(map, villageSquare, southGate, {});
    field.MakeFlow(0, size.y);
    std::vector<glm::vec4> path;
    field.TracePath(CellAt(villageSquare), path);
    for (const glm::vec4& point : path) // each point is three pixels wide and high
        for (int y = int(point.z) - 1; y <= int(point.z) + 1; ++y)
            for (int x = int(-point.x) - 1; x <= int(-point.x) + 1; ++x)
                pixels[size_t(y * size.x + x)] = {255, 255, 255};

    const Ref<Object> plan = Object::Create("Plan", page);
    Rectangle::GetOrAdd(*plan).Read("fill 8");
    const Ref<Image> image = plan->Add<Image>();
    image->KeepAspect = true;
    image->SetTexture(std::make_shared<Texture>(size.x, size.y, std::move(pixels)));
}
