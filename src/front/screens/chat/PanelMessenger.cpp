#include "screens/chat/PanelMessenger.h"
#include "core/TextureManager.h"
#include "drawing/Theme.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "model/events/MessengerEvents.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
bool HasLength(const std::string& text, size_t min, size_t max)
{
    return !IsBlank(text) && Length(text) >= min && Length(text) <= max;
}
}

void MessengerItemCellView::SetData(const MessengerItem& item)
{
    _isOnline = item.MemberState == EnumMessengerMemberState::Online;
    _name->SetText(GameChat::RemoveRichText(item.CharacterName));
    _name->SetBold(_isOnline);
    _state->SetPicture(TextureManager::Instance().GetOrCreateSprite(_isOnline ? "ui/Messenger/online.png"
                                                                              : "ui/Messenger/offline.png"));
}

void MessengerItemCellView::ShowState(RowState state)
{
    ListRow::ShowState(state);
    const char* const defaultColour = _isOnline ? "bone" : "mist";
    _name->SetColour(Theme::Colour(state == RowState::Selected ? "brass.light" : defaultColour));
}

void PanelMessenger::Created()
{
    SetClickActions(*_buttonClose, *this, {[this] { Host()->SetActive(false); }});
    SetClickActions(*_buttonAddFriend, *this, {[this] { OpenAddFriendDialog(); }});
    _list->SetDataSource(_data);
    _list->ItemSelected.Add(*this, [this](int) { CellViewSelected(); });
    for (const EnumMessengerItemType type : {Friend, Guild, Family})
        _tabs[size_t(type)]->Changed.Add(*this, [this, type](bool isOn) {
            if (isOn) ShowTab(type);
        });
    _tabs[size_t(Friend)]->SetQuiet(true);

    using enum EnumMessengerMemberState;
    MessengerEvents& events = MessengerEvents::Instance();
    events.EventMessengerAdd.Add(*this, [this](EnumMessengerGroup, const std::string&) { OnEventMessengerAdd(); });
    events.EventMessengerRemove.Add(*this,
                                    [this](EnumMessengerGroup, const std::string&) { OnEventMessengerRemove(); });
    events.EventMessengerLogin.Add(
        *this, [this](EnumMessengerGroup group, const std::string& name) { UpdateOnlineState(group, name, Online); });
    events.EventMessengerLogout.Add(
        *this, [this](EnumMessengerGroup group, const std::string& name) { UpdateOnlineState(group, name, Offline); });
}

void PanelMessenger::Activated()
{
    // A dialog may still be open from last time.
    for (const Ref<Object>& dialog : {_dialogInfo->Host(), _dialogWhisper->Host(), _dialogAddFriend->Host()})
        dialog->SetActive(false);
    Reload();
}

// ---- rows

bool PanelMessenger::CanExpelMembers() const
{
    return GameGuild::Instance().MainPlayerHasAuthority(GUILD_AUTH_REMOVE_MEMBER) && GameGuild::Instance().GetGuildId();
}

void PanelMessenger::ShowTab(EnumMessengerItemType type)
{
    _currentType = type;
    Reload();
}

void PanelMessenger::Reload()
{
    const bool hasGuild = GameGuild::Instance().GetGuildId();
    if (!hasGuild && _currentType == Guild) // the player has left the guild
    {
        _tabs[size_t(Friend)]->SetQuiet(true);
        _currentType = Friend;
    }
    _tabs[size_t(Guild)]->Host()->SetActive(hasGuild);
    _buttonAddFriend->Host()->SetActive(_currentType == Friend);
    _buttonRemove->Host()->SetActive(_currentType == Friend || (_currentType == Guild && CanExpelMembers()));
    _buttonRemove->Interactable = false; // until a row is selected
    _buttonWhisper->Interactable = false;

    std::vector<MessengerItem> rows; // stays empty on the family tab: the model has no such list
    const auto addRows = [&](const auto& members) {
        for (const auto& [name, state] : members)
            rows.push_back({.CharacterName = name, .ItemType = _currentType, .MemberState = state});
    };
    if (_currentType == Friend) addRows(GameMessenger::Instance().GetFriendList());
    if (_currentType == Guild) addRows(GameMessenger::Instance().GetGuildList());
    _emptyHint->SetActive(rows.empty());
    _list->ShowSelected(-1);
    _data->Assign(std::move(rows));
    _list->ScrollTo(0);
}

