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
constexpr float HeaderHeight = 27; // name and time above the bubble
constexpr float AvatarHeight = 50;
constexpr float MaxTextWidth = 422;
constexpr glm::vec2 MinTextSize{12, 26};
constexpr glm::vec2 TextMargin{15, 9}; // between the text and the edge of its bubble
constexpr float EndZone = 0.2f;        // scroll positions up to this count as the end; 0 = end, 1 = start

UtcTime ToUtc(LocalTime time) // with the current UTC offset, as all lines are recent
{
    return Clock::UtcNow() - (Clock::LocalNow() - time);
}
}

std::string ChatLine::ToString() const { return Format("{0} [{1}]: {2}", Time, UserName, Message); }

bool IsSpeech(EnumChatType type)
{
    return type == CHAT_TYPE_TALKING || type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD || type == CHAT_TYPE_SHOUT;
}

std::string WithColourTag(EnumChatType type, std::string_view message)
{
    const Colour colour = GameChat::GetColor(type);
    return fmt::format("<color=#{:02X}{:02X}{:02X}{:02X}>{}", colour.r, colour.g, colour.b, colour.a, message);
}

// ---- rows

void ChatLineComponent::Initialize()
{
    if (_chat) return;
    _defaultStyle = _bubble->Style;
    _chat = Host()->FindInParents<ChatView>();
    _picture = Host()->Find("Picture");
    _lightbox = Host()->Find("Lightbox");
    if (const Ref<Object> audio = Host()->Find("Audio")) _audio = audio->Get<SoundSource>();
    _bubble->Clicked.Add(*this, [this] { OnClick(); });
}

void ChatLineComponent::SetData(const ChatLine& item)
{
    Initialize();
    _item = item;
    _userName->SetText(item.UserName);
    _message->SetText(WithColourTag(item.ChatType, item.Message) + "</color>");
    _time->SetText(Format("[{0:HH:mm:ss}]", item.Time));
    _bubble->GetRectangle().SetSize(_chat->TextSize(item) + 2.0f * TextMargin);
    ShowAttachments();
    ShowFlag();
    ShowAvatar();
}

void ChatLineComponent::ShowState(RowState state)
{
    _bubble->Style = state == RowState::Selected ? "said.lit" : _defaultStyle;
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
    // By EnumEmpire.
    static constexpr const char* Flags[] = {"", "ui/Common/Empire/empire_a_small.png",
                                            "ui/Common/Empire/empire_b_small.png",
                                            "ui/Common/Empire/empire_c_small.png"};
    const bool hasFlag = !IsBlank(_item.UserName) && _item.EmpireType > EMPIRE_NONE && _item.EmpireType < EMPIRE_NUM;
    _imageFlag->Host()->SetActive(hasFlag);
    if (hasFlag) _imageFlag->SetPicture(TextureManager::Instance().GetOrCreateSprite(Flags[_item.EmpireType]));
}

void ChatLineComponent::ShowAvatar()
{
    static constexpr const char* Icons[] = {"notice", "warning", "info", "unknown"}; // from AVATAR_TYPE_NOTICE on
    const EnumAvatarType avatar = _item.AvatarType;
    const bool isIcon = avatar >= AVATAR_TYPE_NOTICE && avatar <= AVATAR_TYPE_UNKNOWN;
    const std::string address = isIcon ? fmt::format("ui/Main/icon_chat_{}.png", Icons[avatar - AVATAR_TYPE_NOTICE])
                                       : UILogicHelper::GetRaceToFaceImage(EnumRace(avatar));
    _imageAvatar->SetPicture(TextureManager::Instance().GetOrCreateSprite(address));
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
    _lightbox->FindInChildren<Image>(true)->SetPicture(_item.Image);
    _lightbox->SetActive(true);
}

// ---- the list

void ChatView::Created()
{
    if (_fullDataSource) return; // set already
    _fullDataSource = std::make_shared<ObservableList<ChatLine>>();
    if (DataSource()) _fullDataSource->Assign(DataSource()->Items());
    _fullDataSource->Changed.Add(*this, [this] { ApplyFilter(); });
}

void ChatView::FieldsSet()
{
    for (const Ref<Object>& rowTemplate : AllTemplates())
        if (rowTemplate) rowTemplate->SetActive(false);
    ListView::FieldsSet();
}

void ChatView::SetFullDataSource(Source full)
{
    if (_fullDataSource) _fullDataSource->Changed.Remove(*this);
    _fullDataSource = std::move(full);
    if (_fullDataSource) _fullDataSource->Changed.Add(*this, [this] { ApplyFilter(); });
    ApplyFilter();
}

void ChatView::SetFilter(Predicate filter)
{
    _filter = std::move(filter);
    ApplyFilter();
}

void ChatView::ApplyFilter()
{
    std::vector<ChatLine> visible;
    if (_fullDataSource)
        std::ranges::copy_if(*_fullDataSource, std::back_inserter(visible),
                             [this](const ChatLine& line) { return !_filter || _filter(line); });
    if (!DataSource()) SetDataSource(std::make_shared<ObservableList<ChatLine>>());
    DataSource()->Assign(std::move(visible));
}

glm::vec2 ChatView::TextSize(const ChatLine& line) const
{
    if (line.TextSize.y > 0) return line.TextSize;
    static TextLayout layout; // static to reuse its memory
    layout.Set(line.Message, Theme::TextStyle("text"), {.width = MaxTextWidth});
    return line.TextSize = glm::max(glm::ceil(layout.Size()), MinTextSize);
}

float ChatView::HeightOf(int index) const
{
    return std::max(AvatarHeight, HeaderHeight + TextSize((*DataSource())[size_t(index)]).y + 2 * TextMargin.y);
}

bool ChatView::IsAtEnd() const
{
    const ScrollArea& area = Rows().Area();
    return area.Overflow().y <= 0 || area.Position().y <= EndZone || Rows().IsJumping();
}

void ChatView::ScrollToEnd(bool animated)
{
    if (Count() > 0) ScrollTo(Count() - 1, animated);
}
}
