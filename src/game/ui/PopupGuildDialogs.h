#pragma once
#include "ui/PopupDialogs.h"

namespace GameMain::UI::Dialogs
{
// Asks for the guild to declare war on, and for the type of the war.
class PopupDialogGuildDeclareWar final : public PopupDialogBase
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogGuildDeclareWar";

    // The message isn't shown. A button without a text is hidden; the others keep the labels of the layout.
    // `selectedType` is 0 to 2, the position in `Descriptions`; other values count as 0. `onInitialized` runs last.
    void ShowDialog(std::string_view title, std::string_view message, std::string_view textOk, ClickAction actionOk,
                    std::string_view textCancel, ClickAction actionCancel, uint8_t selectedType,
                    ClickAction onInitialized = {});
    uint8_t GetSelectedType() const { return _selectedType; }
    const std::string& GetGuildName() const { return _inputFieldGuildName->Value(); }
    void SetInputValue(std::string_view guildName) { _inputFieldGuildName->Set(guildName); }
    void SetTitle(std::string_view title) { _textTitle->SetText(title); }
    void SetDescription(std::string_view description) { _textDescription->SetText(description); }
    Ref<ToggleGroup> GetToggleGroup() const { return _toggleGroup; }
    void SetReadOnly(bool readOnly);
    void CloseDialog() { Host()->SetActive(false); }

    void Widgets(auto&& bind)
    {
        PopupDialogBase::Widgets(bind);
        bind("Dialog/GuildName", _inputFieldGuildName);
        bind("Dialog/Description", _textDescription);
        bind("Dialog/Types", _toggleGroup);
        bind("Dialog/Types/Toggle0", _toggles[0]);
        bind("Dialog/Types/Toggle1", _toggles[1]);
        bind("Dialog/Types/Toggle2", _toggles[2]);
    }

protected:
    void InitializeUI() override;

private:
    void Select(uint8_t type);

    Ref<InputField> _inputFieldGuildName;
    Ref<Label> _textDescription;
    Ref<ToggleGroup> _toggleGroup;
    Ref<Toggle> _toggles[3]; // by type
    uint8_t _selectedType = 0;
};

// Asks for a rank of the guild.
class PopupDialogSelectGrade final : public PopupDialogBase
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogSelectGrade";

    // The message isn't shown. A button without a text is hidden.
    void ShowDialog(std::string_view title, std::string_view message, std::string_view textOk, ClickAction actionOk,
                    std::string_view textCancel, ClickAction actionCancel);
    // The button of a rank. The caller sets its text and action. Null if there is no such button.
    Ref<Button> GetGradeButton(int32_t index) const;
    void SetTitle(std::string_view title) { _textTitle->SetText(title); }
    void CloseDialog() { Host()->SetActive(false); }

    void Widgets(auto&& bind)
    {
        PopupDialogBase::Widgets(bind);
        bind("Dialog/Content", _content);
        bind("Dialog/Buttons/ButtonOk/Text", _textOk);
        bind("Dialog/Buttons/ButtonCancel/Text", _textCancel);
    }

private:
    Ref<Object> _content;
    Ref<Label> _textOk, _textCancel;
};
}
