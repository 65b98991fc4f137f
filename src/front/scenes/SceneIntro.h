#pragma once
#include "app/ServerList.h"
#include "scenes/PopupWebView.h"
#include "sound/SoundSource.h"
#include "ui/InputField.h"
#include "ui/PanelModal.h"

namespace GameMain
{
// Everything between the start and the game: login, choice of a server, characters. One source file for each feature.
class SceneIntro final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/Intro";

    // ---- what all features use (SceneIntro.cpp)
    Routine FadeOut(ClickAction atEnd); // about a second each
    Routine FadeIn();
    Routine PlayBGM(std::string address);
    void GoBackToLogin();
    // Ends the running step: the message, and who was last here below it. Without a button it stays until we close it.
    void ShowPopupMessage(const std::string& message, bool disconnect, bool closeButton);

    // ---- region, server and channel (SceneIntroServers.cpp)
    void LoadFarmData();          // once, while the scene loads; sets _regions and _isEndDataLoading
    void OpenPopupSelectServer(); // not while _isProcess
    void RefreshSelectedServerText();
    // The channels of the server that the login screen has restored; it can be joined if serverSelected.
    void OnChannelCommandFinished2(const std::vector<std::shared_ptr<GameServerChannel>>& channels, bool serverSelected);

    void Created() override;

    void Widgets(auto&& bind)
    {
        bind("Login", _trLogin);
        bind("Login/LoginPanel/Content", _loginForm);
        bind("Login/LoginPanel/Content/Username", _inputLoginUsername);
        bind("Login/LoginPanel/Content/Password", _inputLoginPassword);
        bind("Login/LoginPanel/CurrentServer/TextServerName", _textServerName);
        bind("Login/LoginPanel/CurrentServer/Button", _buttonCurrentServer);
        bind("CharacterSelect", _trCharacterSelect);
        bind("CharacterSelect/Right", _characterDetails);
        bind("CharacterCreate", _trCharacterCreate);
        bind("EmpireSelect", _trEmpireSelect);
        bind("Popup", _popups);
        bind("Popup/ServerSelectPanel", _trPopupServer);
        bind("Popup/ServerSelectPanel/ImageBackground/ButtonClose", _buttonServerClose);
        bind("Popup/ServerSelectPanel/ImageBackground/ImageFrameServerRegion/Viewport/Content", _serverRegions);
        bind("Popup/ServerSelectPanel/ImageBackground/TextPreparing", _serverPreparing);
        bind("Popup/ServerSelectPanel/ImageBackground/ListView", _serverListView);
        bind("Popup/ServerSelectPanel/ImageBackground/ListView/Scroll View/Viewport/Content", _serverEntries);
        bind("Popup/ServerSelectPanel/ImageBackground/ListView/Display1/Scroll View/Viewport/Content", _serverChannels);
        bind("WebView", _popupWebView);
        bind("Fade", _trFade);
        bind("ResourcesLoad", _resourcesLoad);
        bind("Modal", _panelModal);
        bind("Sounds", _backgroundSource);
    }

private:
    bool _isEndLoading = false, _isEndDataLoading = false; // the scenes behind us are there; the regions are known
    bool _isProcess = false;                               // a step of the login or a change of the screen is running
    bool _isFading = false, _isLoginScreen = false, _isAutoLogin = false;
    RoutineHandle _iEnumerator;                            // the change of the screen; a new one stops it
    RoutineHandle _enumeratorSelectServer;                 // refreshes the channels
    std::vector<std::shared_ptr<GameRegion>> _regions;

    Ref<Object> _trLogin, _loginForm, _trCharacterSelect, _characterDetails, _trCharacterCreate, _trEmpireSelect;
    Ref<Object> _popups, _trPopupServer, _resourcesLoad;
    Ref<Group> _trFade;
    Ref<PanelModal> _panelModal;
    Ref<PopupWebView> _popupWebView;
    Ref<SoundSource> _backgroundSource;
    Ref<InputField> _inputLoginUsername, _inputLoginPassword;
    Ref<Label> _textServerName;
    Ref<Button> _buttonCurrentServer;

    // ---- region, server and channel
    void OnClickClosePopupSelectServer();
    void SetServerPopupRegionLists();
    void DisplayServerPreparingMessage(bool display); // in place of servers and channels
    void OnValueChangedToggleRegion(bool isOn, const std::shared_ptr<GameRegion>& region, Label& label);
    void SetServerPopupGroupLists(const GameRegion& region);
    void ShowServer(size_t index, const std::shared_ptr<GameServer>& server);
    Ref<Object> FindServerToChoose(const GameRegion& region) const;
    std::shared_ptr<GameServer> GetGameServer(int32_t id) const; // of any region; none without one
    void ChooseServer(std::shared_ptr<GameServer> server);
    Routine RefreshChannelRoutine();
    void SetServerPopupServerList(); // asks for the channels
    void RefreshChannels(const GameServer& server);
    void OnClickSelectServer(std::shared_ptr<GameServerChannel> channel);

    Ref<Object> _serverRegions, _serverPreparing, _serverListView, _serverEntries, _serverChannels;
    Ref<Button> _buttonServerClose;
};
}
