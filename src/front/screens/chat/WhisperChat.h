#pragma once
#include "net/packets/GCChat.h"
#include "ui/Button.h"
#include "ui/InputField.h"
#include "ui/Scroller.h"

namespace GameMain::UI::Chat
{
ENUMERATION(CellType, uint8_t, Spacer, MyText, OtherText)

struct WhisperChatData
{
    CellType Type = CellType::Spacer;
    std::string Text{};    // rich text
    glm::vec2 TextSize{0}; // of all its lines
    float CellSize = 0;    // height of its row
};

// A row of a conversation: a message in its bubble.
class WhisperChatCellView final : public ScrollerCell
{
public:
    void SetData(const WhisperChatData& data);
    void Widgets(auto&& bind)
    {
        bind("Bubble", _bubble);
        bind("Bubble/Text", _text);
    }

private:
    Ref<Rectangle> _bubble;
    Ref<Label> _text;
};

class WhisperSpacer final : public ScrollerCell
{
};

// An open conversation. The first row is a spacer that keeps a short conversation at the lower edge.
class WhisperChat final : public Component, public ScrollerDelegate
{
public:
    Signal<void()> BackPressed; // the player wants to see the list of conversations

    void LoadWhisper(const std::string& characterName);   // empty = none
    const std::string& Person() const { return _person; } // name of the other player; empty = none
    void AddWhisper(bool isSelf, const std::string& message);
    void Send(); // sends the text of the input field
    void Focus() const { _input->Focus(); }

    int NumberOfCells(Scroller&) override { return int(_data.size()); }
    float CellSize(Scroller&, int index) override { return _data[size_t(index)].CellSize; }
    Ref<ScrollerCell> CellView(Scroller& scroller, int index) override;

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("History/List", _scroller);
        bind("History/List/MyText", _myTextPrefab);
        bind("History/List/OtherText", _otherTextPrefab);
        bind("History/List/Spacer", _spacerPrefab);
        bind("Name", _textName);
        bind("Input", _input);
        bind("ButtonSend", _buttonSend);
        bind("ButtonBack", _buttonBack);
    }

private:
    void ReceiveWhisper(const std::string& from, const std::string& message);
    void AddNewRow(CellType type, const std::string& text);
    Ref<Object> PrefabOf(CellType type) const;
    float MessagesHeight() const; // of all rows without the spacer
    void ResetSpacer();           // fits its height, and scrolls to the end

    std::vector<WhisperChatData> _data; // the spacer, then the messages; empty while no conversation is open
    std::string _person;
    std::map<std::string, std::string> _drafts; // unsent texts, by the name of the other player
    Ref<Scroller> _scroller;
    Ref<Object> _myTextPrefab, _otherTextPrefab, _spacerPrefab;
    Ref<Label> _textName;
    Ref<InputField> _input;
    Ref<Button> _buttonSend, _buttonBack;
};
}
