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
    } Covers[] = {{AttrFlags::BanPK, {255, 235, 4}}, {AttrFlags::Water, {0, 0, 255}}, {AttrFlags::Block, {255, 0, 0}}};
    const glm::vec2 at(cell);
    const uint8_t grey = uint8_t(std::clamp(map.HeightAt(at.x, at.y) * 1.8f + 20, 0.0f, 255.0f));
    Colour colour{grey, grey, grey};
    for (const auto& cover : Covers)
        if (map.IsAttrOn(at.x, at.y, cover.flag)) colour = Mix(colour, cover.colour, 0.5f);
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

    const glm::vec3 square(-470, 0, 536), southGate(-594, 0, 984);
    DistanceField field = DijkstraMap(map, square, southGate, {});
    field.MakeFlow(0, size.y);
    std::vector<glm::vec4> path;
    field.TracePath(CellAt(square), path);
    for (const glm::vec4& point : path)
        for (int i = 0; i < 9; ++i)
            pixels[size_t((int(point.z) + i / 3 - 1) * size.x + int(-point.x) + i % 3 - 1)] = {255, 255, 255};

    const Ref<Object> plan = Object::Create("Plan", page);
    Rectangle::GetOrAdd(*plan).Read("fill 8");
    const Ref<Image> image = plan->Add<Image>();
    image->KeepAspect = true;
    image->SetTexture(std::make_shared<Texture>(size.x, size.y, std::move(pixels)));
}
