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
}

// ---- all pages

void SettingsMenu::Created()
{
    for (const auto& row : Host()->Children())
    {
        EnumSetting setting{};
        if (!ReadEnum(row->Name, setting)) continue;
        const Ref<Object> toggle = row->Find("Toggle"), slider = row->Find("Slider"), text = row->Find("Value");
        _rows.push_back({setting, toggle ? toggle->Get<Toggle>() : nullptr, slider ? slider->Get<Slider>() : nullptr,
                         text ? text->Get<Label>() : nullptr});
    }
    for (const Row& row : _rows)
    {
        if (row.toggle)
            row.toggle->Changed.Add(*this, [this, setting = row.setting](bool isOn) { Store(setting, isOn); });
        if (!row.slider) continue;
        row.slider->SetRange(DefinitionOf(row.setting).Min, DefinitionOf(row.setting).Max);
        row.slider->Changed.Add(*this, [this, setting = row.setting](float value) {
            const bool isWhole = std::holds_alternative<int32_t>(ValueOf(setting));
            Store(setting, isWhole ? SettingValue(Truncate<int32_t>(value)) : SettingValue(value));
        });
    }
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
    std::visit([&](auto now) { settings.SetSetting(setting, now, true); }, value);
    GameSetting::Apply(setting);
    ApplySettings();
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
    SetClicks(*buttonQualityLeft, *this, {[this] { UI_SetQualityLevel(-1); }});
    SetClicks(*buttonQualityRight, *this, {[this] { UI_SetQualityLevel(1); }});
    SettingsMenu::Created();
    textureQuality->Changed.Add(*this, [this](int level) { UI_SetTextureQuality(level); });
    fps->Changed.Add(*this, [this](int choice) { UI_SetFPS(choice ? 60 : 30); });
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
    textures.emplace_back("Eighth");
    textureQuality->SetOptions(std::move(textures));
    textureQuality->SetQuiet(settings.GetSettingInt(EnumSetting::Graphic_TextureQuality));
    fps->SetQuiet(settings.GetSettingInt(EnumSetting::Graphic_FPS) > 30);
}

void GraphicsSettingsMenu::UI_SetQualityLevel(int32_t step)
{
    constexpr int32_t Best = 5;
    const int32_t level =
        std::clamp(GameSetting::Instance().GetSettingInt(EnumSetting::Graphic_Quality) + step, 0, Best);
    Store(EnumSetting::Graphic_Quality, level);
    GameEventToInGame::Instance().OnQualityChange(level);
}

// ---- the window

void PopupSettings::Created()
{
    SetClicks(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
}

void PopupSettings::Activated()
{
    if (_page) _page->Host()->SetActive(false);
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
        SetClicks(*button->Get<Button>(), *this, {[this, title = link.title, address = link.address] {
            if (!_page) _page = OpenScreen<PopupWebView>(Host());
            _page->OpenWebPopup(title, address, "CLOSE");
        }});
    }
}
}
