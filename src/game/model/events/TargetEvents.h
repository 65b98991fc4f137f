#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
class IGameEntity;
class EntityHUD;

// Characters in view, and the target board, which shows the player's target.
struct TargetEvents : Singleton<TargetEvents>
{
    // The HUD of an entity is the plate with its name.
    DelegateR<Ref<EntityHUD>, Ref<IGameEntity>> EventCreateEntityHUD;
    Ref<EntityHUD> CreateEntityHUD(Ref<IGameEntity> entity) const { return EventCreateEntityHUD(entity); }
    EVENT_RAISED_BY(EventDeleteEntityHUD, DeleteEntityHUD, int32_t /*actorIdOrVid*/)
    EVENT_RAISED_BY(EventCloseTargetBoardIfDifferent, CloseTargetBoardIfDifferent, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventSetHPTargetBoard, SetHPTargetBoard, uint32_t /*vid*/, uint8_t /*percent*/)
    EVENT_RAISED_BY(EventCloseTargetBoard, CloseTargetBoard)
    EVENT_RAISED_BY(EventRefreshTargetBoardByVID, RefreshTargetBoardByVID, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventRefreshTargetBoardByName, RefreshTargetBoardByName, std::string /*name*/)
    EVENT_RAISED_BY(EventOnEntityCreate, OnEntityCreate, Ref<IGameEntity> /*entity*/)
    EVENT_RAISED_BY(EventOnEntityDestroy, OnEntityDestroy, Ref<IGameEntity> /*entity*/)
    // The player has tapped another player or a building.
    EVENT_RAISED_BY(EventPCTargetBoard, SetPCTargetBoard, uint32_t /*vid*/, std::string /*name*/)
};
}
