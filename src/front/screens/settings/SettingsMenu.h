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
// A page of settings. Each row has the name of its setting, and a toggle or a slider with its value.
// Changes are stored and applied at once; they can't be cancelled.
class SettingsMenu : public Component
{
public:
    void Created() override;
    void Activated() override { ApplySettings(); } // the language may have changed
    virtual void ApplySettings();                  // shows the stored values
    void LoadSettings() { ApplySettings(); }       // nothing calls it yet

protected:
    void Store(EnumSetting setting, SettingValue value);
    virtual std::string TextOf(const SettingValue& value) const; // what the label beside a slider shows

private:
    struct Row
    {
        EnumSetting setting;
        // Null if the row has none.
        Ref<Toggle> toggle;
        Ref<Slider> slider;
        Ref<Label> text;
    };
    void ListenTo(const Row& row);

    std::vector<Row> _rows;
};

class GraphicsSettingsMenu final : public SettingsMenu
{
public:
    void Created() override;
    void ApplySettings() override;
    void UI_SetQualityLevel(int32_t step); // changes the level by `step`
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

// The settings window: all pages, and below them links to the operator's web pages.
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
    Ref<PopupWebView> _webPage; // null until a link is pressed for the first time
};
}
