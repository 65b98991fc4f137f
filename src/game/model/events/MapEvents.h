#pragma once
#include "core/BusEvent.h"
#include <glm/vec2.hpp>

namespace GameMain
{
// Marks on minimap and atlas.
struct MapEvents : Singleton<MapEvents>
{
    BUS_EVENT(EventOnMinimapTargetCreate, OnMinimapTargetCreate, uint32_t /*id*/, std::string /*targetName*/,
              uint32_t /*vid*/)
    BUS_EVENT(EventOnMinimapTargetDelete, OnMinimapTargetDelete, uint32_t /*id*/)
    BUS_EVENT(EventOnMinimapTargetUpdate, OnMinimapTargetUpdate, uint32_t /*id*/, glm::vec2 /*position*/)
    BUS_EVENT(EventAtlasMarkRegister, OnAtlasMarkRegister, uint8_t /*type*/, uint32_t /*id*/, float /*x*/, float /*y*/)
    BUS_EVENT(EventAtlasMarkClear, OnAtlasMarkClear)
    BUS_EVENT(EventNPCListReceived, OnNPCListReceived)
};
}
