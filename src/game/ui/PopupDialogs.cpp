#include "ui/PopupDialogs.h"
#include "core/GameTypes.h"
#include "core/TextExtensions.h"
#include "machine/Device.h"
#include "text/Encoding.h"
#include "ui/EventSystem.h"

namespace GameMain::UI::Dialogs
{
void PopupDialogBase::SetButton(const Ref<Button>& button, ClickAction onClick)
{
    button->Host()->SetActive(true);
    SetClickActions(*button, *this, {std::move(onClick), [this] {
                                         if (!std::exchange(_staysOpen, false)) Close();
                                     }});
}

void PopupDialogBase::StayOpen()
{
    _staysOpen = true;
    TakeFocus();
}

void PopupDialogBase::TakeFocus()
{
    if (const Ref<InputField> field = Host()->FindInChildren<InputField>(); field && !field->ReadOnly) field->Focus();
}

// Takes the focus back after a press beside the field or a map change. On phones it doesn't, so that such a press hides
// the keyboard.
void PopupDialogBase::Update(float)
{
    if (Device::Kind() != DeviceKind::Handheld && !EventSystem::Current()->Focus() && EventSystem::IsReachable(*Host()))
        TakeFocus();
}

void PopupDialogBase::SetButtonIf(bool isWanted, const Ref<Button>& button, ClickAction onClick)
{
    if (isWanted)
        SetButton(button, std::move(onClick));
    else
        button->Host()->SetActive(false);
}

void PopupDialogBase::SetMinLength(size_t letters)
{
    _minLength = letters;
    CheckInput();
}

void PopupDialogBase::CheckInput()
{
    if (_checkedField) _buttonOk->Interactable = Length(Trim(_checkedField->Value())) >= _minLength;
}

void PopupDialogBase::SetUpInput(InputField& field)
{
    _checkedField = field;
    field.Changed.Add(*this, [this](const std::string&) { CheckInput(); });
    CheckInput();
    // The layout makes Enter press the OK button first.
    field.Submitted.Add(*this, [this, &field](const std::string&) {
        if (IsActive()) field.Focus(); // the dialog is still open, as the input was too short
    });
    CancelOnBackKey(field);
}

void PopupDialogBase::CancelOnBackKey(InputField& field)
{
    field.EndEdit.Add(*this, [this](const std::string&) {
        if (Input::Held(Key::Back) && Device::Kind() != DeviceKind::Handheld)
            _buttonCancel->Click(); // on a phone, Back only hides the keyboard
    });
}

void PopupDialogInfo::SetMessage(std::string_view message)
{
    _textMessage->SetText(ReplaceAll(std::string(message), "\\n", "<br>"));
}

void PopupDialogInfo::ShowDialog(std::string_view title, std::string_view message, std::string_view,
                                 ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel)
{
    ++_questionNumber;
    EventSystem::Current()->CancelPresses(*Host()); // a press that has already begun belongs to the previous question
    // A request that is shown now comes back after this question.
    if (_shownRequest) _waitingRequests.insert(_waitingRequests.begin(), *std::exchange(_shownRequest, {}));
    SetTitle(title);
    SetMessage(message);
    SetOkButton(std::move(actionOk));
    SetButtonIf(!textCancel.empty(), _buttonCancel, std::move(actionCancel));
    Host()->SetActive(true);
    Host()->MoveLast(); // above other dialogs
}

void PopupDialogInfo::ShowRequest(std::string_view title, std::string_view message,
                                  const std::function<void(bool isWanted)>& answer)
{
    const Request request{std::string(title), std::string(message), answer};
    if (Host()->Active())
    {
        const bool isKnown = (_shownRequest && _shownRequest->message == message) ||
                             std::ranges::find(_waitingRequests, message, &Request::message) != _waitingRequests.end();
        if (!isKnown) _waitingRequests.push_back(request);
        return;
    }
    const auto reply = [this, answer](bool isWanted) {
        _shownRequest.reset();
        answer(isWanted);
    };
    ShowDialog(title, message, "OK", [reply] { reply(true); }, "CANCEL", [reply] { reply(false); });
    _shownRequest = request;
    EventSystem::Current()->CancelPresses(*Host(), EventSystem::UnexpectedContentDelay);
}

void PopupDialogInfo::Close()
{
    PopupDialogBase::Close();
    if (_waitingRequests.empty()) return;
    const Request next = std::move(_waitingRequests.front());
    _waitingRequests.erase(_waitingRequests.begin());
    ShowRequest(next.title, next.message, next.answer);
}

void PopupDialogMoney::InitializeUI()
{
    for (uint32_t digit = 0; digit < std::size(_buttons); ++digit)
        SetClickActions(*_buttons[digit], *this, {[this, digit] { EnterDigit(digit); }});
    SetClickActions(*_buttonX, *this, {[this] { SetInput(0); }});
    // Clears amounts up to 10 at once: the 1 that would remain of a 10 is rarely wanted.
    SetClickActions(*_buttonBack, *this, {[this] { SetInput(_input > 10 ? _input / 10 : 0); }});
}

void PopupDialogMoney::Initialize(std::function<void(uint64_t)> actionOk, ClickAction actionCancel,
                                  uint64_t initialAmount, int64_t max)
{
    SetOkButton([this, actionOk = std::move(actionOk)] {
        if (actionOk) actionOk(_input);
    });
    SetCancelButton(std::move(actionCancel));
    _inputMax = max;
    SetInput(initialAmount);
    _isSuggestion = initialAmount == 1; // the default when a stack of items is split
}

void PopupDialogMoney::TakeFocus()
{
    if (Device::Kind() != DeviceKind::Handheld)
        EventSystem::Current()->SetFocus(*this); // a phone would show its keyboard
}

void PopupDialogMoney::Deactivated()
{
    if (EventSystem* events = EventSystem::Current(); events && events->Focus().Get() == this) events->DropFocus();
}

void PopupDialogMoney::KeyTyped(Key key, bool, bool)
{
    const std::pair<Key, Ref<Button>> buttons[] = {
        {Key::Backspace, _buttonBack}, {Key::Delete, _buttonX}, {Key::Enter, _buttonOk}, {Key::Back, _buttonCancel}};
    for (const auto& [buttonKey, button] : buttons)
        if (key == buttonKey) return button->Click();
}

void PopupDialogMoney::TextTyped(std::string_view text)
{
    for (const char digit : ToLatin1(text)) // turns Arabic digits into 0 to 9, too
        if (digit >= '0' && digit <= '9') EnterDigit(uint32_t(digit - '0'));
}

// Appends a digit. Typed amounts stay within the range of the server's numbers, even if the initial amount doesn't.
void PopupDialogMoney::EnterDigit(uint32_t digit)
{
    constexpr uint64_t ServerMax = std::numeric_limits<int32_t>::max();
    if (_isSuggestion) _input = 0;
    const bool hasLimit = _inputMax >= 0;
    const uint64_t limit = hasLimit ? uint64_t(_inputMax) : std::numeric_limits<uint64_t>::max();
    const uint64_t amount = _input > ServerMax ? _input : _input * 10 + digit;
    if (amount <= ServerMax)
        SetInput(std::min(amount, limit));
    else if (hasLimit)
        SetInput(limit); // without a limit, the digit is ignored
}

void PopupDialogMoney::SetInput(uint64_t amount)
{
    _input = amount;
    _isSuggestion = false;
    SetMessage(_inputMax < 0 ? ToMoneyStr(amount) : ToMoneyStr(amount) + " / " + ToMoneyStr(_inputMax));
}

void PopupDialogPassword::ShowDialog(std::string_view title, std::string_view message, std::string_view textOk,
                                     ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel)
{
    PopupDialogInfo::ShowDialog(title, message, textOk, std::move(actionOk), textCancel, std::move(actionCancel));
    _inputPassword->Set({});
    TakeFocus();
}

void PopupDialogChangePassword::InitializeUI()
{
    for (const auto& field : {_inputPasswordOld, _inputPasswordNew, _inputPasswordNewConfirm})
        CancelOnBackKey(*field);
}

void PopupDialogChangePassword::Activated()
{
    for (const auto& field : {_inputPasswordOld, _inputPasswordNew, _inputPasswordNewConfirm})
        field->Set({});
}
}
