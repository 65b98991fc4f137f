#pragma once
#include "model/Phases.h"
#include "runtime/Routine.h"
#include "scenes/AutoPotions.h"
#include "scenes/MainWindows.h"
#include "scenes/PopupRevive.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
class IGameEntity;

// The scene of the running game, from the selected character to the return to the login. Its windows belong to
// MainWindows. Each feature has its own source file.
class SceneMainUI final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/MainUI";

    void Created() override;
    void Started() override;
    void Update(float dt) override;
    void Destroyed() override;

    // ---- auto-hunt (SceneMainUIFrame.cpp)
    void ToggleAutoPlay(bool isActive); // can't be switched on again for AutoPlayCooltime seconds

    // ---- main canvas (SceneMainUI.cpp), which is off while the player is dead
    void ToggleMainUI(bool isOn);

    // ---- death (SceneMainUIDeath.cpp)

    // Returns the farthest point with a free path to the body; the body's position if there is none.
    static glm::vec3 GetSoulPosition(const IGameEntity& entity);
    void OpenPopupRevive(); // for a player without room for a soul

    void Widgets(auto&& bind)
    {
        bind(".", _windows);
        bind("CanvasTouch/Controls", _touchController);
        bind("CanvasHud/AutoHunt", _goAutoHunt);
        bind("CanvasHud/AutoHunt/ButtonToggleAutoPlay", _goAutoHuntStart);
        bind("CanvasHud/AutoHunt/ButtonToggleAutoPlayOff", _goAutoHuntEnd);
        bind("CanvasHud/AutoHunt/Cooling", _imageCooltime);
        bind("CanvasHud/AutoHunt/Cooling/Seconds", _textCooltime);
        bind("CanvasHud/Near/ButtonShop", _buttonShop);
        bind("CanvasHud/Near/ButtonGuildBuilding", _buttonBuild);
        bind("CanvasHud/Near/ButtonGuildBuildingDestroy", _buttonTearDown);
        bind("CanvasHud/ButtonAutoTarget", _buttonsWithoutAutoPlay[0]);
        bind("CanvasHud/ButtonAutoPick", _buttonsWithoutAutoPlay[1]);
        bind("CanvasHud/ButtonHorse", _buttonsWithoutAutoPlay[2]);
        bind("Canvas/PanelMenu/Window/TextServerName", _textServerName);
        bind("Canvas/Place/TextMapName", _textMapName);
        bind("Canvas/Layout/RightTop/PanelMenuTop/ButtonCharacter/BadgeRaiseStat", _goRaiseStat);
        bind("Canvas/Layout/RightTop/PanelMenuTop/ButtonCharacter/BadgeRaiseSkill", _goRaiseSkill);
        bind("Canvas/Layout/RightTop/PanelMenuSide/ButtonAlignment", _goAlignment);
        bind("Canvas/Layout/RightTop/PanelMenuTop/ButtonNotification/BadgeNotification", _goNotificationBadge);
        bind("Canvas/Layout/Hands/LeftBottom/ButtonChat/BadgeWhisper", _goWhisperBadge);
        bind("Canvas/PanelEmoticon", _panelEmoticon);
        bind("CanvasDeath/Layout/PopupRevive", _popupReviveNew);
        bind("CanvasLoading/PanelLoading", _trLoadingImage);
        bind("Canvas3/Loading", _goLoading);
        bind("Canvas3/Lost", _popupConnectionLost);
    }

