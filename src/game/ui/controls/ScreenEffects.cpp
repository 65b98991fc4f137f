#include "ui/controls/ScreenEffects.h"
#include "core/Log.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/QuickBarEvents.h"
#include "runtime/Instantiate.h"

namespace GameMain
{
// ---- the flash

void PanelScreenEffect::Created()
{
    QuickBarEvents::Instance().EventCannotUseSkill.Add(
        *this, [this](const std::string& message) { OnCannotUseSkill(message); });
    CharacterEvents::Instance().EventOnPointChange.Add(
        *this, [this](uint32_t, EnumPointTypes type, int32_t, int32_t) { OnPointChange(type); });
}

void PanelScreenEffect::OnPointChange(int32_t type)
{
    constexpr float LowShare = 0.2f;
    if (type != POINT_HP && type != POINT_SP) return;
    const GamePlayer& player = GamePlayer::Instance();
    const bool isHealth = type == POINT_HP;
    const auto value = float(player.GetStatus(type));
    const auto max = float(player.GetStatus(isHealth ? POINT_MAX_HP : POINT_MAX_SP));
    if (max <= 0 || value / max > LowShare) return;
    const std::string_view state = isHealth ? "Health" : "Mana";
    Flash(state, "");
    _animator->Play(state); // each change starts the flash again
}

void PanelScreenEffect::OnCannotUseSkill(const std::string& message)
{
    const bool isHealth = message == "CANNOT_SKILL_NOT_ENOUGH_HP";
    if (!isHealth && message != "CANNOT_SKILL_NOT_ENOUGH_SP")
    {
        _time = Duration; // any other reason ends a running flash
        return Hide();
    }
    const std::string_view state = isHealth ? "Health" : "Mana";
    const bool isFlashing = _animator->Enabled() && _animator->CurrentState() == state;
    Flash(state, TR::LocalizeGame(message));
    if (!isFlashing) _animator->Play(state); // repeated refusals don't start it again
}

void PanelScreenEffect::Flash(std::string_view state, std::string_view text)
{
    _time = 0;
    _animator->SetEnabled(true);
    _textInfo->SetText(text);
    _health->SetActive(state == "Health");
    _mana->SetActive(state == "Mana");
}

void PanelScreenEffect::Update(float dt)
{
    if (_time >= Duration && (_animator->Enabled() || _canvasGroup->Alpha > 0)) Hide();
    _time += dt;
}

void PanelScreenEffect::Hide() const
{
    _animator->SetEnabled(false);
    _canvasGroup->Alpha = 0;
}

// ---- the banner

void PanelPrimaryNotification::Created()
{
    Play("Show");
    Start(*this, DestroyLater());
}

Routine PanelPrimaryNotification::DestroyLater()
{
    co_await Seconds{6}; // twice the time until it hides, which leaves enough for the animation
    Destroy(Host());
}

void PanelPrimaryNotification::Play(std::string_view name)
{
    _animator->SetEnabled(true);
    _animator->Play(name);
}

void PanelPrimaryNotification::SetTrigger(std::string_view name)
{
    _animator->SetEnabled(true);
    _animator->SetTrigger(name);
}

void PanelPrimaryNotification::Update(float dt)
{
    if (_currentTime >= _maxTime && !std::exchange(_isHiding, true)) Play("Hide");
    _currentTime += dt;
}

// ---- scrolling text

void TextScrollingEffect::Initialize()
{
    constexpr float Gap = 60; // between the end of the text and its copy, units
    _text = _textComponent->Text();
    _frameWidth = Rectangle::Of(*Host())->Size().x;
    _scrollPosition = 0;
    _pauseLeft = 1;
    const float textWidth = _textComponent->PreferredSize().x, labelWidth = std::ceil(textWidth) + 1;
    const bool isTooWide = textWidth > _frameWidth;
    _loopWidth = isTooWide ? textWidth + Gap : 0;
    Rectangle::Of(*_textComponent->Host())->Read(isTooWide ? fmt::format("left 0 0 {}x*", labelWidth) : "fill");
    if (isTooWide && !_cloneTextObject)
    {
        const Ref<Object> copy = Instantiate(_textComponent->Host(), Host());
        copy->Name = "Copy";
        _cloneTextObject = copy->Get<Label>();
    }
    if (!_cloneTextObject) return;
    _cloneTextObject->Host()->SetActive(isTooWide);
    if (!isTooWide) return;
    _cloneTextObject->SetText(_text);
    Rectangle::Of(*_cloneTextObject->Host())->Read(fmt::format("left {} 0 {}x*", _loopWidth, labelWidth));
}

void TextScrollingEffect::SetCloneText(std::string_view text)
{
    if (_cloneTextObject)
        _cloneTextObject->SetText(text);
    else
        Initialize(); // creates the copy if the text is too wide
}

void TextScrollingEffect::Update(float dt)
{
    constexpr float UnitsPerSecond = 20; // at a speed of 1
    if (_textComponent->Text() != _text || Rectangle::Of(*Host())->Size().x != _frameWidth) Initialize();
    if (_loopWidth <= 0) return;
    _pauseLeft = std::max(_pauseLeft - dt, 0.0f);
    if (_pauseLeft > 0) return;
    const float before = _scrollPosition;
    _scrollPosition = std::fmod(_scrollPosition + scrollSpeed * UnitsPerSecond * dt, _loopWidth);
    for (const Ref<Label>& label : {_textComponent, _cloneTextObject})
    {
        Rectangle& rectangle = *Rectangle::Of(*label->Host());
        rectangle.SetPosition(rectangle.Position() - glm::vec2(_scrollPosition - before, 0));
    }
}

// ---- text access

Ref<Label> TextScrollAdapter::GetProxy() const
{
    if (const Ref<Label> label = Host()->Get<Label>()) return label;
    if (const Ref<TextScrollingEffect> effect = Host()->Get<TextScrollingEffect>()) return effect->TextComponent();
    Platform::Log::Write(LogLevel::Warning, "There is no text on " + Host()->Name, "TextScrollAdapter");
    return {};
}

std::string TextScrollAdapter::Text() const
{
    const Ref<Label> label = GetProxy();
    return label ? label->Text() : "";
}

void TextScrollAdapter::SetText(std::string_view text) const
{
    if (const Ref<Label> label = GetProxy()) label->SetText(text);
}

// ---- the shine

void UIShaderShineEffect::Update(float dt)
{
    const Ref<Image> image = Host()->Get<Image>();
    if (!image || (_oneTime && _hasRun)) return;
    _shineTime += dt * _shineSpeed;
    if (_shineTime > 1)
    {
        _shineTime = 0;
        _hasRun = true;
    }
    image->SetValue("_ShineLocation", _shineTime);
}
}
