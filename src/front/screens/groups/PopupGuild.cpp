#include "screens/groups/PopupGuild.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
constexpr size_t MinTextLength = 3; // of comments and of guilds' names
}

void PopupGuild::Created()
{
    for (int32_t tab = 0; tab < TabCount; ++tab)
        SetClickActions(*_tabs[tab], *this, {[this, tab] { OnChangeTab(EnumTab(tab)); }});
    SetClickActions(*_buttonWrite, *this, {[this] { WriteComment(); }});
    SetClickActions(*_buttonOffer, *this, {[this] { Offer(); }});
    SetClickActions(*_buttonDeclareWar, *this, {[this] { DeclareWar(); }});
    _news->SetParent(*this);
    _members->SetParent(*this);
    _grades->SetParent(*this);
    _enemies->SetParent(*this);
}

void PopupGuild::Activated()
{
    RefreshInfo();
    OnChangeTab(News);
}

void PopupGuild::Update(float)
{
    constexpr double UpdateInterval = 1; // seconds
    if (Clock::Time() - _updateTime <= UpdateInterval) return;
    if (m_iPopupMain && !GameGuild::Instance().GetGuildId())
        return m_iPopupMain->OnClickClosePopup(); // the player has left the guild
    RefreshInfo();
}

void PopupGuild::OnChangeTab(EnumTab tab)
{
    _currentTab = tab;
    for (int32_t i = 0; i < TabCount; ++i)
    {
        _panels[i]->SetActive(i == tab);
        _tabs[i]->Interactable = i != tab;
        _tabs[i]->Style = i == tab ? "tab.upright.chosen" : "tab.upright";
    }
}

// ---- header

bool PopupGuild::IsLeader() { return GameGuild::Instance().GetGuildLeaderName() == GamePlayer::Instance().GetName(); }

void PopupGuild::RefreshInfo()
{
    _updateTime = Clock::Time();
    const GameGuild& guild = GameGuild::Instance();
    constexpr uint32_t Unlimited = UINT16_MAX;
    const uint32_t maxMembers = guild.GetGuildMaxMemberCount();
    _textName->SetText(GameChat::RemoveRichText(guild.GetGuildName()));
    _textLeader->SetText(GameChat::RemoveRichText(guild.GetGuildLeaderName()));
    _textLevel->SetText(TR::LocalizeInterface("GUILD_LEVEL", guild.GetGuildLevel()));
    const std::string limit =
        maxMembers == Unlimited ? TR::LocalizeGame("GUILD_MEMBER_COUNT_INFINITY") : std::to_string(maxMembers);
    _textMembers->SetText(fmt::format("{} / {}", guild.GetGuildCurrentMemberCount(), limit));
    _textAverageLevel->SetText(std::to_string(guild.GetGuildAverageLevel()));
    _textMoney->SetText(ToMoneyStr(guild.GetGuildMoney()));
    _buttonDeclareWar->Host()->SetActive(IsLeader());
    _buttonDeclareWar->Interactable = IsLeader();
    ShowExperience();
}

// Shows the guild's experience on its way to the next level.
void PopupGuild::ShowExperience()
{
    const GameGuild& guild = GameGuild::Instance();
    constexpr uint32_t Unit = 100; // the server counts the experience of guilds in hundreds
    const uint32_t current = guild.GetGuildCurrentExperience() * Unit;
    const uint32_t missing = guild.GetGuildNextExperience() * Unit; // until the next level; 0 at the last one
    _textExperience->SetText(fmt::format("{}/{}", current, current + missing));
    _experience->Set(missing ? float(double(current) / (double(current) + missing)) : 1);
}

// ---- actions

void PopupGuild::Offer()
{
    const uint64_t maxAmount = uint64_t(std::max(GamePlayer::Instance().GetStatus(POINT_EXP), 0));
    const auto offer = [maxAmount](uint64_t amount) {
        if (amount >= 1 && amount <= maxAmount) GameRequests::Instance().SendGuildOfferPacket(amount);
    };
    _popupMoney->Host()->SetActive(true); // must come first: activation creates the widgets
    _popupMoney->SetTitle(TR::LocalizeInterface("GUILD_OFFER_EXPERIENCE"));
    _popupMoney->Initialize(offer, {}, 0, int64_t(maxAmount));
}

void PopupGuild::WriteComment()
{
    const auto send = [this] {
        const std::string text = _popupCommentCreate->GetInputPassword()->Value();
        const std::string lostLetters = LostInLatin1(text); // unknown to the server
        if (!lostLetters.empty())
        {
            _popupCommentCreate->StayOpen();
            return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CHAT_LETTERS_LOST", lostLetters));
        }
        if (Length(text) <= GUILD_COMMENT_MAX_LEN) GameRequests::Instance().SendGuildBoardAddCommentRequest(text);
    };
    _popupCommentCreate->SetMinLength(MinTextLength);
    _popupCommentCreate->ShowDialog(TR::LocalizeInterface("GUILD_COMMENT"), "", "OK", send, "CANCEL", {});
}

void PopupGuild::DeclareWar()
{
    const auto declare = [this] {
        constexpr size_t MaxNameLength = 24; // above GUILD_NAME_MAX_LEN: the server reports unknown names
        const std::string name = Trim(_popupDeclareWar->GetGuildName());
        if (Length(name) > MaxNameLength) return;
        if (!GameRequests::ValidateName(name)) return _popupDeclareWar->StayOpen();
        GameRequests::SendCommand(fmt::format("/war {} {}", name, _popupDeclareWar->GetSelectedType()));
    };
    _popupDeclareWar->SetMinLength(MinTextLength);
    _popupDeclareWar->ShowDialog(TR::LocalizeInterface("GUILD_WAR_DECLARE"), "", "OK", declare, "CANCEL", {},
                                 /*selectedType=*/0);
}
}
