#pragma once
#include "assets/Asset.h"
#include "core/Names.h"
#include "map/SectorGrids.h"
#include <glm/vec2.hpp>
#include <optional>

namespace GameMain
{
// Bits of a cell. From 16 on it is an area's number, times 16.
enum class AttrFlags : uint8_t { None = 0, Block = 1, Water = 2, BanPK = 4 };
inline bool HasAttr(uint8_t cell, AttrFlags flag)
{
    const uint8_t wanted = uint8_t(flag);
    return wanted < 16 ? cell & wanted : cell / 16 == wanted / 16;
}

// The sectors of a map and what they say at a place x, z in units from its corner. Where there is no sector everything is
// a wall. Once a map is loaded nobody changes them, so any thread may read them while it holds a share.
class MapGrids
{
public:
    using Sector = std::shared_ptr<const SectorGrids>;
    static constexpr int MostSectors = 255;

    MapGrids() = default;
    explicit MapGrids(glm::ivec2 sectors); // throws when there are too many
    void Put(glm::ivec2 place, Sector sector) { _sectors.at(size_t(place.x + place.y * _count.x)) = std::move(sector); }

    glm::ivec2 Sectors() const { return _count; }
    glm::ivec2 Size() const { return _count * SectorGrids::Side; } // in units, and cells
    const Sector& SectorOf(glm::ivec2 place) const { return _sectors[size_t(place.x + place.y * _count.x)]; }

    bool Has(float x, float z) const { return At(x, z).sector; }
    float HeightAt(float x, float z) const;                    // 0 outside
    std::optional<glm::vec3> NormalAt(float x, float z) const; // in the scene, whose x runs the other way
    std::optional<float> WaterAt(float x, float z) const;      // how high it stands
    std::optional<uint8_t> CellAt(float x, float z) const;
    bool IsAttrOn(float x, float z, AttrFlags flag) const; // true outside
    bool IsBlocked(glm::ivec2 cell) const { return IsAttrOn(float(cell.x), float(cell.y), AttrFlags::Block); }

private:
    struct Spot
    {
        const SectorGrids* sector = nullptr; // none outside
        float x = 0, z = 0;                  // from its corner
    };
    Spot At(float x, float z) const;

    glm::ivec2 _count{0};
    std::vector<Sector> _sectors;
};
}

template<> struct Platform::AssetReader<GameMain::SectorGrids>
{
    static constexpr std::string_view Kind = "sector";
    static std::unique_ptr<GameMain::SectorGrids> Read(AssetFile file) { return std::make_unique<GameMain::SectorGrids>(std::string_view(file.bytes)); }
};
