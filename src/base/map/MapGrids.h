#pragma once
#include "assets/Asset.h"
#include "core/Namespaces.h"
#include "map/SectorGrids.h"
#include <glm/vec2.hpp>
#include <optional>

namespace GameMain
{
// Bits of a cell. Values from 16 on mean an area: its number times 16.
enum class AttrFlags : uint8_t { None = 0, Block = 1, Water = 2, BanPK = 4 };
inline bool HasAttr(uint8_t cell, AttrFlags flag)
{
    const uint8_t wanted = uint8_t(flag);
    return wanted < 16 ? cell & wanted : cell / 16 == wanted / 16;
}

// The sectors of a map, with look-ups by position: x, z in units from the map's corner. Positions without a sector are
// blocked. A loaded map never changes, so any thread may read it while it holds a shared pointer.
class MapGrids
{
public:
    using Sector = std::shared_ptr<const SectorGrids>;
    static constexpr int MostSectors = 255;

    MapGrids() = default;
    explicit MapGrids(glm::ivec2 sectors); // throws if there are too many
    void Put(glm::ivec2 place, Sector sector) { _sectors.at(size_t(place.x + place.y * _count.x)) = std::move(sector); }

    glm::ivec2 Sectors() const { return _count; }
    glm::ivec2 Size() const { return _count * SectorGrids::Side; } // in units, which are cells, too
    const Sector& SectorOf(glm::ivec2 place) const { return _sectors[size_t(place.x + place.y * _count.x)]; }

    bool Has(float x, float z) const { return At(x, z).sector; }
    float HeightAt(float x, float z) const;                    // 0 outside
    std::optional<glm::vec3> NormalAt(float x, float z) const; // in scene axes, where x is reversed
    std::optional<float> WaterAt(float x, float z) const;      // height of its surface
    std::optional<uint8_t> CellAt(float x, float z) const;
    bool IsAttrOn(float x, float z, AttrFlags flag) const; // true outside
    bool IsBlocked(glm::ivec2 cell) const { return IsAttrOn(float(cell.x), float(cell.y), AttrFlags::Block); }

private:
    struct Spot
    {
        const SectorGrids* sector = nullptr; // null outside
        float x = 0, z = 0;                  // from the sector's corner
    };
    Spot At(float x, float z) const;

    glm::ivec2 _count{0};
    std::vector<Sector> _sectors;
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
