#pragma once
#include "app/GameSetting.h"
#include "scenes/PopupWebView.h"
#include "ui/Button.h"
#include "ui/Dropdown.h"
#include "ui/Label.h"
#include "ui/Slider.h"
#include "ui/Toggle.h"

namespace GameMain
{
// A page of settings. Its rows are named like the settings: a toggle, or a slider with its value. What is changed is stored and told at
// once; there is no way back but to change it again.
class SettingsMenu : public Component
{
public:
    void Created() override;
    void Activated() override { ApplySettings(); } // the language may be another one now
    virtual void ApplySettings();                  // shows what is stored
    void LoadSettings() { ApplySettings(); }

protected:
    void Store(EnumSetting setting, SettingValue value);
    virtual std::string TextOf(const SettingValue& value) const;

private:
    struct Row
    {
        EnumSetting setting;
        Ref<Toggle> toggle;
        Ref<Slider> slider;
        Ref<Label> text;
    };
    std::vector<Row> _rows;
};

class GraphicsSettingsMenu final : public SettingsMenu
{
public:
    void Created() override;
    void ApplySettings() override;
    void UI_SetQualityLevel(int32_t step);
    void UI_SetTextureQuality(int32_t level) { Store(EnumSetting::Graphic_TextureQuality, level); }
    void UI_SetFPS(int32_t framesPerSecond) { Store(EnumSetting::Graphic_FPS, framesPerSecond); }

    void Widgets(auto&& bind)
    {
        bind("Quality/Text", qualityLevelText);
        bind("Quality/ButtonLeft", buttonQualityLeft);
        bind("Quality/ButtonRight", buttonQualityRight);
        bind("Textures/Choice", textureQuality);
        bind("FPS/Choice", fps);
    }

private:
    Ref<Label> qualityLevelText;
    Ref<Button> buttonQualityLeft, buttonQualityRight;
    Ref<Dropdown> textureQuality, fps;
};

class AudioSettingsMenu final : public SettingsMenu
{
    std::string TextOf(const SettingValue& value) const override;
};

class CameraSettingsMenu final : public SettingsMenu
{
};
class GameSettingsMenu final : public SettingsMenu
{
};
class InterfaceSettingsMenu final : public SettingsMenu
{
};

// All pages, and below them what the operators have published.
class PopupSettings final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Settings/Settings";

    void Created() override;
    void Activated() override; // the addresses may have changed
    void Widgets(auto&& bind)
    {
        bind("Window/Close", _buttonClose);
        bind("Window", _window);
    }

private:
    Ref<Button> _buttonClose;
    Ref<Object> _window;
    Ref<PopupWebView> _page; // once a link was pressed
};
}
