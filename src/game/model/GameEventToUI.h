#pragma once
#include "model/events/CharacterEvents.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/CubeEvents.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/FishingEvents.h"
#include "model/events/GuildEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/MapEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/MessengerEvents.h"
#include "model/events/PartyEvents.h"
#include "model/events/QuestEvents.h"
#include "model/events/SceneEvents.h"
#include "model/events/ShopEvents.h"
#include "model/events/StorageEvents.h"
#include "model/events/TargetEvents.h"

namespace GameMain
{
// Events from the model to the screens. A screen subscribes with itself as owner and redraws on an event. To
// change something, it sends a request to the server.
class GameEventToUI
    : public EventBus<GameEventToUI, SceneEvents, GuildEvents, FishingEvents, CharacterEvents, TargetEvents,
                      MessageEvents, ItemEvents, MapEvents, ShopEvents, QuestEvents, StorageEvents, ConnectionEvents,
                      ExchangeEvents, PartyEvents, CubeEvents, MessengerEvents>
{
};
}
