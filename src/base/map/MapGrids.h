#pragma once
#include "assets/Asset.h"
#include "core/Namespaces.h"
#include "map/SectorGrids.h"
#include <glm/vec2.hpp>
#include <optional>

namespace GameMain
{
// Attributes of a cell of the map. The lower four bits are flags, the upper four the number of an area. BanPK marks a
// safe zone, where nobody attacks or is attacked.
enum class AttrFlags : uint8_t { None = 0, Block = 1, Water = 2, BanPK = 4 };

// `flag` is a flag, or the number of an area times 16.
inline bool HasAttr(uint8_t cell, AttrFlags flag)
{
    constexpr uint8_t FirstArea = 16;
    const uint8_t wanted = uint8_t(flag);
    return wanted < FirstArea ? cell & wanted : cell / FirstArea == wanted / FirstArea;
}

// The sectors of a map, with look-ups by position: x, z in units from the map's corner. A cell is 1 x 1 units. A loaded
// map never changes, so any thread may read it while it holds a shared pointer.
class MapGrids
{
public:
    using Sector = std::shared_ptr<const SectorGrids>; // null if the map has none at its position
    static constexpr int MaxSectors = 255;             // their indexes have one byte, and 255 means none

    MapGrids() = default;
    explicit MapGrids(glm::ivec2 sectorCount); // columns and rows; throws if there are too many

    // `position` counts sectors, from 0, 0.
    void SetSector(glm::ivec2 position, Sector sector) { _sectors.at(IndexOf(position)) = std::move(sector); }
    const Sector& GetSector(glm::ivec2 position) const { return _sectors[IndexOf(position)]; }

    glm::ivec2 Sectors() const { return _sectorCount; }
    glm::ivec2 Size() const { return _sectorCount * SectorGrids::Side; } // in units

    bool Has(float x, float z) const { return Find(x, z).sector; } // false outside, where there is no sector
    float HeightAt(float x, float z) const;                        // 0 outside
    std::optional<glm::vec3> NormalAt(float x, float z) const;     // in scene axes, where x is reversed
    std::optional<float> WaterAt(float x, float z) const;          // height of its surface
    std::optional<uint8_t> CellAt(float x, float z) const;         // attributes
    bool IsAttrOn(float x, float z, AttrFlags flag) const;         // true outside, which is blocked
    bool IsBlocked(glm::ivec2 cell) const { return IsAttrOn(float(cell.x), float(cell.y), AttrFlags::Block); }

private:
    struct PositionInSector
    {
        const SectorGrids* sector = nullptr; // null outside
        float x = 0, z = 0;                  // from the sector's corner
    };
    PositionInSector Find(float x, float z) const;
    size_t IndexOf(glm::ivec2 sector) const { return size_t(sector.x + sector.y * _sectorCount.x); }

    glm::ivec2 _sectorCount{0};
    std::vector<Sector> _sectors; // row by row
};
}

template<> struct Platform::AssetReader<GameMain::SectorGrids>
{
    static constexpr std::string_view Kind = "sector";
    static std::unique_ptr<GameMain::SectorGrids> Read(AssetFile file)
    {
        return std::make_unique<GameMain::SectorGrids>(std::string_view(file.bytes));
    }
};
