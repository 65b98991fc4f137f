#pragma once

namespace GameMain
{
// Where somebody is in the two large dungeons, by his place on their maps; 0 between their rooms and on their edges.
struct MapUtil
{
    static int GetDevilTowerFloor(float x, float y); // 1 to 9
    static int GetDevilBase(float x, float y);       // 1 to 7, of the catacomb
};
}
