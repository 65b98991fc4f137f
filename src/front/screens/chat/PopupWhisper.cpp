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
void WhisperPersonCellView::SetData(const WhisperPersonData& item)
{
    _name->SetText(GameChat::RemoveRichText(item.CharacterName));
    _name->SetBold(!item.IsRead);
    _name->SetColour(Theme::Colour(item.IsRead ? "mist" : "bone"));
    _unread->SetActive(!item.IsRead);
    const Ref<WhisperPersonList> list = Host()->InParents<WhisperPersonList>();
    SetClicks(*_buttonRemove, *this, {[this, list] { list->Removed(DataIndex); }});
}

void PopupWhisper::Created()
{
    _list->SetDataSource(_data);
    _list->ItemSelected.Add(*this, [this](int index) { OnSelected(index); });
    _list->Removed.Add(*this, [this](int index) { Remove(index); });
    _whisperChat->Back.Add(*this, [this] { GetWhisper({}); });
    SetClicks(*_buttonWrite, *this, {[this] { StartWhisper(); }});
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

void PopupWhisper::Refresh()
{
    GetWhisper({});
    Reload();
}

void PopupWhisper::Reload()
{
    std::vector<WhisperPersonData> persons;
    for (const GameChat::Conversation& whisper : GameChat::Instance().GetWhisperList())
        persons.push_back({whisper->CharacterName, whisper->IsRead});
    _data->Assign(std::move(persons));
}

size_t PopupWhisper::IndexOf(const std::string& characterName) const
{
    return size_t(std::ranges::find(*_data, characterName, &WhisperPersonData::CharacterName) - _data->begin());
}

void PopupWhisper::ReceiveWhisper(const std::string& from, bool hasText)
{
    const size_t known = IndexOf(from);
    const bool isOpen = _whisperChat->Person() == from;
    if (isOpen) GameChat::Instance().GetWhisper(from)->IsRead = true;
    if (known == _data->Count())
        _data->Add({from, !hasText});
    else if (hasText)
        _data->Set(known, {from, isOpen});
}

void PopupWhisper::Remove(int index)
{
    GameChat::Instance().DeleteWhisper((*_data)[size_t(index)].CharacterName);
    _data->RemoveAt(size_t(index));
    // a second tap would remove the next conversation.
    EventSystem::Current()->CancelPresses(*_list->Host(), EventSystem::ExpectedContentDelay);
    GetWhisper({});
}

void PopupWhisper::StartWhisper()
{
    const std::string typed = Trim(_inputName->Value()), name = GameRequests::ToServerName(typed);
    if (typed.empty()) return; // Enter on an empty line returns the keyboard to the game
    if (Length(name) < 2 || Length(name) > 24 || !GameRequests::ValidateName(typed)) return _inputName->Focus();
    _inputName->Set({});
    GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, GamePlayer::Instance().GetName(), name);
    Reload();
    GetWhisper(name);
}

// ---- single conversation

void PopupWhisper::GetWhisper(const std::string& characterName)
{
    if (IsBlank(characterName))
    {
        _list->ShowSelected(-1);
        _whisperChat->LoadWhisper({});
        return ShowChat(false);
    }
    ShowChat(true);
    const size_t known = IndexOf(characterName);
    if (known < _data->Count())
        _list->Select(int(known));
    else
        Log::Error("WhisperPersonData not found: {}", characterName);
}

void PopupWhisper::OnSelected(int selectedDataIndex)
{
    const std::string name = (*_data)[size_t(selectedDataIndex)].CharacterName;
    ShowChat(true);
    _data->Set(size_t(selectedDataIndex), {name, true});
    GameChat::Instance().GetWhisper(name)->IsRead = true;
    SetClicks(*_buttonReport, *this, {[name] { ChatWindowEvents::Instance().ReportRequestWhisper(name); }});
    _whisperChat->LoadWhisper(name);
    _whisperChat->Focus();
}
}
