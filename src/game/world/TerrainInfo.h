#pragma once
#include "map/SectorGrids.h"

namespace GameMain
{
// The sizes of a sector's grids under their old names, in cells unless noted. X and Y sizes are equal.
struct TerrainInfo
{
    // Units
    static constexpr int TERRAIN_XSIZE_IN_METER = SectorGrids::Side, TERRAIN_YSIZE_IN_METER = SectorGrids::Side;
    static constexpr int TERRAIN_XSIZE = TERRAIN_XSIZE_IN_METER * 100, TERRAIN_YSIZE = TERRAIN_XSIZE; // hundredths

    static constexpr int CELLSCALE_IN_METER = 2, HALF_CELLSCALE_IN_METER = 1; // between two heights
    static constexpr int CELLSCALE = 200, HALF_CELLSCALE = 100;               // the same in hundredths
    static constexpr int XSIZE = 128, YSIZE = 128, TERRAIN_SIZE = 128;
    static constexpr int HEIGHTMAP_XSIZE = 129, HEIGHTMAP_YSIZE = 129;
    // With a border of one height on each side.
    static constexpr int HEIGHTMAP_RAW_XSIZE = SectorGrids::HeightsPerRow,
                         HEIGHTMAP_RAW_YSIZE = SectorGrids::HeightsPerRow;
    static constexpr int HEIGHT_TILE_XRATIO = 2, HEIGHT_TILE_YRATIO = 2;

    static constexpr int ATTRMAP_XSIZE = SectorGrids::Side, ATTRMAP_YSIZE = SectorGrids::Side;
    static constexpr int WATERMAP_XSIZE = SectorGrids::WaterCellsPerRow, WATERMAP_YSIZE = SectorGrids::WaterCellsPerRow;
    static constexpr int MAX_WATER_NUM = 255;

    // Sizes of grids that only old maps have.
    static constexpr int TILEMAP_XSIZE = 256, TILEMAP_YSIZE = 256, TILEMAP_RAW_XSIZE = 258, TILEMAP_RAW_YSIZE = 258;
    static constexpr int SPLATALPHA_RAW_XSIZE = 258, SPLATALPHA_RAW_YSIZE = 258, SPLATALPHA_ZCOUNT = 7;
    static constexpr int SHADOWMAP_XSIZE = 256, SHADOWMAP_YSIZE = 256, NORMALMAP_XSIZE = 129, NORMALMAP_YSIZE = 129;
    static constexpr int TERRAIN_PATCHSIZE = 16, TERRAIN_PATCHCOUNT = 8, PATCH_TILE_XSIZE = 32, PATCH_TILE_YSIZE = 32;
    static constexpr int MAXTERRAINTEXTURES = 256, ATTRMAP_ZCOUNT = 8, WATER_QUALITY = 1;
};
}
