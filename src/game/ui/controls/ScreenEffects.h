#pragma once
#include "runtime/Routine.h"
#include "ui/Animator.h"
#include "ui/Group.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
using namespace Platform;

// The screen flashes when health or mana is low, or when a skill needs more of them.
class PanelScreenEffect final : public Component
{
public:
    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind(".", _animator);
        bind(".", _canvasGroup);
        bind("Text", _textInfo);
        bind("Health", _health);
        bind("Mana", _mana);
    }

private:
    void OnPointChange(int32_t type);
    void OnCannotUseSkill(const std::string& message);
    void Flash(std::string_view state, std::string_view text); // state: "Health" or "Mana"
    void Hide() const;

    static constexpr float Duration = 0.9f; // seconds
    float _time = Duration;                 // seconds since the flash began
    Ref<Animator> _animator;
    Ref<Group> _canvasGroup;
    Ref<Label> _textInfo;
    Ref<Object> _health, _mana; // named like the animator's states
};

// A banner that appears, hides after three seconds and then destroys itself.
class PanelPrimaryNotification final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PrimaryNotification";

    void SetText(std::string_view text) { _text->SetText(text); }
    void Play(std::string_view name);
    void SetTrigger(std::string_view name);
    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind(".", _animator);
        bind("Text", _text);
    }

private:
    Routine DestroyLater();
    float _maxTime = 3, _currentTime = 0; // seconds
    bool _isHiding = false;
    Ref<Animator> _animator;
    Ref<Label> _text;
};

// Scrolls a text endlessly if it is wider than its frame. This component belongs to the frame, and the label is a child
// of the frame.
class TextScrollingEffect final : public Component
{
public:
    float scrollSpeed = 4; // times 20 units a second

    TextScrollingEffect() { SetTypeFlags(ClipFlag); }
    const Ref<Label>& TextComponent() const { return _textComponent; }
    void Initialize();                        // measures text and frame again; Update() calls it after changes
    void SetCloneText(std::string_view text); // for the copy that follows the text
    void Created() override { Initialize(); }
    void Update(float dt) override;
    static void Fields(auto& self, auto&& field) { field("Speed", self.scrollSpeed); }
    void Widgets(auto&& bind) { bind("Text", _textComponent); }

private:
    Ref<Label> _textComponent;
    Ref<Label> _cloneTextObject; // follows the text; null until a text is too wide
    std::string _text;           // text and frame width at the last Initialize()
    float _frameWidth = -1;
    float _loopWidth = 0; // from the start of the text to that of its copy; 0 = the text fits and stands still
    float _scrollPosition = 0;
    float _pauseLeft = 0; // seconds until the text moves
};

// Gives access to the text of its object, be it a Label or a TextScrollingEffect.
class TextScrollAdapter final : public Component
{
public:
    std::string Text() const;
    void SetText(std::string_view text) const;
    Ref<Label> GetProxy() const; // null, with a warning, if there is no text
};

// Moves a shine over a picture, once or repeatedly.
class UIShaderShineEffect final : public Component
{
public:
    void Update(float dt) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Speed", self._shineSpeed);
        field("OneTime", self._oneTime);
    }

private:
    float _shineSpeed = 1; // runs a second
    float _shineTime = 0;  // the shine's position, 0 to 1
    bool _oneTime = false;
    bool _hasRun = false; // the shine has run once
};
}
