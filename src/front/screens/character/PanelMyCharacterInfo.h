#pragma once
#include "core/Namespaces.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The filled share of a bar, which glides to a new value within half a second. A new goal on the way starts from the
// current value.
class AnimatedFraction
{
public:
    void MoveTo(float goal);
    void Set(float value)
    {
        _from = _goal = value;
        _time = Seconds;
    }
    float Step(float dt);
    float Value() const;

private:
    static constexpr float Seconds = 0.5f;
    float _from = 0, _goal = 0, _time = Seconds;
};

// The player's own state on the playing view: face, name, level, health, spirit and stamina. Pending recovery shows
// behind the bars.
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
        bind("HP", _hp.Shown);
        bind("SP", _sp.Shown);
        bind("SP/Text", _textSP);
        bind("Stamina", _stamina.Shown);
    }

private:
    struct Bar
    {
        void Set(int64_t current, int64_t recovery, int64_t maximum); // does nothing without a maximum
        Ref<ProgressBar> Shown;
        AnimatedFraction Now, Coming;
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

// The penalty at death for a bad alignment. It is read each time the panel is shown.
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
