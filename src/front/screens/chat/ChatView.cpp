#include "screens/chat/ChatView.h"
#include "core/TextureManager.h"
#include "drawing/Theme.h"
#include "model/events/ChatWindowEvents.h"
#include "text/Encoding.h"
#include "text/Format.h"
#include "text/TextLayout.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain::UI::Chat
{
namespace
{
constexpr float Head = 27, Face = 50;                   // heights
constexpr glm::vec2 Margin{15, 9}, MostText{422, 1e6f}; // text margins in the bubble; largest text size
constexpr float Near = 0.2f;                            // share of the history that counts as its end

UtcTime ToUtc(LocalTime time) // uses today's UTC offset, as all lines are recent
{
    return Clock::UtcNow() - (Clock::LocalNow() - time);
}
}

std::string ChatLine::ToString() const { return Format("{0} [{1}]: {2}", Time, UserName, Message); }

bool IsSpeech(EnumChatType type)
{
    return type == CHAT_TYPE_TALKING || type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD || type == CHAT_TYPE_SHOUT;
}

std::string Coloured(EnumChatType type, std::string_view message)
{
    const Colour colour = GameChat::GetColor(type);
    return fmt::format("<color=#{:02X}{:02X}{:02X}{:02X}>{}", colour.r, colour.g, colour.b, colour.a, message);
}

// ---- rows

void ChatLineComponent::Prepare()
{
    if (_chat) return;
    _style = _buttonChatEvent->Style;
    _chat = Host()->InParents<ChatView>();
    _picture = Host()->Find("Picture");
    _lightbox = Host()->Find("Lightbox");
    if (const Ref<Object> audio = Host()->Find("Audio")) _audio = audio->Get<SoundSource>();
    _buttonChatEvent->Clicked.Add(*this, [this] { OnClick(); });
}

void ChatLineComponent::SetData(const ChatLine& item)
{
    Prepare();
    _item = item;
    _userName->SetText(item.UserName);
    _message->SetText(Coloured(item.ChatType, item.Message) + "</color>");
    _time->SetText(Format("[{0:HH:mm:ss}]", item.Time));
    _buttonChatEvent->GetRectangle().SetSize(_chat->TextSize(item) + 2.0f * Margin);
    ShowAttachments();
    ShowFlag();
    ShowAvatar();
}

void ChatLineComponent::ShowState(RowState state)
{
    _buttonChatEvent->Style = state == RowState::Selected ? "said.lit" : _style;
}

void ChatLineComponent::ShowAttachments() const
{
    if (_picture)
    {
        _picture->SetActive(bool(_item.Image));
        _picture->Get<Image>()->SetPicture(_item.Image);
    }
    if (_audio)
    {
        _audio->Host()->SetActive(bool(_item.Audio));
        _audio->Sound = _item.Audio;
    }
}

void ChatLineComponent::ShowFlag()
{
    static constexpr const char* Flags[] = {"", "ui/Common/Empire/empire_a_small.png",
                                            "ui/Common/Empire/empire_b_small.png",
                                            "ui/Common/Empire/empire_c_small.png"};
    const bool hasFlag = !IsBlank(_item.UserName) && _item.EmpireType > EMPIRE_NONE && _item.EmpireType < EMPIRE_NUM;
    _imageFlag->Host()->SetActive(hasFlag);
    if (hasFlag) _imageFlag->SetPicture(TextureManager::Instance().GetOrCreateSprite(Flags[_item.EmpireType]));
}

void ChatLineComponent::ShowAvatar()
{
    static constexpr const char* Signs[] = {"notice", "warning", "info", "unknown"};
    const EnumAvatarType avatar = _item.AvatarType;
    const bool isSign = avatar >= AVATAR_TYPE_NOTICE && avatar <= AVATAR_TYPE_UNKNOWN;
    _imageAvatar->SetPicture(TextureManager::Instance().GetOrCreateSprite(
        isSign ? fmt::format("ui/Main/icon_chat_{}.png", Signs[avatar - AVATAR_TYPE_NOTICE])
               : UILogicHelper::GetRaceToFaceImage(EnumRace(avatar))));
}

void ChatLineComponent::OnClick()
{
    if (!IsSpeech(_item.ChatType)) return;
    _chat->ShowSelected(DataIndex);
    ChatWindowEvents::Instance().ShowChatAction(_item.UserName, _item.ChatType, _item.Message, ToUtc(_item.Time),
                                                _item.Hash);
}

void ChatLineComponent::ChatEventInvoke() const { _chat->MyEvent(); }

void ChatLineComponent::ShowLightbox() const
{
    if (!_lightbox || !_item.Image) return;
    _lightbox->InChildren<Image>(true)->SetPicture(_item.Image);
    _lightbox->SetActive(true);
}

// ---- the list

void ChatView::Created()
{
    if (_full) return;
    _full = std::make_shared<ObservableList<ChatLine>>();
    if (DataSource()) _full->Assign(DataSource()->Items());
    _full->Changed.Add(*this, [this] { Rebuild(); });
}

void ChatView::FieldsSet()
{
    for (const Ref<Object>& original : AllTemplates())
        if (original) original->SetActive(false);
    ListView::FieldsSet();
}

void ChatView::SetFullDataSource(Source full)
{
    if (_full) _full->Changed.Remove(*this);
    _full = std::move(full);
    if (_full) _full->Changed.Add(*this, [this] { Rebuild(); });
    Rebuild();
}

void ChatView::SetFilter(Predicate filter)
{
    _filter = std::move(filter);
    Rebuild();
}

void ChatView::Rebuild()
{
    std::vector<ChatLine> shown;
    if (_full)
        std::ranges::copy_if(*_full, std::back_inserter(shown),
                             [this](const ChatLine& line) { return !_filter || _filter(line); });
    if (!DataSource()) SetDataSource(std::make_shared<ObservableList<ChatLine>>());
    DataSource()->Assign(std::move(shown));
}

glm::vec2 ChatView::TextSize(const ChatLine& line) const
{
    static TextLayout text;
    if (line.TextSize.y > 0) return line.TextSize;
    text.Set(line.Message, Theme::TextStyle("text"), {.width = MostText.x});
    return line.TextSize = glm::max(glm::ceil(text.Size()), glm::vec2(12, 26));
}

float ChatView::HeightOf(int index) const
{
    return std::max(Face, Head + TextSize((*DataSource())[size_t(index)]).y + 2 * Margin.y);
}

bool ChatView::IsAtEnd() const
{
    const ScrollArea& area = Rows().Area();
    return area.Hidden().y <= 0 || area.Position().y <= Near || Rows().IsJumping();
}

void ChatView::ScrollToEnd(bool animated)
{
    if (Count() > 0) ScrollTo(Count() - 1, animated);
}
}
