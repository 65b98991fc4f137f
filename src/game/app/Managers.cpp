#include "app/Managers.h"
#include "app/GameDebug.h"
#include "app/GameSetting.h"
#include "app/NotificationManager.h"
#include "app/TouchInfo.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "model/EventManager.h"
#include "model/GameChat.h"
#include "model/GameCollection.h"
#include "model/GameData.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameItem.h"
#include "model/GameMail.h"
#include "model/GameMessenger.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/GameQuest.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/GameSkill.h"
#include "model/QuestTrackManager.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "ui/popup/UIData.h"
#include "world/GameSceneManager.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
struct Manager
{
    const std::string& (*name)();
    bool (*act)(); // false = nothing to do
};

template<class T> std::unique_ptr<T> made;
template<class T>
constexpr Manager Made{&TypeName<T>, [] {
                           if (T::Instantiated()) return false;
                           made<T> = std::make_unique<T>();
                           T::Create(*made<T>);
                           if constexpr (requires { made<T>->Create(); }) made<T>->Create();
                           return true;
                       }};
template<class T>
constexpr Manager Released{&TypeName<T>, [] {
                               const auto old = std::move(made<T>);
                               return old != nullptr;
                           }};

// For managers that outlive the application and are never destroyed, as others may use them until the process ends.
template<class T>
constexpr Manager MadeForGood{&TypeName<T>, [] {
                                  if (T::Instantiated()) return false;
                                  T::Create(*new T);
                                  return true;
                              }};

// In the order of creation.
constexpr Manager Creation[] = {
    Made<GameDebug>,
    Made<MapManager>,
    Made<CharacterManager>,
    Made<Timer>,
    Made<GamePlayer>,
    Made<NotificationManager>,
    Made<GameSkill>,
    Made<GameItem>,
    Made<GamePlayerEventHandler>,
    Made<AccountConnector>,
    Made<GameNetworkStream>,
    Made<EventManager>,
    Made<GameSceneManager>,
    Made<GameEventUIToUI>,
    Made<GameEventToInGame>,
    Made<GameEventToUI>,
    Made<UIData>,
    MadeForGood<GameGuild>,
    Made<GameMail>,
    MadeForGood<GameMessenger>,
    MadeForGood<GameData>,
    Made<GameChat>,
    Made<GameShop>,
    Made<GameSafeBox>,
    Made<GameExchange>,
    Made<GameCollection>,
    Made<TouchInfo>,
    Made<GameOfflineShop>,
    Made<GameQuest>,
    Made<GameSetting>,
    Made<QuestTrackManager>,
};

constexpr Manager Ending[] = {
    Released<AccountConnector>,
    Released<GameNetworkStream>,
    Released<GamePlayerEventHandler>,
    Released<GamePlayer>,
    Released<GameItem>,
    Released<Timer>,
    Released<MapManager>,
    Released<NotificationManager>,
    Released<CharacterManager>,
    Released<GameDebug>,
    Released<GameSkill>,
    Released<EventManager>,
    Released<GameSceneManager>,
    Released<GameEventUIToUI>,
    Released<GameEventToUI>,
    Released<GameEventToInGame>,
    Released<UIData>,
    Released<GameChat>,
    Released<GameMail>,
    Released<GameShop>,
    Released<GameSafeBox>,
    Released<GameExchange>,
    Released<GameCollection>,
    Released<TouchInfo>,
    Released<GameOfflineShop>,
    Released<GameQuest>,
    Released<GameSetting>,
    Released<QuestTrackManager>,
};

void Run(std::string_view what, std::span<const Manager> managers)
{
    std::string names;
    for (const Manager& manager : managers)
        if (manager.act()) names += " " + manager.name().substr(manager.name().rfind('.') + 1);
    Platform::Log::Write(LogLevel::Info, fmt::format("{}:{}", what, names), "Application");
}
}

void Managers::Create() { Run("Made", Creation); }
void Managers::Release() { Run("Released", Ending); }
}
