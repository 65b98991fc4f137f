#include "entities/CharacterManager.h"
#include "model/GameData.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "scenes/SceneMainUI.h"
#include "session/GameNetworkStream.h"
#include "session/GameRequests.h"
#include "ui/InputField.h"
#include "ui/PanelMenu.h"
#include "ui/PopupDialogs.h"
#include "webapi/ListCommands.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
#ifdef CORVANE_DEBUG
void ShowDebugField(MainWindows& main)
{
    const Ref<Object> debug = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/MainUI/Debug.xml"),
                                          main.GetCanvas(MainCanvas::Canvas));
    const Ref<InputField> input = debug->Find("Input")->Get<InputField>();
    SetClickActions(*debug->Find("Btn")->Get<Button>(), main,
                    {[input] { GameRequests::Instance().SendChatPacket(input->Value(), CHAT_TYPE_TALKING); }});
}
#else
void ShowDebugField(MainWindows&) {}
#endif
}

void SceneMainUI::InitializeUI()
{
    MainWindows& main = *_windows;
    _goAutoHunt->SetActive(API::RemoteConfig::Instance().GetCurrentServer().AutoHunt);
    _trLoadingImage->SetActive(true); // until the game begins

    main.OnButton("ButtonShow", [this] { ShowTopMenu(true); });
    main.OnButton("ButtonHide", [this] { ShowTopMenu(false); });
    ShowTopMenu(true);
    const Ref<Object> menu = main.GetCanvas(MainCanvas::Canvas)->Find("PanelMenu");
    main.OnButton("ButtonMenu", [menu] {
        menu->SetActive(true);
        menu->MoveLast(); // in front of the open windows
    });
    main.OnButton("PanelMenu/ButtonExit", [this] {
        if (!_isLoggingOut) Start(*this, LogOut());
    });
    main.OnButton("PanelMenu/ButtonMallStorage", [] { GameRequests::SendCommand("/click_mall"); });
    main.OnButton("PanelMenu/ButtonOfflineShop", [] { GameRequests::SendCommand("/showofflineshop"); });
    main.OnButton("ButtonShop", [] {
        GamePlayer& player = GamePlayer::Instance();
        if (const Ref<IGameEntity> shop = CharacterManager::Instance().GetShopEntity(player.GetReservedVID()))
            player.SendClickShopPacket(*shop);
    });
    main.OnButton("ButtonToggleAutoPlay", [this] { ToggleAutoPlay(true); });
    main.OnButton("ButtonToggleAutoPlayOff", [this] { ToggleAutoPlay(false); });
    main.OnButton("ButtonToggleEmoticon", [this] { _panelEmoticon->SetActive(!_panelEmoticon->Active()); });
    const auto hideEmoticons = [this] { _panelEmoticon->SetActive(false); };
    main.OnButton("ButtonEmoticonClose", hideEmoticons);
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, hideEmoticons);
    ShowDebugField(main);
    Start(*this, NoticeFetchRoutine());
    Start(*this, NoticeRoutine());
}

// ---- notices of the operators

Routine SceneMainUI::NoticeFetchRoutine()
{
    constexpr float Interval = 600; // seconds, also before the first request
    while (true)
    {
        co_await Seconds{Interval};
        Guard("SceneMainUI.NoticeFetchRoutine", [] { std::make_shared<API::NoticeService>()->Run(); });
    }
}

Routine SceneMainUI::NoticeRoutine()
{
    while (true)
    {
        co_await Seconds{1};
        GameData& data = GameData::Instance();
        ShowNotices(data.Notices, data.DictNoticeData);
    }
}

// Requests the link to the mall as soon as the player is in the world, then every ten minutes. Its token also
// identifies the player to the web services.
Routine SceneMainUI::FetchMallToken()
{
    constexpr float Interval = 600; // seconds
    while (true)
    {
        co_await Until{[] {
            const GameNetworkStream& session = GameNetworkStream::Instance();
            // IsStartGame(): the request to enter the map is still to be sent.
            return GamePlayer::Instance().GetMainActor() && !session.IsStartGame() && session.GetPhase() == Phase_Game;
        }};
        GameRequests::SendCommand("/in_game_mall");
        co_await Seconds{Interval};
    }
}

void SceneMainUI::ShowTopMenu(bool isShown)
{
    for (const char* button : {"ButtonCharacter", "ButtonGear", "ButtonQuest", "ButtonMessenger", "ButtonHide"})
        _windows->ShowButton("PanelMenuTop/" + std::string(button), isShown);
    _windows->ShowButton("ButtonShow", !isShown);
}
}
