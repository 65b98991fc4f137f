#pragma once
#include "core/Enumerations.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

// The action buttons for the right thumb. GamePlayer implements most actions.
namespace GameMain
{
// A button that shows its cooldown. As a penalty, each press during the cooldown makes it longer, up to a limit.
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
    virtual void Act() = 0; // the button's action

private:
    double _readyTime = -1;     // real time at which the cooldown ends; -1 = none yet
    const float _clickInterval; // seconds
    float _updateTime = 0;      // seconds since the last refresh of the display
    Ref<Button> _button;
    Ref<Image> _imageCooltime;
    Ref<Label> _textCooltime;
};

class ButtonAutoTarget final : public ThrottledButton // targets the nearest player who can be attacked
{
public:
    ButtonAutoTarget() : ThrottledButton(0.5f) {}
    void Act() override;
};

class ButtonPickCloseItem final : public ThrottledButton // picks up the nearest item
{
public:
    ButtonPickCloseItem() : ThrottledButton(0.25f) {}
    bool CanClick() const override;
    void Act() override;
};

class ButtonEmoticon final : public Component // shows an emoticon above the character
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
    Ref<Object> _parent; // the panel with all emoticons; hidden after a press
    EnumEmoticon _emoticon = EMOTICON_SWEAT;
};

class ButtonQuickbarLock final : public Component // a locked quick bar can't be changed
{
public:
    void OnToggleValueChanged(bool isOn);
    void Created() override;
};

class ButtonRide final : public Component // mounts or dismounts, as the key H does
{
public:
    void OnClick();
    void Created() override;
    void Update(float dt) override;

private:
    static int32_t FindMount();   // bag cell of a mount; -1 = none
    double _lastClickTime = -1e9; // game time
    bool _isWaiting = false;      // for the end of a skill; then it acts
};
}
