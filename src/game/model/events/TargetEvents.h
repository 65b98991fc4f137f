#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
class IGameEntity;
class EntityHUD;

// Characters in view, and the player's target.
struct TargetEvents : Singleton<TargetEvents>
{
    DelegateR<Ref<EntityHUD>, Ref<IGameEntity>> EventCreateEntityHUD;
    Ref<EntityHUD> CreateEntityHUD(Ref<IGameEntity> entity) const { return EventCreateEntityHUD(entity); }
    BUS_EVENT(EventDeleteEntityHUD, DeleteEntityHUD, int32_t /*vid*/)
    BUS_EVENT(EventCloseTargetBoardIfDifferent, CloseTargetBoardIfDifferent, uint32_t /*vid*/)
    BUS_EVENT(EventSetHPTargetBoard, SetHPTargetBoard, uint32_t /*vid*/, uint8_t /*percent*/)
    BUS_EVENT(EventCloseTargetBoard, CloseTargetBoard)
    BUS_EVENT(EventRefreshTargetBoardByVID, RefreshTargetBoardByVID, uint32_t /*vid*/)
    BUS_EVENT(EventRefreshTargetBoardByName, RefreshTargetBoardByName, std::string /*name*/)
    BUS_EVENT(EventOnEntityCreate, OnEntityCreate, Ref<IGameEntity> /*entity*/)
    BUS_EVENT(EventOnEntityDestroy, OnEntityDestroy, Ref<IGameEntity> /*entity*/)
    BUS_EVENT(EventPCTargetBoard, SetPCTargetBoard, uint32_t /*vid*/, std::string /*name*/)
};
}
