#include "screens/chat/PopupWhisper.h"
#include "core/Log.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"

namespace GameMain::UI::Chat
{
namespace
{
constexpr size_t MinNameLength = 2;
}

void WhisperPersonCellView::SetData(const WhisperPersonData& item)
{
    _name->SetText(GameChat::RemoveRichText(item.CharacterName));
    _name->SetBold(!item.IsRead);
    _name->SetColour(Theme::Colour(item.IsRead ? "mist" : "bone"));
    _unread->SetActive(!item.IsRead);
    const Ref<WhisperPersonList> list = Host()->FindInParents<WhisperPersonList>();
    SetClickActions(*_buttonRemove, *this, {[this, list] { list->Removed(DataIndex); }});
}

void PopupWhisper::Created()
{
    _list->SetDataSource(_data);
    _list->ItemSelected.Add(*this, [this](int index) { OnSelected(index); });
    _list->Removed.Add(*this, [this](int index) { Remove(index); });
    _whisperChat->BackPressed.Add(*this, [this] { ShowList(); });
    SetClickActions(*_buttonWrite, *this, {[this] { StartWhisper(); }});
    _inputName->Submitted.Add(*this, [this](const std::string&) { _buttonWrite->Click(); });
}

void PopupWhisper::Activated()
{
    Refresh();
    MessageEvents::Instance().EventReceiveWhisper.Add(
        *this, [this](EnumWhisperType, const std::string& from, const std::string& message) {
            ReceiveWhisper(from, !message.empty());
        });
}

void PopupWhisper::Deactivated()
{
    if (MessageEvents::Instantiated()) MessageEvents::Instance().EventReceiveWhisper.Remove(*this);
}

void PopupWhisper::ShowChat(bool isShown) const
{
    _personsPanel->SetActive(!isShown);
    _whisperChat->Host()->SetActive(isShown);
}

void PopupWhisper::Focus() const { _personsPanel->Active() ? _inputName->Focus() : _whisperChat->Focus(); }

// ---- list of conversations

void PopupWhisper::ShowList()
{
    _list->ShowSelected(-1); // none
    _whisperChat->LoadWhisper({});
    ShowChat(false);
}

void PopupWhisper::Refresh()
{
    ShowList();
    Reload();
}

void PopupWhisper::Reload()
{
    std::vector<WhisperPersonData> rows;
    for (const GameChat::Conversation& whisper : GameChat::Instance().GetWhisperList())
        rows.push_back({.CharacterName = whisper->CharacterName, .IsRead = whisper->IsRead});
    _data->Assign(std::move(rows));
}

size_t PopupWhisper::IndexOf(const std::string& characterName) const
{
    return size_t(std::ranges::find(*_data, characterName, &WhisperPersonData::CharacterName) - _data->begin());
}

void PopupWhisper::ReceiveWhisper(const std::string& from, bool hasText)
{
    const bool isOpen = _whisperChat->Person() == from;
    if (isOpen) GameChat::Instance().GetWhisper(from)->IsRead = true;
    const size_t index = IndexOf(from);
    if (index == _data->Count())
        _data->Add({.CharacterName = from, .IsRead = !hasText});
    else if (hasText)
        _data->Set(index, {.CharacterName = from, .IsRead = isOpen});
}

void PopupWhisper::Remove(int index)
{
    GameChat::Instance().DeleteWhisper((*_data)[size_t(index)].CharacterName);
    _data->RemoveAt(size_t(index));
    // Ignores taps for a moment: a double tap would also remove the next conversation.
    EventSystem::Current()->CancelPresses(*_list->Host(), EventSystem::ExpectedContentDelay);
    ShowList();
}

void PopupWhisper::StartWhisper()
{
    const std::string typedName = Trim(_inputName->Value());
    if (typedName.empty()) return; // Enter in an empty field returns the keyboard to the game
    const std::string name = GameRequests::ToServerName(typedName);
    const bool hasValidLength = Length(name) >= MinNameLength && Length(name) <= CHARACTER_NAME_MAX_LEN;
    if (!hasValidLength || !GameRequests::ValidateName(typedName)) return _inputName->Focus();
    _inputName->Set({});
    // Creates the conversation, without a message.
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, GamePlayer::Instance().GetName(), name);
    Reload();
    GetWhisper(name); // opens the conversation
}

// ---- single conversation

void PopupWhisper::GetWhisper(const std::string& characterName)
{
    if (IsBlank(characterName)) return ShowList();
    ShowChat(true);
    const size_t index = IndexOf(characterName);
    if (index < _data->Count())
        _list->Select(int(index)); // calls OnSelected()
    else
        Log::Error("WhisperPersonData not found: {}", characterName);
}

void PopupWhisper::OnSelected(int selectedDataIndex)
{
    const std::string name = (*_data)[size_t(selectedDataIndex)].CharacterName;
    ShowChat(true);
    _data->Set(size_t(selectedDataIndex), {.CharacterName = name, .IsRead = true});
    GameChat::Instance().GetWhisper(name)->IsRead = true;
    SetClickActions(*_buttonReport, *this, {[name] { ChatWindowEvents::Instance().ReportRequestWhisper(name); }});
    _whisperChat->LoadWhisper(name);
    _whisperChat->Focus();
}
}
