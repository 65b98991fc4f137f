#include "ui/PopupGuildDialogs.h"
#include "locale/TR.h"

namespace GameMain::UI::Dialogs
{
namespace
{
// Text keys of the lines that describe each type of war: battle on the map, arena, capture the flag.
constexpr std::array<std::string_view, 4> Descriptions[] = {
    {"GUILD_WAR_USE_NORMAL_MAP", "GUILD_WAR_LIMIT_30MIN", "GUILD_WAR_WIN_CHECK_SCORE"},
    {"GUILD_WAR_USE_BATTLE_MAP", "GUILD_WAR_WIN_WIPE_OUT_GUILD", "GUILD_WAR_REWARD_POTION"},
    {"GUILD_WAR_USE_BATTLE_MAP", "GUILD_WAR_WIN_TAKE_AWAY_FLAG1", "GUILD_WAR_WIN_TAKE_AWAY_FLAG2",
     "GUILD_WAR_REWARD_POTION"},
};
}

void PopupDialogGuildDeclareWar::InitializeUI()
{
    for (uint8_t type = 0; type < std::size(_toggles); ++type)
    {
        _toggles[type]->Changed.RemoveAll();
        _toggles[type]->Changed.Add(*this, [this, type](bool on) {
            if (on) Select(type);
        });
    }
    _toggles[_selectedType]->Set(true);
    SetUpInput(*_inputFieldGuildName);
}

void PopupDialogGuildDeclareWar::Select(uint8_t type)
{
    _selectedType = type;
    std::string description;
    for (const std::string_view key : Descriptions[type])
        if (!key.empty()) description += (description.empty() ? "" : "<br>") + TR::LocalizeGame(key);
    SetDescription(description);
}

void PopupDialogGuildDeclareWar::ShowDialog(std::string_view title, std::string_view, std::string_view textOk,
                                            ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel,
                                            uint8_t selectedType, ClickAction onInitialized)
{
    SetTitle(title);
    SetInputValue({});
    SetButtonIf(!textOk.empty(), _buttonOk, std::move(actionOk));
    SetButtonIf(!textCancel.empty(), _buttonCancel, std::move(actionCancel));
    _selectedType = selectedType < std::size(_toggles) ? selectedType : 0;
    Host()->SetActive(true);
    _toggles[_selectedType]->Set(true);
    TakeFocus();
    if (onInitialized) onInitialized();
}

void PopupDialogGuildDeclareWar::SetReadOnly(bool readOnly)
{
    _inputFieldGuildName->ReadOnly = readOnly;
    for (const Ref<Toggle>& toggle : _toggles)
        toggle->Interactable = !readOnly;
}

void PopupDialogSelectGrade::ShowDialog(std::string_view title, std::string_view, std::string_view textOk,
                                        ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel)
{
    SetTitle(title);
    _textOk->SetText(textOk);
    _textCancel->SetText(textCancel);
    SetButtonIf(!textOk.empty(), _buttonOk, std::move(actionOk));
    SetButtonIf(!textCancel.empty(), _buttonCancel, std::move(actionCancel));
    Host()->SetActive(true);
}

Ref<Button> PopupDialogSelectGrade::GetGradeButton(int32_t index) const
{
    const Ref<Object> found = index < 0 ? Ref<Object>() : _content->Child(size_t(index));
    return found ? found->Get<Button>() : Ref<Button>();
}
}
