#pragma once
#include "core/BusEvent.h"
#include <glm/vec2.hpp>

namespace GameMain
{
// Marks on minimap and atlas. Positions are in map units: global ones for targets, but for atlas marks from the map's
// corner.
struct MapEvents : Singleton<MapEvents>
{
    EVENT_RAISED_BY(EventOnMinimapTargetCreate, OnMinimapTargetCreate, uint32_t /*id*/, std::string /*targetName*/,
                    uint32_t /*vid*/)
    EVENT_RAISED_BY(EventOnMinimapTargetDelete, OnMinimapTargetDelete, uint32_t /*id*/)
    EVENT_RAISED_BY(EventOnMinimapTargetUpdate, OnMinimapTargetUpdate, uint32_t /*id*/, glm::vec2 /*position*/)
    EVENT_RAISED_BY(EventAtlasMarkRegister, OnAtlasMarkRegister, uint8_t /*EnumActorType*/, uint32_t /*npcId*/,
                    float /*x*/, float /*y*/)
    EVENT_RAISED_BY(EventAtlasMarkClear, OnAtlasMarkClear)
    EVENT_RAISED_BY(EventNPCListReceived, OnNPCListReceived)
};
}
