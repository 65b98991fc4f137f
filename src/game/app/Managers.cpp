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
// A step of the start or the end of the application.
struct Step
{
    const std::string& (*managerName)();
    bool (*run)(); // false = nothing to do
};

template<class T> std::unique_ptr<T> owned; // the instance that lives as long as the application

template<class T> bool CreateManager()
{
    if (T::Instantiated()) return false;
    owned<T> = std::make_unique<T>();
    T::Create(*owned<T>);                                               // makes it the singleton's instance
    if constexpr (requires { owned<T>->Create(); }) owned<T>->Create(); // initialises it
    return true;
}
template<class T> bool ReleaseManager()
{
    const auto released = std::move(owned<T>);
    return released != nullptr;
}
template<class T> bool CreateForever()
{
    if (T::Instantiated()) return false;
    T::Create(*new T);
    return true;
}

template<class T> constexpr Step Made{&TypeName<T>, &CreateManager<T>};
template<class T> constexpr Step Released{&TypeName<T>, &ReleaseManager<T>};
// For managers that outlive the application and are never destroyed, as others may use them until the process ends.
template<class T> constexpr Step MadeForGood{&TypeName<T>, &CreateForever<T>};

constexpr Step CreationSteps[] = {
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

// The session ends first, so that no packet reaches a manager that is gone.
constexpr Step ReleaseSteps[] = {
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

// Runs all steps, and logs the managers that they have created or released.
void Run(std::string_view action, std::span<const Step> steps)
{
    std::string names;
    for (const Step& step : steps)
    {
        if (!step.run()) continue;
        const std::string& name = step.managerName(); // with its namespace, such as "GameMain.GameShop"
        names += " " + name.substr(name.rfind('.') + 1);
    }
    Platform::Log::Write(LogLevel::Info, fmt::format("{}:{}", action, names), "Application");
}
}

void Managers::Create() { Run("Made", CreationSteps); }
void Managers::Release() { Run("Released", ReleaseSteps); }
}
