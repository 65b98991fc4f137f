#pragma once
#include "core/Enumerations.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

// The buttons under the player's right thumb. What they do is up to GamePlayer.
namespace GameMain
{
// Presses faster than the pause between two count against the player: each makes him wait longer, up to a limit. Shows the wait.
class ThrottledButton : public Component
{
public:
    void OnClick();
    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind(".", _button);
        bind("Cooling", _imageCooltime);
        bind("Cooling/Seconds", _textCooltime);
    }

protected:
    explicit ThrottledButton(float clickInterval) : _clickInterval(clickInterval) {}
    virtual bool CanClick() const { return true; }
    virtual void Act() = 0;

private:
    double _lastClickTime = -1e9; // of the real clock; later than now after too many presses
    const float _clickInterval;
    float _updateTime = 0;
    Ref<Button> _button;
    Ref<Image> _imageCooltime;
    Ref<Label> _textCooltime;
};

class ButtonAutoTarget final : public ThrottledButton // the nearest enemy
{
public:
    ButtonAutoTarget() : ThrottledButton(0.5f) {}
    void Act() override;
};

class ButtonPickCloseItem final : public ThrottledButton // the nearest thing on the ground
{
public:
    ButtonPickCloseItem() : ThrottledButton(0.25f) {}
    bool CanClick() const override;
    void Act() override;
};

class ButtonEmoticon final : public Component
{
public:
    void OnClick();
    void Created() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Parent", self._parent);
        field("Emoticon", self._emoticon);
    }

private:
    Ref<Object> _parent; // the choice, hidden afterwards
    EnumEmoticon _emoticon = EMOTICON_SWEAT;
};

class ButtonQuickbarLock final : public Component
{
public:
    void OnToggleValueChanged(bool isOn);
    void Created() override;
};

class ButtonRide final : public Component // the key H does the same
{
public:
    void OnClick();
    void Created() override;
    void Update(float dt) override;

private:
    static int32_t FindMount();   // its cell, -1 without one
    double _lastClickTime = -1e9; // game time
    bool _isWaiting = false;      // until a skill is done
};
}
