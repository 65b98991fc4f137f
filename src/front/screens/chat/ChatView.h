#pragma once
#include "drawing/Picture.h"
#include "model/GameChat.h"
#include "sound/SoundSource.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/ListView.h"

// The chat history: a list that shows each line in a bubble.
namespace GameMain::UI::Chat
{
constexpr int32_t MainChatSet = 0; // the set of GameChat that gets every new line

ENUMERATION(ChatLineType, uint8_t, Incoming, Outgoing)

enum EnumAvatarType : uint8_t // the first nine equal the races in EnumRace
{
    AVATAR_TYPE_WARRIOR_M,
    AVATAR_TYPE_ASSASSIN_W,
    AVATAR_TYPE_SURA_M,
    AVATAR_TYPE_SHAMAN_W,
    AVATAR_TYPE_WARRIOR_W,
    AVATAR_TYPE_ASSASSIN_M,
    AVATAR_TYPE_SURA_W,
    AVATAR_TYPE_SHAMAN_M,
    AVATAR_TYPE_WOLFMAN_M,
    AVATAR_TYPE_NOTICE,
    AVATAR_TYPE_WARNING,
    AVATAR_TYPE_INFO,
    AVATAR_TYPE_UNKNOWN
};

// A row of the list, made from a GameMain::ChatLine of the model.
struct ChatLine
{
    std::string UserName, Message; // rich text
    LocalTime Time{};
    Asset<Picture> Image{};
    Asset<Sound> Audio{};
    ChatLineType Type = ChatLineType::Incoming;
    EnumAvatarType AvatarType = AVATAR_TYPE_UNKNOWN;
    EnumChatType ChatType = CHAT_TYPE_TALKING;
    EnumEmpire EmpireType = EMPIRE_NONE;
    uint32_t Hash = 0;             // identifies the line when a player reports it
    mutable glm::vec2 TextSize{0}; // 0 until a list has measured it

    std::string ToString() const; // for logs
};

bool IsSpeech(EnumChatType type); // said by a player, who can be answered
// Returns the message after a colour tag, which is left open: all text that the caller appends gets the colour, too.
std::string WithColourTag(EnumChatType type, std::string_view message);

class ChatView;

class ChatLineComponent : public ListRow<ChatLine>
{
public:
    const ChatLine& Item() const { return _item; }
    Ref<ChatView> Chat() const { return _chat; }
    void SetData(const ChatLine& item) override;
    void ShowState(RowState state) override; // highlights the line whose sender menu is open
    void ChatEventInvoke() const;
    void ShowLightbox() const;

    void Widgets(auto&& bind)
    {
        bind("Head/Name", _userName);
        bind("Head/Time", _time);
        bind("Head/Flag", _imageFlag);
        bind("Bubble", _bubble);
        bind("Bubble/Message", _message);
        bind("Avatar/Face", _imageAvatar);
    }

private:
    void Initialize(); // at the first SetData(), which comes before Created()
    void ShowAttachments() const;
    void ShowAvatar();
    void ShowFlag();
    void OnClick();

    ChatLine _item;
    Ref<ChatView> _chat;
    Ref<Label> _userName, _time, _message;
    Ref<Button> _bubble;
    Ref<Image> _imageAvatar, _imageFlag;
    Ref<Object> _picture, _lightbox; // null unless the template supports pictures and sounds
    Ref<SoundSource> _audio;
    std::string _defaultStyle; // of the bubble while the line isn't selected
};
class ChatLineIncoming final : public ChatLineComponent
{
};
class ChatLineOutgoing final : public ChatLineComponent
{
};

class ChatView final : public ListView<ChatLine>
{
public:
    using Predicate = std::function<bool(const ChatLine&)>;
    Ref<Object> IncomingTemplate, OutgoingTemplate;
    Signal<void()> MyEvent; // raised by ChatLineComponent::ChatEventInvoke(), which nothing calls yet

    // The list shows either its data source as it is, or those lines of a full data source that pass a filter.
    const Source& FullDataSource() const { return _fullDataSource; }
    void SetFullDataSource(Source full);
    const Predicate& Filter() const { return _filter; }
    void SetFilter(Predicate filter);

    Ref<Object> Select(const ChatLine& line) const // the template for this line
    {
        return line.Type == ChatLineType::Outgoing ? OutgoingTemplate : IncomingTemplate;
    }
    std::array<Ref<Object>, 2> AllTemplates() const { return {IncomingTemplate, OutgoingTemplate}; }
    glm::vec2 TextSize(const ChatLine& line) const;
    bool IsAtEnd() const; // near the end, or scrolling there
    void ScrollToEnd(bool animated);

    void Created() override;
    void FieldsSet() override;
    static void Fields(auto& self, auto&& field)
    {
        ListView::Fields(self, field);
        field("IncomingTemplate", self.IncomingTemplate);
        field("OutgoingTemplate", self.OutgoingTemplate);
        field("MyEvent", self.MyEvent);
    }

protected:
    Ref<Object> TemplateOf(int index) const override { return Select((*DataSource())[size_t(index)]); }
    float HeightOf(int index) const override;

private:
    void ApplyFilter(); // copies the lines that pass the filter from the full data source to the shown one
    Source _fullDataSource;
    Predicate _filter;
};
}
