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
    SetClicks(*button, *this, {std::move(onClick), [this] {
                                   if (!std::exchange(_stays, false)) Close();
                               }});
}

void PopupDialogBase::StayOpen()
{
    _stays = true;
    TakeKeys();
}

void PopupDialogBase::TakeKeys()
{
    if (const Ref<InputField> field = Host()->InChildren<InputField>(); field && !field->ReadOnly) field->Focus();
}

// Takes the focus back after a press beside the field or a map change. On phones it doesn't, so that such a press hides
// the keyboard.
void PopupDialogBase::Update(float)
{
    if (Device::Kind() != DeviceKind::Handheld && !EventSystem::Current()->Focus() && EventSystem::Reaches(*Host()))
        TakeKeys();
}

void PopupDialogBase::SetButtonIf(bool wanted, const Ref<Button>& button, ClickAction onClick)
{
    if (wanted)
        SetButton(button, std::move(onClick));
    else
        button->Host()->SetActive(false);
}

void PopupDialogBase::AskIn(InputField& field)
{
    const auto judge = [this](const std::string& text) { _buttonOk->Interactable = Length(Trim(text)) >= _shortest; };
    field.Changed.Add(*this, judge);
    judge(field.Value());
    field.Submitted.Add(*this, [this, &field](const std::string&) {
        if (IsActive()) field.Focus(); // the input is too short
    });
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
    ++_question;
    EventSystem::Current()->CancelPresses(*Host()); // a press that has already begun belongs to the previous question
    if (_asked) _waiting.insert(_waiting.begin(), *std::exchange(_asked, {}));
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
        const bool isKnown = (_asked && _asked->message == message) ||
                             std::ranges::find(_waiting, message, &Request::message) != _waiting.end();
        if (!isKnown) _waiting.push_back(request);
        return;
    }
    const auto say = [this, answer](bool isWanted) {
        return [this, answer, isWanted] {
            _asked.reset();
            answer(isWanted);
        };
    };
    ShowDialog(title, message, "OK", say(true), "CANCEL", say(false));
    _asked = request;
    EventSystem::Current()->CancelPresses(*Host(), EventSystem::TimeToLook);
}

void PopupDialogInfo::Close()
{
    PopupDialogBase::Close();
    if (_waiting.empty()) return;
    const Request next = std::move(_waiting.front());
    _waiting.erase(_waiting.begin());
    ShowRequest(next.title, next.message, next.answer);
}

void PopupDialogMoney::InitializeUI()
{
    for (uint32_t digit = 0; digit < std::size(_buttons); ++digit)
        SetClicks(*_buttons[digit], *this, {[this, digit] { EnterDigit(digit); }});
    SetClicks(*_buttonX, *this, {[this] { SetInput(0); }});
    SetClicks(*_buttonBack, *this, {[this] { SetInput(_input > 10 ? _input / 10 : 0); }});
}

void PopupDialogMoney::Initialize(std::function<void(uint64_t)> actionOk, ClickAction actionCancel, uint64_t cur,
                                  int64_t max)
{
    SetOkButton([this, actionOk = std::move(actionOk)] {
        if (actionOk) actionOk(_input);
    });
    SetCancelButton(std::move(actionCancel));
    _inputMax = max;
    SetInput(cur);
    _isOnlyOffered = cur == 1;
}

void PopupDialogMoney::TakeKeys()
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
    for (const auto& [its, button] : buttons)
        if (key == its) return button->Click();
}

void PopupDialogMoney::TextTyped(std::string_view text)
{
    for (const char digit : ToLatin1(text))
        if (digit >= '0' && digit <= '9') EnterDigit(uint32_t(digit - '0'));
}

// Typed amounts stay within the range of the server's numbers, even if the initial amount doesn't.
void PopupDialogMoney::EnterDigit(uint32_t digit)
{
    constexpr uint64_t most = std::numeric_limits<int32_t>::max();
    if (_isOnlyOffered) _input = 0;
    const uint64_t typed = _input > most ? _input : _input * 10 + digit,
                   limit = _inputMax < 0 ? std::numeric_limits<uint64_t>::max() : uint64_t(_inputMax);
    if (typed <= most)
        SetInput(std::min(typed, limit));
    else if (_inputMax >= 0)
        SetInput(limit);
}

void PopupDialogMoney::SetInput(uint64_t amount)
{
    _input = amount;
    _isOnlyOffered = false;
    SetMessage(_inputMax < 0 ? ToMoneyStr(amount) : ToMoneyStr(amount) + " / " + ToMoneyStr(_inputMax));
}

void PopupDialogPassword::ShowDialog(std::string_view title, std::string_view message, std::string_view textOk,
                                     ClickAction actionOk, std::string_view textCancel, ClickAction actionCancel)
{
    PopupDialogInfo::ShowDialog(title, message, textOk, std::move(actionOk), textCancel, std::move(actionCancel));
    _inputPassword->Set({});
    TakeKeys();
}

void PopupDialogChangePassword::Activated()
{
    for (const auto& field : {_inputPasswordOld, _inputPasswordNew, _inputPasswordNewConfirm})
        field->Set({});
}
}
