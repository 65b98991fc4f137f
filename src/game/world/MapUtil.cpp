#include "world/MapUtil.h"
#include <algorithm>
#include <span>

namespace GameMain
{
namespace
{
struct Room
{
    float left, right, top, bottom;
};

// Where rooms overlap, the first one counts.
constexpr Room TowerFloors[] = {
    {100, 250, 580, 720}, {100, 250, 350, 500}, {100, 250, 100, 250}, {350, 435, 610, 705}, {350, 435, 380, 480},
    {140, 435, 140, 245}, {560, 680, 600, 730}, {560, 680, 380, 490}, {560, 680, 130, 230},
};
constexpr Room CatacombAreas[] = {
    {30, 450, 45, 450},    {540, 1000, 39, 462},   {1048, 1455, 35, 458}, {31, 564, 541, 1058},
    {650, 1050, 540, 955}, {1175, 1420, 576, 810}, {50, 150, 1049, 1220},
};

int FindRoom(std::span<const Room> rooms, float x, float y) // 1 = the first one; 0 = none
{
    const auto found = std::ranges::find_if(
        rooms, [&](const Room& room) { return x > room.left && x < room.right && y > room.top && y < room.bottom; });
    return found == rooms.end() ? 0 : int(found - rooms.begin()) + 1;
}
}

int MapUtil::GetDevilTowerFloor(float x, float y) { return FindRoom(TowerFloors, x, y); }
int MapUtil::GetDevilBase(float x, float y) { return FindRoom(CatacombAreas, x, y); }
}
