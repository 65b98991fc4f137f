#pragma once
#include "core/Namespaces.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The filled fraction of a bar, which moves to a new value within half a second.
class AnimatedFraction
{
public:
    void MoveTo(float target); // starts from the current value, also during another movement
    void Set(float value)      // at once
    {
        _start = _target = value;
        _elapsed = Duration;
    }
    float Step(float dt); // advances the movement by `dt` seconds and returns the new value
    float Value() const;

private:
    static constexpr float Duration = 0.5f; // seconds
    float _start = 0, _target = 0, _elapsed = Duration;
};

// The state of the player's character in the HUD: face, name, level, health (HP), spirit (SP) and stamina (ST). The
// bars of HP and SP have a second one behind them, which shows how far a potion will fill them.
class PanelMyCharacterInfo final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelMyCharacterInfo";

    void ResetAll(); // empties the bars
    void RefreshAll();
    void SetHP(int64_t current, int64_t recovery, int64_t maximum) { _hp.Set(current, recovery, maximum); }
    void SetSP(int64_t current, int64_t recovery, int64_t maximum);
    void SetST(int64_t current, int64_t maximum) { _stamina.Set(current, 0, maximum); }

    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind("Face/Picture", _imgFace);
        bind("Name", _textName);
        bind("Level", _textLevel);
        bind("HP", _hp.Widget);
        bind("SP", _sp.Widget);
        bind("SP/Text", _textSP);
        bind("Stamina", _stamina.Widget);
    }

private:
    struct Bar
    {
        void Set(int64_t current, int64_t recovery, int64_t maximum); // does nothing without a maximum
        Ref<ProgressBar> Widget;
        AnimatedFraction Current, AfterRecovery; // AfterRecovery: 0 = nothing to recover
    };
    void RefreshHp();
    void RefreshSp();
    void RefreshStamina();
    void RefreshLevel();
    void RefreshName();
    void RefreshFace();

    Bar _hp, _sp, _stamina;
    Ref<Image> _imgFace;
    Ref<Label> _textName, _textLevel, _textSP;
};

// Shows what the player would lose at death because of a bad alignment. Reads it each time the panel is opened.
class PanelAlignment final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelAlignment";

    void OnUpdateAlignment();
    void Activated() override { OnUpdateAlignment(); }
    void Widgets(auto&& bind)
    {
        bind("Status", _textStatus);
        bind("Items", _textPenalty1);
        bind("Experience", _textPenalty2);
    }

private:
    Ref<Label> _textStatus, _textPenalty1, _textPenalty2;
};
}
