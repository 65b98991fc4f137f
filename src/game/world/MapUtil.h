#pragma once

namespace GameMain
{
// Return the number of the room at a position on the maps of the two large dungeons; 0 between rooms and on their
// edges. Positions are units from the corner of the map.
struct MapUtil
{
    static int GetDevilTowerFloor(float x, float y); // 1 to 9
    static int GetDevilBase(float x, float y);       // 1 to 7, of the catacomb
};
}
