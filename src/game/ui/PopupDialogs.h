#pragma once
#include "ui/Clicks.h"
#include "ui/InputField.h"
#include "ui/Toggle.h"

// Dialogs that belong to the layouts of screens. A screen fills its dialog and shows it. A button runs its action, then
// hides the dialog.
namespace GameMain::UI::Dialogs
{
class PopupDialogBase : public Component
{
public:
    void SetOkButtonVisible(bool visible) { _buttonOk->Host()->SetActive(visible); }
    void SetCancelButtonVisible(bool visible) { _buttonCancel->Host()->SetActive(visible); }
    void SetOkButton(ClickAction onClick) { SetButton(_buttonOk, std::move(onClick)); } // also shows the button
    void SetCancelButton(ClickAction onClick) { SetButton(_buttonCancel, std::move(onClick)); }
    void SetMinLength(size_t letters); // OK is disabled while the input is shorter
    void StayOpen(); // call it in a button's action to keep the dialog and its input, such as after a refused answer

    void Created() override { InitializeUI(); }
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind("Dialog/Title", _textTitle);
        bind("Dialog/Buttons/ButtonOk", _buttonOk);
        bind("Dialog/Buttons/ButtonCancel", _buttonCancel);
    }

protected:
    virtual void InitializeUI() {}
    virtual void Close() { Host()->SetActive(false); } // after an answer
    virtual void TakeFocus(); // gets typed keys, which would otherwise control the main character
    void SetButton(const Ref<Button>& button, ClickAction onClick);
    void SetButtonIf(bool isWanted, const Ref<Button>& button, ClickAction onClick); // or hides the button
    void SetUpInput(InputField& field); // connects the field with the OK button, and the Back key with Cancel
    void CancelOnBackKey(InputField& field);
    void CheckInput();

    Ref<Label> _textTitle;
    Ref<Button> _buttonOk, _buttonCancel;
    Ref<InputField> _checkedField; // null until SetUpInput()
    size_t _minLength = 1;
    bool _staysOpen = false; // after the current answer
};

// Shows a message or a question.
class PopupDialogInfo : public PopupDialogBase
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogInfo";

    void SetTitle(std::string_view title) { _textTitle->SetText(title); }
    void SetMessage(std::string_view message); // the characters "\n" in server texts break the line
    // The buttons keep the labels of the layout; without textCancel there is no cancel button.
    virtual void ShowDialog(std::string_view title, std::string_view message, std::string_view textOk,
                            ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel);
    // Shows the request of another player. It waits until all other questions are answered.
    void ShowRequest(std::string_view title, std::string_view message,
                     const std::function<void(bool isWanted)>& answer);
    void Close() override;
    uint32_t QuestionNumber() const { return _questionNumber; } // changes with each question that the dialog shows

    void Widgets(auto&& bind)
    {
        PopupDialogBase::Widgets(bind);
        bind("Dialog/Message", _textMessage);
    }

private:
    struct Request
    {
        std::string title, message;
        std::function<void(bool)> answer;
    };
    Ref<Label> _textMessage;
    uint32_t _questionNumber = 0;
    std::optional<Request> _shownRequest;  // null while another question is shown
    std::vector<Request> _waitingRequests; // the first one comes next
};

// Asks for an amount, which the player types on a pad of buttons or on a keyboard.
class PopupDialogMoney final : public PopupDialogInfo, public TypingHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogMoney";

    // Prepares the dialog, which the caller then shows. A `max` of -1 means no limit.
    void Initialize(std::function<void(uint64_t)> actionOk, ClickAction actionCancel, uint64_t initialAmount,
                    int64_t max);
    void SetMaxInput(int64_t max) { _inputMax = max; }
    void ReplaceAmountOnInput() { _isSuggestion = true; } // the first digit will replace the current amount

    void KeyTyped(Key key, bool control, bool shift) override;
    void TextTyped(std::string_view text) override;
    void FocusLost() override {}
    void Activated() override { TakeFocus(); }
    void Deactivated() override;

    void Widgets(auto&& bind)
    {
        PopupDialogInfo::Widgets(bind);
        static constexpr const char* paths[] = {"Dialog/Pad/Button0", "Dialog/Pad/Button1", "Dialog/Pad/Button2",
                                                "Dialog/Pad/Button3", "Dialog/Pad/Button4", "Dialog/Pad/Button5",
                                                "Dialog/Pad/Button6", "Dialog/Pad/Button7", "Dialog/Pad/Button8",
                                                "Dialog/Pad/Button9"};
        for (size_t digit = 0; digit < std::size(paths); ++digit)
            bind(paths[digit], _buttons[digit]);
        bind("Dialog/Pad/ButtonBack", _buttonBack);
        bind("Dialog/Pad/ButtonX", _buttonX);
    }

protected:
    void InitializeUI() override;
    void TakeFocus() override;

private:
    void EnterDigit(uint32_t digit);
    void SetInput(uint64_t amount);

    Ref<Button> _buttons[10], _buttonBack, _buttonX;
    uint64_t _input = 0;
    int64_t _inputMax = -1;     // -1 = no limit
    bool _isSuggestion = false; // the amount is a suggestion that the first digit replaces
};

// Asks for a password or another short text, such as a name.
class PopupDialogPassword final : public PopupDialogInfo
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogPassword";

    void ShowDialog(std::string_view title, std::string_view message, std::string_view textOk, ClickAction actionOk,
                    std::string_view textCancel, ClickAction actionCancel) override;
    void SetPlaceholder(std::string_view text) { _inputPassword->PlaceholderLabel()->SetText(text); }
    Ref<InputField> GetInputPassword() const { return _inputPassword; }

    void Widgets(auto&& bind)
    {
        PopupDialogInfo::Widgets(bind);
        bind("Dialog/InputPassword", _inputPassword);
    }

protected:
    void InitializeUI() override { SetUpInput(*_inputPassword); }

private:
    Ref<InputField> _inputPassword;
};

class PopupDialogChangePassword final : public PopupDialogInfo
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PopupDialogChangePassword";

    Ref<InputField> GetInputPasswordOld() const { return _inputPasswordOld; }
    Ref<InputField> GetInputPasswordNew() const { return _inputPasswordNew; }
    Ref<InputField> GetInputPasswordNewConfirm() const { return _inputPasswordNewConfirm; }

    void Activated() override; // clears the fields
    void Widgets(auto&& bind)
    {
        PopupDialogInfo::Widgets(bind);
        bind("Dialog/InputPasswordOld", _inputPasswordOld);
        bind("Dialog/InputPasswordNew", _inputPasswordNew);
        bind("Dialog/InputPasswordNewConfirm", _inputPasswordNewConfirm);
    }

protected:
    void InitializeUI() override;

private:
    Ref<InputField> _inputPasswordOld, _inputPasswordNew, _inputPasswordNewConfirm;
};
}
