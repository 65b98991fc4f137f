#pragma once
#include "effects/IParticleEffect.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
class IGameEntity;

// Asks who has died, and has no room for his soul, where he wants to go on.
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
    double _time = 0, _lastClickTime = 0; // of the game
    float _remainSec = 0;                 // until the message goes
    bool _isWaiting = false;
    Ref<Button> _buttonRestartHere, _buttonRestartTown;
    Ref<Object> _info;
    Ref<Label> _textInfo;
};

// While a soul walks: a light shows where its body lies, and who stands beside that for a moment lives again.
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
    void ShowReviving(const glm::vec3* place); // none: he isn't near enough

    uint32_t _mainActorVID = 0;
    float _time = 0, _reviveTime = 0; // since the last flights; beside the body
    std::vector<Effect> _particleEffects;
    Effect _reviveEffect, _beacon;
    Ref<Button> _buttonTown, _buttonHelp, _buttonHelpClose;
    Ref<Object> _panelHelp;
    Ref<PanelTimer> _panelTimer;
};
}
