#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Crafting.
struct CubeEvents : Singleton<CubeEvents>
{
    BUS_EVENT(EventCubeOpen, CubeOpen, uint32_t /*npcId*/)
    BUS_EVENT(EventCubeClose, CubeClose)
    BUS_EVENT(EventCubeInfo, CubeInfo, uint32_t /*gold*/, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    BUS_EVENT(EventCubeSuccess, CubeSuccess, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    BUS_EVENT(EventCubeFailed, CubeFailed)
    BUS_EVENT(EventCubeResult, CubeResult, uint32_t /*npcId*/, std::string /*result*/)
    BUS_EVENT(EventCubeMaterialInfo, CubeMaterialInfo, uint32_t /*requestStartIndex*/, uint32_t /*resultCount*/,
              std::string /*result*/)
};
}
