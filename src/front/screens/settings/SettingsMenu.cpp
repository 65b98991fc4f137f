#include "screens/settings/SettingsMenu.h"
#include "assets/Template.h"
#include "locale/TR.h"
#include "model/GameEventToInGame.h"
#include "runtime/Numbers.h"
#include "text/Format.h"
#include "ui/Clicks.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
const SettingDefinition& DefinitionOf(EnumSetting setting)
{
    return *std::ranges::find(GameSetting::Definitions(), setting, &SettingDefinition::Type);
}

SettingValue ValueOf(EnumSetting setting)
{
    const SettingDefinition& definition = DefinitionOf(setting);
    const GameSetting& settings = GameSetting::Instance();
    if (std::holds_alternative<bool>(definition.DefaultValue)) return settings.GetSettingBool(setting);
    if (std::holds_alternative<float>(definition.DefaultValue)) return settings.GetSettingFloat(setting);
    return settings.GetSettingInt(setting);
}

float NumberOf(const SettingValue& value)
{
    return std::visit([](auto number) { return float(number); }, value);
}

// Returns a component of the row's child; null if there is no such child.
template<class T> Ref<T> FindWidget(const Object& row, std::string_view child)
{
    const Ref<Object> found = row.Find(child);
    return found ? found->Get<T>() : nullptr;
}

constexpr int32_t LowFPS = 30, HighFPS = 60; // the two choices
}

// ---- all pages

void SettingsMenu::Created()
{
    for (const auto& row : Host()->Children())
    {
        EnumSetting setting{};
        if (!ReadEnum(row->Name, setting)) continue;
        _rows.push_back({.setting = setting,
                         .toggle = FindWidget<Toggle>(*row, "Toggle"),
                         .slider = FindWidget<Slider>(*row, "Slider"),
                         .text = FindWidget<Label>(*row, "Value")});
    }
    for (const Row& row : _rows)
        ListenTo(row);
}

void SettingsMenu::ListenTo(const Row& row)
{
    const EnumSetting setting = row.setting;
    if (row.toggle) row.toggle->Changed.Add(*this, [this, setting](bool isOn) { Store(setting, isOn); });
    if (!row.slider) return;
    row.slider->SetRange(DefinitionOf(setting).Min, DefinitionOf(setting).Max);
    row.slider->Changed.Add(*this, [this, setting](float value) {
        const bool isInteger = std::holds_alternative<int32_t>(ValueOf(setting));
        Store(setting, isInteger ? SettingValue(Truncate<int32_t>(value)) : SettingValue(value));
    });
}

void SettingsMenu::ApplySettings()
{
    for (const Row& row : _rows)
    {
        const SettingValue value = ValueOf(row.setting);
        if (row.toggle) row.toggle->SetQuiet(std::get<bool>(value));
        if (row.slider) row.slider->SetQuiet(NumberOf(value));
        if (row.text) row.text->SetText(TextOf(value));
    }
}

void SettingsMenu::Store(EnumSetting setting, SettingValue value)
{
    GameSetting& settings = GameSetting::Instance();
    constexpr bool RaiseChanged = true;
    std::visit([&](auto number) { settings.SetSetting(setting, number, RaiseChanged); }, value);
    GameSetting::Apply(setting);
    ApplySettings(); // only shows the new value
}

std::string SettingsMenu::TextOf(const SettingValue& value) const
{
    return fmt::format("{}", std::round(NumberOf(value) * 10) / 10); // sliders stop anywhere; one decimal is enough
}

std::string AudioSettingsMenu::TextOf(const SettingValue& value) const
{
    return Format("{0:0}%", NumberOf(value) * 100);
}

// ---- graphics

void GraphicsSettingsMenu::Created()
{
    SetClickActions(*buttonQualityLeft, *this, {[this] { UI_SetQualityLevel(-1); }});
    SetClickActions(*buttonQualityRight, *this, {[this] { UI_SetQualityLevel(1); }});
    SettingsMenu::Created();
    textureQuality->Changed.Add(*this, [this](int level) { UI_SetTextureQuality(level); });
    fps->Changed.Add(*this, [this](int choice) { UI_SetFPS(choice == 0 ? LowFPS : HighFPS); });
}

void GraphicsSettingsMenu::ApplySettings()
{
    constexpr const char* Qualities[] = {"VERYLOW", "LOW", "MEDIUM", "HIGH", "VERYHIGH", "ULTRA"};
    SettingsMenu::ApplySettings();
    const GameSetting& settings = GameSetting::Instance();
    const auto quality = size_t(settings.GetSettingInt(EnumSetting::Graphic_Quality));
    qualityLevelText->SetText(TR::LocalizeInterface(
        fmt::format("OPTION_GRAPHIC_QUALITY_{}", Qualities[quality < std::size(Qualities) ? quality : 0])));
    std::vector<std::string> textures;
    for (const char* key : {"FULL", "HALF", "QUARTER"})
        textures.push_back(TR::LocalizeInterface(fmt::format("OPTION_GRAPHIC_TEXTUREQUALITY_{}", key)));
    textures.emplace_back("Eighth"); // the tables have no text for this one
    textureQuality->SetOptions(std::move(textures));
    textureQuality->SetQuiet(settings.GetSettingInt(EnumSetting::Graphic_TextureQuality));
    fps->SetQuiet(settings.GetSettingInt(EnumSetting::Graphic_FPS) > LowFPS);
}

void GraphicsSettingsMenu::UI_SetQualityLevel(int32_t step)
{
    constexpr int32_t MaxLevel = 5;
    const int32_t current = GameSetting::Instance().GetSettingInt(EnumSetting::Graphic_Quality);
    const int32_t level = std::clamp(current + step, 0, MaxLevel);
    Store(EnumSetting::Graphic_Quality, level);
    GameEventToInGame::Instance().OnQualityChange(level);
}

// ---- the window

void PopupSettings::Created()
{
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PopupSettings::Activated()
{
    if (_webPage) _webPage->Host()->SetActive(false);
    const API::RemoteGameConfig& config = API::RemoteConfig::Instance().GetCurrentServer();
    const struct
    {
        const char *path, *title;
        const std::string& address;
    } links[] = {{"Links/Terms", "TERMS_AND_CONDITIONS", config.LinkTerms},
                 {"Links/Privacy", "PRIVACY_POLICY", config.LinkPrivacy},
                 {"Links/Rules", "GAME_RULES", config.LinkRules},
                 {"Links/Delete", "DELETE_ACCOUNT", config.LinkAccountDelete}};
    for (const auto& link : links)
    {
        const Ref<Object> button = _window->Find(link.path);
        button->SetActive(!link.address.empty());
        SetClickActions(*button->Get<Button>(), *this, {[this, title = link.title, address = link.address] {
            if (!_webPage) _webPage = OpenScreen<PopupWebView>(Host());
            _webPage->OpenWebPopup(title, address, "CLOSE");
        }});
    }
}
}
