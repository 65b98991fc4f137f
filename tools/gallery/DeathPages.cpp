#include "Pages.h"
#include "assets/Template.h"
#include "entities/CharacterManager.h"
#include "machine/Preferences.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/events/MessageEvents.h"
#include "scenes/PopupRevive.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"

using namespace GameMain;

namespace
{
template<class T> void Make()
{
    static T& made = *new T; // for as long as the gallery runs
    if (!T::Instantiated()) T::Create(made);
}

void Prepare()
{
    OpenGameData();
    Make<GameEventToUI>();
    Make<GameEventUIToUI>();
    Make<CharacterManager>();
    Make<MapManager>();
    Make<API::RemoteConfig>();
    CharacterManager::Instance().SetMainEntity(0, {}); // whoever another page has left
}
}

void BuildRevive(Ref<Object> page)
{
    Prepare();
    OpenScreen<PopupRevive>(page);
    MessageEvents::Instance().OnReceiveInfoMessage("You can restart here in 7 seconds.");
}

void BuildSoulWay(Ref<Object> page)
{
    Prepare();
    Preferences::Set("Help_Revive", 0);
    Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/MainUI/PopupReviveNew.xml"), page);
}

void BuildScreenEffects(Ref<Object>) { Prepare(); }
