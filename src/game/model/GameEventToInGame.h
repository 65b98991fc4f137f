#pragma once
#include "core/BusEvent.h"
#include "core/Singleton.h"

namespace GameMain
{
// Events from the screens and the loading process to the game world.
class GameEventToInGame : public Singleton<GameEventToInGame>
{
public:
    EVENT_RAISED_BY(EventMyCharacterLogin, OnMyCharacterLogin, int32_t /*x*/, int32_t /*y*/)
    EVENT_RAISED_BY(EventMyCharacterDataReceived, OnMyCharacterDataReceived, Ref<Object> /*model*/)
    EVENT_RAISED_BY(EventQualityChange, OnQualityChange, int32_t /*quality*/)

    void OnEventLoadingUIComplete() const {} // called when the loading panel has finished; has no listeners
};
}
