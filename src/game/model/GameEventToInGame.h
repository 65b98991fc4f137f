#pragma once
#include "core/BusEvent.h"
#include "core/Singleton.h"

namespace GameMain
{
// Events for the arrival of the player's character on a map, and for the graphics quality.
class GameEventToInGame : public Singleton<GameEventToInGame>
{
public:
    // Before the map loads. The position is a global one, as on the server.
    EVENT_RAISED_BY(EventMyCharacterLogin, OnMyCharacterLogin, int32_t /*x*/, int32_t /*y*/)
    EVENT_RAISED_BY(EventMyCharacterDataReceived, OnMyCharacterDataReceived, Ref<Object> /*model*/)
    EVENT_RAISED_BY(EventQualityChange, OnQualityChange, int32_t /*quality*/)

    void OnEventLoadingUIComplete() const {} // called when the loading panel has finished; has no listeners
};
}
