#pragma once
#include "runtime/Routine.h"
#include "screens/chat/ChatView.h"
#include "screens/chat/PopupWhisper.h"
#include "ui/Animator.h"
#include "ui/Canvas.h"
#include "ui/Group.h"
#include "ui/InputField.h"
#include "ui/Toggle.h"

namespace GameMain
{
class IGameEntity;

// The chat window: messages by type, private conversations, and an input line. Opening and closing are animated.
class PanelChat final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelChat";
    Signal<void()> Closed;

    void AnimShow();
    void AnimHide();
    void Write(); // opens the chat and focuses the input line

    void SendChat(std::string_view text = {}); // empty = the text of the input line
    void SetType(EnumChatType type);           // chat type of the next message
    void OnTypeChanged();

    void ToggleChatMode(size_t mode); // shows a single chat type; mode: index into _modes
    void ToggleAllChatMode();
    void RefreshChats();
    void ShowWhisper(const std::string& characterName); // blank = the list of all conversations
    void OnChattingMessageReceived(const ChatLine& chatLine);
    void Unmark() const { _listView->ShowSelected(-1); } // once the sender menu is closed
    static UI::Chat::EnumAvatarType GetAvatarType(const ChatLine& line);

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Update(float) override { _badge->SetActive(GameChat::Instance().HasUnreadWhisper()); }
    void Widgets(auto&& bind)
    {
        bind(".", _canvas);
        bind(".", _canvasGroup);
        bind(".", _animator);
        bind("Window/Close", _buttonClose);
        bind("Window/General", _generalChat);
        bind("Window/General/History/List", _listView);
        bind("Window/General/History/ButtonDown", _buttonScrollDown);
        bind("Window/General/ButtonType/Text", _textType);
        bind("Window/General/Types", _types);
        bind("Window/General/Types/Normal", _typeButtons[0]);
        bind("Window/General/Types/Shout", _typeButtons[1]);
        bind("Window/General/Types/Party", _typeButtons[2]);
        bind("Window/General/Types/Guild", _typeButtons[3]);
        bind("Window/General/Input", _inputField);
        bind("Window/General/Block", _chatBlock);
        bind("Window/General/Block/Text", _textChatBlock);
        bind("Window/General/ButtonSend", _buttonSend);
        bind("Window/Private", _privateChat);
        bind("Window/Private/PopupWhisper", _whisper);
        bind("Window/Tabs/All", _allButton);
        bind("Window/Tabs/Talk", _tabButtons[0]);
        bind("Window/Tabs/Party", _tabButtons[1]);
        bind("Window/Tabs/Guild", _tabButtons[2]);
        bind("Window/Tabs/Shout", _tabButtons[3]);
        bind("Window/Tabs/Info", _tabButtons[4]);
        bind("Window/Tabs/Private", _privateButton);
        bind("Window/Tabs/Private/Badge", _badge);
    }

private:
    using Line = UI::Chat::ChatLine;
    // In the order of the tabs.
    static constexpr std::array _modes{CHAT_TYPE_TALKING, CHAT_TYPE_PARTY, CHAT_TYPE_GUILD, CHAT_TYPE_SHOUT,
                                       CHAT_TYPE_INFO};

    void BindButtons();
    void ShowArea(bool isPrivate);
    void SetOpen(bool isOpen, float alpha) const; // isOpen: whether it takes input
    Routine Show();
    Routine Hide();
    void TakeCaret(); // focuses the input line if Write() has asked for it
    static Line RowOf(const ChatLine& line);

    // ---- sending, and its rules (PanelChatRules.cpp)
    void BindLine();
    void LimitLine();
    void EndLine();              // clears the line, after sending or pretending to
    bool IsTooEarly(double now); // if not, the next pause begins
    static bool IsFiltered(const std::string& text);
    void PretendToSend(IGameEntity& speaker, const std::string& text);
    std::optional<std::string> RuleAgainst() const; // why the player can't use the chosen chat type; none if allowed
    double PauseLeft(double now) const { return (_type == CHAT_TYPE_SHOUT ? _shoutTime : _chatTime) - now; }
    std::string PauseText(double now) const;
    void Block(const std::string& why) const;
    Routine WatchBlock();
    Routine ReturnToLine();

    EnumChatType _type = CHAT_TYPE_TALKING;
    bool _isAllChatMode = false, _isWriting = false; // _isWriting: focus the input line once the chat is open
    double _chatTime = 0, _shoutTime = 0;            // when the pauses end
    std::shared_ptr<ObservableList<Line>> _chatDatas = std::make_shared<ObservableList<Line>>();
    RoutineHandle _animation, _return;

    Ref<Canvas> _canvas;
    Ref<Group> _canvasGroup;
    Ref<Animator> _animator;
    Ref<Object> _generalChat, _privateChat, _types, _chatBlock, _badge;
    Ref<UI::Chat::ChatView> _listView;
    Ref<UI::Chat::PopupWhisper> _whisper;
    Ref<InputField> _inputField;
    Ref<Label> _textType, _textChatBlock;
    Ref<Button> _buttonClose, _buttonScrollDown, _buttonSend, _typeButtons[4];
    Ref<Toggle> _allButton, _privateButton, _tabButtons[_modes.size()];
};
}