private:
    // ---- start, settings, end (SceneMainUI.cpp)
    void ListenToSettings();
    void OnSettingViewRange(int32_t range);
    void OnSettingViewRangeShop(int32_t range);
    void OnQualityChanged(int32_t level);

    void RegisterEventHandlers(); // SceneMainUIEvents.cpp

    // ---- buttons (SceneMainUIHud.cpp)
    void InitializeUI();
    void ShowTopMenu(bool isShown); // false: only the button that shows the menu again
    Routine NoticeFetchRoutine();   // requests the operators' notices regularly
    Routine NoticeRoutine();        // shows them when they are due
    Routine FetchMallToken();

    // ---- phases, map changes (SceneMainUIPhases.cpp)
    void OnMyCharacterLogin();
    void OnMyCharacterDataReceived(const Ref<Object>& model);
    void OnEventPhaseChanged(EnumPhaseNetwork phase);
    void OnGamePhase();
    void OnLoadingPhase();
    Routine HideLoadingImage(); // as soon as the player's character is visible
    void OnEventWarp();
    void OnEventOnMapEnter();
    void OnEventLoadingShow();
    void OnEventLoadingHide();
    void ShowServerName();
    static void SelectCharacter(); // on the next server
    Routine ShowLoadingSign();

    // ---- return to the login (SceneMainUIReturn.cpp)
    Routine EndGameAfterTimeout(); // treats a map change that takes too long as a lost connection
    void OnEventDisconnect(bool isRemote);
    void EndGame(std::string_view reason); // reason: key of the message; empty = no message
    Routine LogOut();
    void ReturnToLogin();
    Routine Disconnected();         // removes what belongs to the game and loads the scene with the login
    static void ClearAccountData(); // otherwise the next account would see this one's friends and quests

    // ---- death (SceneMainUIDeath.cpp)
    void OnEventGameOver();
    void OnEventCloseRestartWindow();
    Routine SpawnSoul();
    void ReturnToBody(); // ends the soul, or keeps it from appearing; the player controls the body again

    // ---- each frame (SceneMainUIFrame.cpp)
    static constexpr double AutoPlayCooltime = 5;    // seconds
    void LimitSoulDistance(IGameEntity& soul) const; // puts a soul that is too far away back to where it appeared
    void UpdateContextButtons() const; // for the guild's land, and for the shop or building that the player has touched
    void UpdateBadges(double now);
    void UpdateAutoPlayButtons() const;
    void UpdateCooldown(float dt);

    Ref<MainWindows> _windows;
    Ref<Object> _touchController, _goAutoHunt, _goAutoHuntStart, _goAutoHuntEnd, _buttonShop, _buttonBuild,
        _buttonTearDown, _panelEmoticon, _trLoadingImage, _goLoading, _popupConnectionLost;
    Ref<Object> _goRaiseStat, _goRaiseSkill, _goAlignment, _goNotificationBadge, _goWhisperBadge;
    std::array<Ref<Button>, 3> _buttonsWithoutAutoPlay; // disabled during auto-hunt
    Ref<Image> _imageCooltime;
    Ref<Label> _textCooltime, _textServerName, _textMapName;
    Ref<PopupReviveNew> _popupReviveNew; // while the player is a soul
    Ref<PopupRevive> _trPopupRevive;     // for a dead player without room for a soul; null while closed
    RoutineHandle _enumeratorLoading;    // ShowLoadingSign()
    RoutineHandle _phaseTimeout;         // EndGameAfterTimeout()
    RoutineHandle _enumeratorFetchMallToken;
    RoutineHandle _soulAppearance;  // SpawnSoul()
    RoutineHandle _loadingImageEnd; // HideLoadingImage()
    bool disconnected = false;      // EndGame() has run
    bool _isReturning = false;      // the scene with the login is loading
    bool _isNewMap = false;         // the camera hasn't shown the player's character on this map yet
    bool _resumesAutoHunt = false;  // auto-hunt continues in the next land
    bool _isLoggingOut = false;     // the player is logging out, so a disconnect is no error

    uint32_t _tempMainActorId = 0; // VID of the body while the player is a soul; 0 = no soul
    AutoPotions _potions;
    glm::vec3 _tempSoulSpawnPosition{0};
    // In seconds of Clock::RealTime().
    double _statUpdateTime = 0, _whisperUpdateTime = 0; // next updates of the badges
    double _autoPlayLastClickTime = 0;                  // when the player switched auto-hunt off; 0 = no cooldown
    float _autoPlayUpdateTime = 0;                      // seconds since the last update of the auto-hunt buttons
};
}
