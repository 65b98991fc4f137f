#pragma once
#include "effects/IParticleEffect.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
class IGameEntity;

// Asks a dead player where to revive, if there is no room for a soul to walk.
class PopupRevive final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PopupRevive";

    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind("Dialog/Content/Info", _info);
        bind("Dialog/Content/Info/Text", _textInfo);
        bind("Dialog/Content/Buttons/ButtonRestartHere", _buttonRestartHere);
        bind("Dialog/Content/Buttons/ButtonRestartTown", _buttonRestartTown);
    }

private:
    void Ask(const char* command);
    void Inform(const std::string& message);
    void Close();

    static constexpr double _clickInterval = 1.5;
    double _time = 0, _lastClickTime = 0; // in seconds of Clock::Time()
    float _remainSec = 0;                 // seconds until the message disappears
    bool _isWaiting = false;
    Ref<Button> _buttonRestartHere, _buttonRestartTown;
    Ref<Object> _info;
    Ref<Label> _textInfo;
};

// Shown while the player is a soul. A beam of light marks the body, and standing beside it for a moment revives the
// player.
class PopupReviveNew final : public Component
{
public:
    void SetMainActorVID(uint32_t vid) { _mainActorVID = vid; } // of the body

    void Created() override;
    void Activated() override;
    void Update(float dt) override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("ButtonTown", _buttonTown);
        bind("ButtonHelp", _buttonHelp);
        bind("PanelHelp", _panelHelp);
        bind("PanelHelp/Close", _buttonHelpClose);
        bind("PanelTimer", _panelTimer);
    }

private:
    using Effect = Ref<IParticleEffect>;
    static void SendFlights(const IGameEntity& soul, const IGameEntity& body);
    void ShowReviving(const glm::vec3* place); // null = not near the body

    uint32_t _mainActorVID = 0;
    float _time = 0, _reviveTime = 0; // seconds since the last flights; seconds beside the body
    std::vector<Effect> _particleEffects;
    Effect _reviveEffect, _beacon;
    Ref<Button> _buttonTown, _buttonHelp, _buttonHelpClose;
    Ref<Object> _panelHelp;
    Ref<PanelTimer> _panelTimer;
};
}
