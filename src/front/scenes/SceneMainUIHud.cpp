#include "model/GamePlayer.h"
#include "scenes/SceneMainUI.h"
#include "session/GameRequests.h"
#include "ui/PanelMenu.h"
#include "ui/PopupDialogs.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void SceneMainUI::InitializeUI()
{
    MainWindows& main = *_windows;
    const auto toggle = [](const Ref<Object>& panel) { return [panel] { panel->SetActive(!panel->Active()); }; };
    const auto say = [](const char* command) { GameRequests::Instance().SendChatPacket(command, CHAT_TYPE_TALKING); };
    _goAutoHunt->SetActive(API::RemoteConfig::Instance().GetCurrentServer().AutoHunt);
    _trLoadingImage->SetActive(true); // until the game begins

    main.Button("ButtonShow", [this] { ShowTopMenu(true); });
    main.Button("ButtonHide", [this] { ShowTopMenu(false); });
    ShowTopMenu(true);
    const Ref<Object> menu = main.CanvasOf(MainCanvas::Canvas)->Find("PanelMenu");
    main.Button("ButtonMenu", [menu] { menu->SetActive(true); });
    main.Button("PanelMenu/ButtonExit", [say] {
        constexpr float Pause = 3; // seconds without talking to anybody
        say("/closeofflineshop");
        say("/logout");
        GamePlayer::Instance().SetNextInteractionTime(Pause);
    });
    main.Button("ButtonToggleAutoPlay", [this] { ToggleAutoPlay(true); });
    main.Button("ButtonToggleAutoPlayOff", [this] { ToggleAutoPlay(false); });
    main.Button("ButtonToggleEmoticon", toggle(_panelEmoticon));
    main.Button("ButtonEmoticonClose", [this] { _panelEmoticon->SetActive(false); });
}

void SceneMainUI::ShowTopMenu(bool isShown)
{
    for (const char* button : {"ButtonCharacter", "ButtonGear", "ButtonQuest", "ButtonMessenger", "ButtonHide"})
        _windows->ShowButton("PanelMenuTop/" + std::string(button), isShown);
    _windows->ShowButton("ButtonShow", !isShown);
}
}
