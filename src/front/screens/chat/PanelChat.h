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

// The chat window: messages by type, private conversations, and an input field. Opening and closing are animated.
class PanelChat final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelChat";
    Signal<void()> Closed;

    void AnimShow();
    void AnimHide();
    void Write(); // opens the chat and focuses its input field

    void SendChat(std::string_view text = {}); // empty = the text of the input field
    void SetType(EnumChatType type);           // chat type of the next message
    void OnTypeChanged();

    void ToggleChatMode(size_t mode); // shows a single chat type; mode: index into _modes
    void ToggleAllChatMode();         // shows all of them
    void RefreshChats();
    void ShowWhisper(const std::string& characterName); // blank = the list of all conversations
    void OnChattingMessageReceived(const ChatLine& chatLine);
    void DeselectLine() const { _listView->ShowSelected(-1); } // the line whose sender menu was open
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
        bind("Window/General/Types", _typeMenu);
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
    using Row = UI::Chat::ChatLine;
    // The chat types with a tab, in the order of the tabs.
    static constexpr std::array _modes{CHAT_TYPE_TALKING, CHAT_TYPE_PARTY, CHAT_TYPE_GUILD, CHAT_TYPE_SHOUT,
                                       CHAT_TYPE_INFO};

    void BindButtons();
    void ShowPrivateChat(bool isPrivate);
    void SetCanvasGroup(bool takesInput, float alpha) const;
    Routine PlayOpening();
    Routine PlayClosing();
    void FocusRequestedInput(); // does nothing unless Write() has requested the focus
    static Row MakeRow(const ChatLine& line);

    // ---- sending, and its rules (PanelChatRules.cpp)
    void BindInputField();
    void SetInputLimit();
    void ClearInput();    // after sending, or pretending to
    bool StartCooldown(); // false if the last cooldown of the chat type hasn't ended
    static bool IsFiltered(const std::string& text);
    void PretendToSend(IGameEntity& speaker, const std::string& text);
    std::optional<std::string> FindRestriction() const; // why the player can't use the chat type; none if allowed
    double CooldownLeft() const                         // seconds; negative once it has ended
    {
        return (_type == CHAT_TYPE_SHOUT ? _shoutTime : _chatTime) - Clock::UnscaledTime();
    }
    std::string CooldownText() const;
    void Block(const std::string& reason) const; // shows the reason over the input field
    Routine UpdateBlockRegularly();
    Routine RefocusInput();

    EnumChatType _type = CHAT_TYPE_TALKING; // of the next message
    bool _isAllChatMode = false;
    bool _isFocusRequested = false;       // focus the input field as soon as the chat is open
    double _chatTime = 0, _shoutTime = 0; // when the player may write or shout again, by Clock::UnscaledTime()
    std::shared_ptr<ObservableList<Row>> _chatDatas = std::make_shared<ObservableList<Row>>(); // shown by _listView
    RoutineHandle _animation, _refocusing;

    Ref<Canvas> _canvas;
    Ref<Group> _canvasGroup;
    Ref<Animator> _animator;
    Ref<Object> _generalChat, _privateChat, _typeMenu, _chatBlock, _badge;
    Ref<UI::Chat::ChatView> _listView;
    Ref<UI::Chat::PopupWhisper> _whisper;
    Ref<InputField> _inputField;
    Ref<Label> _textType, _textChatBlock;
    Ref<Button> _buttonClose, _buttonScrollDown, _buttonSend, _typeButtons[4];
    Ref<Toggle> _allButton, _privateButton, _tabButtons[_modes.size()];
};
}
