#pragma once
#include "screens/chat/WhisperChat.h"
#include "ui/ListView.h"

namespace GameMain::UI::Chat
{
struct WhisperPersonData
{
    std::string CharacterName;
    bool IsRead = false;
    const std::string& Key() const { return CharacterName; }
};

class WhisperPersonCellView final : public ListRow<WhisperPersonData>
{
public:
    void SetData(const WhisperPersonData& item) override;
    void Widgets(auto&& bind)
    {
        bind("Name", _name);
        bind("Unread", _unread);
        bind("Button", _buttonRemove);
    }

private:
    Ref<Label> _name;
    Ref<Object> _unread;
    Ref<Button> _buttonRemove;
};

class WhisperPersonList final : public ListView<WhisperPersonData>
{
public:
    Signal<void(int index)> Removed;
};

// Private messages: all conversations, or one of them.
class PopupWhisper final : public Component
{
public:
    void GetWhisper(const std::string& characterName); // opens an existing conversation; blank = shows the list
    void Focus() const;                                // focuses the visible input field
    void Refresh();                                    // shows the list with the current conversations
    void Reload();
    void OnSelected(int selectedDataIndex);

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("Persons", _personsPanel);
        bind("Persons/History/List", _list);
        bind("Persons/Input", _inputName);
        bind("Persons/ButtonWrite", _buttonWrite);
        bind("Chat", _whisperChat);
        bind("Chat/ButtonReport", _buttonReport);
    }

private:
    void ShowList();
    void ShowChat(bool isShown) const; // false = shows the list instead
    void StartWhisper();               // with the player whose name was typed
    void Remove(int index);            // deletes a conversation
    void ReceiveWhisper(const std::string& from, bool hasText);
    size_t IndexOf(const std::string& characterName) const; // the number of rows if there is none

    std::shared_ptr<ObservableList<WhisperPersonData>> _data = std::make_shared<ObservableList<WhisperPersonData>>();
    Ref<Object> _personsPanel;
    Ref<WhisperPersonList> _list;
    Ref<InputField> _inputName;
    Ref<Button> _buttonWrite, _buttonReport;
    Ref<WhisperChat> _whisperChat;
};
}
