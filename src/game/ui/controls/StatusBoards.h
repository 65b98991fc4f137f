#pragma once
#include "ui/Label.h"
#include "ui/ProgressBar.h"
#include "ui/logic/UILogicImage.h"
#include "ui/logic/UILogicText.h"
#include "ui/toolkit/UIElement.h"

namespace GameMain
{
class UIAffectShower;

// The main character's name, face, level, health, mana and stamina.
class UICharacterBoard final : public UILogicWindow
{
public:
    EnumUIType UIType() const override { return EnumUIType::Empty; }
    void RefreshStatus(); // GameInterface calls it
    void SetAffectShower(Ref<UIAffectShower> shower) { _uiAffectShower = shower; }
    Ref<UIAffectShower> GetAffectShower() const { return _uiAffectShower; } // set by the screen that shows the board
    void Widgets(auto&& bind)
    {
        bind("Hp", _barHp);
        bind("Hp/Text", _barHpText);
        bind("Mp", _barMp);
        bind("Mp/Text", _barMpText);
        bind("Sp", _barSp);
        bind("Sp/Text", _barSpText);
        bind("Level", _textLevel);
        bind("Name", _textName);
        bind("Face/Picture", _imageCharacterAvatar);
    }

private:
    static void Show(ProgressBar& bar, UILogicText& text, int32_t value, int32_t max);
    Ref<ProgressBar> _barHp, _barMp, _barSp; // health, mana and stamina, although POINT_SP is mana
    Ref<UILogicText> _barHpText, _barMpText, _barSpText, _textLevel, _textName;
    Ref<UILogicImage> _imageCharacterAvatar;
    Ref<UIAffectShower> _uiAffectShower;
};

// The experience bar, in four quarters. A tap shows the percentage for a second.
class UICharacterXPBar final : public UILogicWindow, public ClickHandler
{
public:
    EnumUIType UIType() const override { return EnumUIType::Empty; }
    void RefreshStatus();
    void SetExperience(int32_t experience, int32_t next); // next = what the next level needs
    void ShowText();
    void PointerClick(const PointerEvent&) override { ShowText(); }
    void Created() override;
    void Update(float dt) override;
    void Widgets(auto&& bind)
    {
        bind("Quarter0", _imageBars[0]);
        bind("Quarter1", _imageBars[1]);
        bind("Quarter2", _imageBars[2]);
        bind("Quarter3", _imageBars[3]);
        bind("Text", _canvasGroupText);
        bind("Text/Percent", _barText);
    }

private:
    Ref<ProgressBar> _imageBars[4];
    Ref<Group> _canvasGroupText;
    Ref<UILogicText> _barText;
    double _showingTime = 0; // when the text begins to fade
};

// A countdown in minutes and seconds. It runs while it is shown.
class PanelTimer final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelTimer";

    void SetTimer(float seconds);
    void StartTimer() { Host()->SetActive(true); }
    void StopTimer() { Host()->SetActive(false); }
    void Created() override { _textTimer->SetText("0"); }
    void Update(float dt) override;
    void Widgets(auto&& bind) { bind("Text", _textTimer); }

private:
    void ShowTime();

    float _remainSec = 0; // seconds that are left
    Ref<Label> _textTimer;
};

// Covers the screen while something loads, and blocks all commands.
class LoadingScreen final : public UI::UIScreen
{
public:
    void SetText(std::string_view text) { _loadingText->SetText(text); }
    InputSystem::ETranslateResult TranslateCommand(InputSystem::EnumCommand) override
    {
        return InputSystem::ETranslateResult::BlockAll;
    }
    void ShowSceneObject(bool instant) override
    {
        UIScreen::ShowSceneObject(instant);
        SetText("");
    }
    void HideSceneObject() override
    {
        UIScreen::HideSceneObject();
        SetText("");
    }
    void Widgets(auto&& bind) { bind("Text", _loadingText); }

private:
    Ref<Label> _loadingText;
};

// A screen without behaviour of its own.
class SplashScreen final : public UI::UIElement
{
};
}
