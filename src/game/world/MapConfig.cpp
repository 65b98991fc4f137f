#include "world/MapConfig.h"
#include "runtime/Numbers.h"
#include "world/MapManager.h"

namespace GameMain
{
void MapConfig::Started()
{
    Initialize();
    MapManager::Instance().SetMap(*this);
}

void MapConfig::Initialize()
{
    const auto grids = std::make_shared<MapGrids>(glm::ivec2(Truncate<int32_t>(Size.x), Truncate<int32_t>(Size.y)));
    const glm::ivec2 sectors = grids->Sectors();
    _terrains.resize(size_t(sectors.x * sectors.y));
    for (int x = 0; x < sectors.x; ++x)
        for (int y = 0; y < sectors.y; ++y)
        {
            const std::string name = fmt::format("{:06}", x * 1000 + y);
            const Ref<Object> part = Host()->Find(name);
            const Ref<MapHeight> heights = part ? part->Get<MapHeight>() : nullptr;
            if (!heights || !heights->Sector) continue;
            grids->Put({x, y}, heights->Sector.Share());
            _terrains[size_t(x + y * sectors.x)] = std::make_unique<MapTerrain>(name, heights->Sector.Share());
        }
    _grids = grids;
}
}
