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
    void SendRequest(const char* command);
    void ShowMessage(const std::string& message);
    void Close();

    static constexpr double _clickInterval = 1.5; // seconds
    // In seconds of Clock::Time().
    double _time = 0; // of the last countdown of _remainSec
    double _lastClickTime = 0;
    float _remainSec = 0;    // seconds until the message disappears
    bool _isWaiting = false; // ignores clicks for _clickInterval after a request
    Ref<Button> _buttonRestartHere, _buttonRestartTown;
    Ref<Object> _info;
    Ref<Label> _textInfo;
};

// Shown while the player is a soul. A beam of light marks the body, and the player revives after standing beside it for
// a moment.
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
    static void CreateFlyingLights(const IGameEntity& soul, const IGameEntity& body);
    void ShowReviveEffect(const glm::vec3* position); // null hides it

    uint32_t _mainActorVID = 0;
    float _time = 0;                      // seconds since the last flying lights
    float _reviveTime = 0;                // seconds that the soul has stood beside the body
    std::vector<Effect> _particleEffects; // mist around the soul
    Effect _reviveEffect;                 // while the soul stands beside the body
    Effect _beacon;                       // the beam of light
    Ref<Button> _buttonTown, _buttonHelp, _buttonHelpClose;
    Ref<Object> _panelHelp;
    Ref<PanelTimer> _panelTimer;
};
}
