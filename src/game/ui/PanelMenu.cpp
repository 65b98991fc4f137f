#include "ui/PanelMenu.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void PanelMenu::Created()
{
    SetClickActions(*_buttonHide, *this, {[this] { Close(); }});
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    if (!config.IsMallEnabled) _buttonMall->Host()->SetActive(false);
    if (!config.IsCollectionEnabled) _buttonCollection->Host()->SetActive(false);
}
}
