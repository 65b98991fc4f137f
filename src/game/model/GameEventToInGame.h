#pragma once
#include "core/BusEvent.h"
#include "core/Singleton.h"

namespace GameMain
{
// What screens and loading tell the world.
class GameEventToInGame : public Singleton<GameEventToInGame>
{
public:
    BUS_EVENT(EventMyCharacterLogin, OnMyCharacterLogin, int32_t /*x*/, int32_t /*y*/)
    BUS_EVENT(EventMyCharacterDataReceived, OnMyCharacterDataReceived, Ref<Object> /*model*/)
    BUS_EVENT(EventQualityChange, OnQualityChange, int32_t /*quality*/)

    void OnEventLoadingUIComplete() const {} // the loading panel has finished; nobody needs to know
};
}
