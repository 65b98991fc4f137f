#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// The crafting window of an NPC, which the server calls a cube.
struct CubeEvents : Singleton<CubeEvents>
{
    EVENT_RAISED_BY(EventCubeOpen, CubeOpen, uint32_t /*npcId*/)
    EVENT_RAISED_BY(EventCubeClose, CubeClose)
    EVENT_RAISED_BY(EventCubeInfo, CubeInfo, uint32_t /*gold*/, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    EVENT_RAISED_BY(EventCubeSuccess, CubeSuccess, uint32_t /*itemId*/, uint32_t /*itemCount*/)
    EVENT_RAISED_BY(EventCubeFailed, CubeFailed)
    // `result` lists recipes or materials as text; CubeRecipes parses it.
    EVENT_RAISED_BY(EventCubeResult, CubeResult, uint32_t /*npcId*/, std::string /*result*/)
    EVENT_RAISED_BY(EventCubeMaterialInfo, CubeMaterialInfo, uint32_t /*requestStartIndex*/, uint32_t /*resultCount*/,
                    std::string /*result*/)
};
}
