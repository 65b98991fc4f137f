#pragma once
#include "model/GameMessenger.h"
#include "ui/Image.h"
#include "ui/ListView.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
ENUMERATION(EnumMessengerItemType, uint8_t, Friend, Guild, Family)

struct MessengerItem
{
    std::string CharacterName;
    EnumMessengerItemType ItemType = EnumMessengerItemType::Friend;
    EnumMessengerMemberState MemberState = EnumMessengerMemberState::Offline;
    const std::string& Key() const { return CharacterName; }
};

class MessengerItemCellView final : public ListRow<MessengerItem>
{
public:
    void SetData(const MessengerItem& item) override;
    void ShowState(RowState state) override;
    void Widgets(auto&& bind)
    {
        bind("Name", _name);
        bind("State", _state);
    }

private:
    bool _isOnline = false;
    Ref<Label> _name;
    Ref<Image> _state;
};

class MessengerList final : public ListView<MessengerItem>
{
};

// Lists friends and guild members with their online state. The player can whisper to them, add friends, and remove
// friends or members.
class PanelMessenger final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelMessenger";

    void Reload();
    void CellViewSelected(); // makes the buttons act on the selected player
    void OnEventMessengerAdd() { Reload(); }
    void OnEventMessengerRemove() { Reload(); }

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Close", _buttonClose);
        bind("Window/Tabs/Friends", _tabs[0]);
        bind("Window/Tabs/Guild", _tabs[1]);
        bind("Window/Tabs/Family", _tabs[2]);
        bind("Window/Rows/List", _list);
        bind("Window/Rows/Nobody", _emptyHint);
        bind("Window/Actions/Buttons/ButtonRemove", _buttonRemove);
        bind("Window/Actions/Buttons/ButtonWhisper", _buttonWhisper);
        bind("Window/Actions/ButtonAddFriend", _buttonAddFriend);
        bind("DialogInfo", _dialogInfo);
        bind("DialogWhisper", _dialogWhisper);
        bind("DialogAddFriend", _dialogAddFriend);
    }

private:
    using enum EnumMessengerItemType;
    void ShowTab(EnumMessengerItemType type);
    void UpdateOnlineState(EnumMessengerGroup group, const std::string& name, EnumMessengerMemberState state);
    bool CanExpelMembers() const;
    void ConfirmRemoval(const std::string& name);
    void ConfirmExpulsion(const std::string& name);
    void OpenWhisperDialog(const std::string& name);
    void OpenAddFriendDialog();

    EnumMessengerItemType _currentType = Friend; // of the selected tab
    std::shared_ptr<ObservableList<MessengerItem>> _data = std::make_shared<ObservableList<MessengerItem>>();
    Ref<MessengerList> _list;
    Ref<Object> _emptyHint; // shown while the list is empty
    Ref<Toggle> _tabs[3];   // by EnumMessengerItemType
    Ref<Button> _buttonClose, _buttonRemove, _buttonWhisper, _buttonAddFriend;
    Ref<UI::Dialogs::PopupDialogInfo> _dialogInfo;
    Ref<UI::Dialogs::PopupDialogPassword> _dialogWhisper, _dialogAddFriend; // for any short text
};
}