// Also shows new friends: the server announces them only by their online state.
void PanelMessenger::UpdateOnlineState(EnumMessengerGroup group, const std::string& name,
                                       EnumMessengerMemberState state)
{
    const auto row = std::ranges::find(*_data, name, &MessengerItem::CharacterName);
    if (row != _data->end())
        _data->Set(size_t(row - _data->begin()),
                   {.CharacterName = name, .ItemType = row->ItemType, .MemberState = state});
    else if (IsActive() && _currentType == (group == EnumMessengerGroup::Guild ? Guild : Friend))
        Reload();
}

void PanelMessenger::CellViewSelected()
{
    const std::string name = _list->SelectedItem()->CharacterName;
    _buttonRemove->Interactable =
        _currentType == Friend || (CanExpelMembers() && GameGuild::Instance().IsMemberByName(name));
    SetClickActions(*_buttonRemove, *this, {[this, name] {
        if (_currentType == Friend)
            ConfirmRemoval(name);
        else
            ConfirmExpulsion(name);
    }});
    _buttonWhisper->Interactable = true;
    SetClickActions(*_buttonWhisper, *this, {[this, name] { OpenWhisperDialog(name); }});
}

// ---- dialogs

void PanelMessenger::ConfirmRemoval(const std::string& name)
{
    const auto remove = [name] {
        GameRequests::Instance().SendMessengerRemovePacket(/*key=*/name, name);
        GameMessenger::Instance().RemoveFriend(name);
    };
    _dialogInfo->ShowDialog(GameChat::RemoveRichText(name), TR::LocalizeGame("MESSENGER_DO_YOU_DELETE"), "OK", remove,
                            "CANCEL", {});
}

void PanelMessenger::ConfirmExpulsion(const std::string& name)
{
    const auto expel = [this, name] {
        if (const GuildMemberData* member = GameGuild::Instance().GetMemberDataByName(name))
            GameRequests::Instance().SendGuildRemoveMemberPacket(member->PlayerId);
        Reload();
    };
    const std::string label = GameChat::RemoveRichText(name);
    _dialogInfo->ShowDialog(label, label + " " + TR::LocalizeGame("GUILD_MEMBEROUT_NOMAL"), "OK", expel, "CANCEL", {});
}

void PanelMessenger::OpenWhisperDialog(const std::string& name)
{
    constexpr size_t MaxMessageLength = 255;
    const std::string title = TR::LocalizeInterface("MESSENGER_WHISPER");
    const auto send = [this, name] {
        // The dialog for passwords also asks for other texts.
        const std::string text = _dialogWhisper->GetInputPassword()->Value();
        if (!HasLength(text, 1, MaxMessageLength)) return;
        GameChat::Instance().AppendWhisper(WHISPER_TYPE_CHAT, GamePlayer::Instance().GetName(), name, text);
        GameRequests::Instance().SendWhisperPacket(name, text);
    };
    _dialogWhisper->ShowDialog(title + " - [" + GameChat::RemoveRichText(name) + "]", title, "OK", send, "CANCEL", {});
}

void PanelMessenger::OpenAddFriendDialog()
{
    constexpr size_t MinNameLength = 2;
    const auto add = [this] {
        const std::string name = Trim(_dialogAddFriend->GetInputPassword()->Value());
        if (HasLength(name, MinNameLength, CHARACTER_NAME_MAX_LEN) &&
            !GameRequests::Instance().SendMessengerAddByNamePacket(name))
            _dialogAddFriend->StayOpen();
    };
    _dialogAddFriend->SetMinLength(MinNameLength);
    _dialogAddFriend->ShowDialog(TR::LocalizeInterface("MESSENGER_ADD_FRIEND"), "", "OK", add, "CANCEL", {});
}
}
