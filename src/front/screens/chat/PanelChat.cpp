#include "screens/chat/PanelChat.h"
#include "machine/Device.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"
#include "ui/Input.h"

namespace GameMain
{
using namespace UI::Chat;

// ---- setup

void PanelChat::Created()
{
    BindButtons();
    BindInputField();
    _listView->SetDataSource(_chatDatas);
    ToggleChatMode(0); // selects the chat type for messages
    ToggleAllChatMode();
    ShowPrivateChat(false);
}

void PanelChat::Activated()
{
    ChatWindowEvents::Instance().EventChattingMessageReceived.Add(
        *this, [this](const GameMain::ChatLine& line, bool) { OnChattingMessageReceived(line); });
    _typeMenu->SetActive(false);
    SetInputLimit();
    RefreshChats();
    Start(*this, UpdateBlockRegularly());
}

void PanelChat::Deactivated()
{
    if (ChatWindowEvents::Instantiated()) ChatWindowEvents::Instance().EventChattingMessageReceived.Remove(*this);
    Closed();
}

void PanelChat::BindButtons()
{
    SetClickActions(*_buttonClose, *this, {[this] { AnimHide(); }});
    SetClickActions(*_buttonScrollDown, *this, {[this] { _listView->ScrollToEnd(true); }});
    SetClickActions(*_buttonSend, *this, {[this] {
        SendChat();
        Restart(_refocusing, *this, RefocusInput());
    }});
    static constexpr EnumChatType Types[] = {CHAT_TYPE_TALKING, CHAT_TYPE_SHOUT, CHAT_TYPE_PARTY, CHAT_TYPE_GUILD};
    for (size_t i = 0; i < std::size(Types); ++i)
        SetClickActions(*_typeButtons[i], *this, {[this, i] { SetType(Types[i]); }});

    const auto onSelected = [this](const Ref<Toggle>& tab, auto action) {
        tab->Changed.Add(*this, [action](bool isOn) {
            if (isOn) action();
        });
    };
    for (size_t mode = 0; mode < _modes.size(); ++mode)
        onSelected(_tabButtons[mode], [this, mode] {
            ShowPrivateChat(false); // first: a hidden list can't scroll to its end
            ToggleChatMode(mode);
        });
    onSelected(_allButton, [this] {
        ShowPrivateChat(false);
        ToggleAllChatMode();
        SetType(CHAT_TYPE_TALKING);
    });
    onSelected(_privateButton, [this] { ShowPrivateChat(true); });
}

void PanelChat::ShowPrivateChat(bool isPrivate)
{
    _generalChat->SetActive(!isPrivate);
    _privateChat->SetActive(isPrivate);
}

// ---- opening and closing

void PanelChat::AnimShow()
{
    const bool isOpen = IsActive() && _canvasGroup->Interactable;
    Host()->SetActive(true);
    Host()->MoveLast();
    if (isOpen)
        FocusRequestedInput();
    else
        Restart(_animation, *this, PlayOpening());
}

void PanelChat::AnimHide()
{
    Stop(_animation);
    if (IsActive()) Restart(_animation, *this, PlayClosing());
}

void PanelChat::SetCanvasGroup(bool takesInput, float alpha) const
{
    _canvasGroup->Interactable = takesInput;
    _canvasGroup->BlocksPointer = takesInput;
    _canvasGroup->Alpha = alpha;
}

Routine PanelChat::PlayOpening()
{
    _canvas->SetEnabled(true);
    SetCanvasGroup(false, 0);
    _animator->Play("AnimChatOpen");
    co_await NextFrame{}; // in which the animation begins
    co_await Seconds{_animator->StateLength()};
    SetCanvasGroup(true, 1);
    _listView->ScrollToEnd(true); // for messages received meanwhile
    FocusRequestedInput();
}

void PanelChat::FocusRequestedInput()
{
    if (!std::exchange(_isFocusRequested, false)) return;
    if (!_generalChat->Active())
        _whisper->Focus();
    else if (_chatBlock->Active())
        Restart(_refocusing, *this, RefocusInput()); // the reason for the block covers the input field
    else
        _inputField->Focus();
}

Routine PanelChat::PlayClosing()
{
    _isFocusRequested = false;
    SetCanvasGroup(false, 1);
    PlayTouchSound("close");
    _animator->Play("AnimChatClose");
    co_await NextFrame{};
    co_await Seconds{_animator->StateLength()};
    SetCanvasGroup(false, 0);
    _canvas->SetEnabled(false);
    Host()->SetActive(false);
}

void PanelChat::Write()
{
    _isFocusRequested = true;
    AnimShow();
}

// ---- history

EnumAvatarType PanelChat::GetAvatarType(const GameMain::ChatLine& line)
{
    if (IsSpeech(line.Type)) return line.Race < AVATAR_TYPE_NOTICE ? EnumAvatarType(line.Race) : AVATAR_TYPE_UNKNOWN;
    switch (line.Type)
    {
    case CHAT_TYPE_INFO:
    case CHAT_TYPE_DICE_INFO: return AVATAR_TYPE_INFO;
    case CHAT_TYPE_NOTICE:
    case CHAT_TYPE_BIG_NOTICE:
    case CHAT_TYPE_MONARCH_NOTICE:
    case CHAT_TYPE_QMLOCALIZATON: return AVATAR_TYPE_NOTICE;
    default: return AVATAR_TYPE_UNKNOWN;
    }
}

PanelChat::Row PanelChat::MakeRow(const GameMain::ChatLine& line)
{
    // Names in lines that aren't speech are coloured by their markup.
    return {.UserName = IsSpeech(line.Type) ? GameChat::RemoveRichText(line.Username) : line.Username,
            .Message = line.Text,
            .Time = line.Time,
            .Type = line.Username == GamePlayer::Instance().GetName() ? ChatLineType::Outgoing : ChatLineType::Incoming,
            .AvatarType = GetAvatarType(line),
            .ChatType = line.Type,
            .EmpireType = line.Empire,
            .Hash = line.Hash};
}

void PanelChat::RefreshChats()
{
    std::vector<Row> rows;
    if (const ChatSet* set = GameChat::Instance().GetChatSet(MainChatSet))
        for (const GameMain::ChatLine& line : set->Lines)
            if (set->CheckMode(line.Type))
                rows.push_back(MakeRow(line)); // the set may also have lines of disabled types
    _chatDatas->Assign(std::move(rows));
    _listView->ShowSelected(-1); // none
    if (_listView->IsActive()) _listView->ScrollToEnd(true);
}

void PanelChat::OnChattingMessageReceived(const GameMain::ChatLine& chatLine)
{
    const ChatSet* set = GameChat::Instance().GetChatSet(MainChatSet);
    if (!set || !set->CheckMode(chatLine.Type)) return;
    const bool scrollsToNewLine = _listView->IsAtEnd() && _canvasGroup->Interactable;
    _chatDatas->Add(MakeRow(chatLine));
    if (scrollsToNewLine) _listView->ScrollToEnd(true);
}

// ---- tabs

void PanelChat::ToggleChatMode(size_t mode)
{
    GameChat& chat = GameChat::Instance();
    _isAllChatMode = false;
    for (const EnumChatType type : _modes)
        chat.DisableChatMode(MainChatSet, type);
    chat.EnableChatMode(MainChatSet, _modes.at(mode));
    _tabButtons[mode]->SetQuiet(true);
    SetType(_modes[mode]);
    RefreshChats();
}

void PanelChat::ToggleAllChatMode()
{
    if (std::exchange(_isAllChatMode, true)) return;
    for (const EnumChatType type : _modes)
        GameChat::Instance().EnableChatMode(MainChatSet, type);
    _allButton->SetQuiet(true);
    RefreshChats();
}

void PanelChat::ShowWhisper(const std::string& characterName)
{
    _privateButton->SetQuiet(true);
    ShowPrivateChat(true);
    _whisper->GetWhisper(IsBlank(characterName) ? "" : characterName); // opens the conversation
}
}
