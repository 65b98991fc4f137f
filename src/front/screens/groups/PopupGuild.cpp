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
    if (Clock::Time() - _updateTime <= 1) return;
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
    constexpr uint32_t AnyNumber = UINT16_MAX;
    const uint32_t most = guild.GetGuildMaxMemberCount();
    _textName->SetText(GameChat::RemoveRichText(guild.GetGuildName()));
    _textLeader->SetText(GameChat::RemoveRichText(guild.GetGuildLeaderName()));
    _textLevel->SetText(TR::LocalizeInterface("GUILD_LEVEL", guild.GetGuildLevel()));
    _textMembers->SetText(
        fmt::format("{} / {}", guild.GetGuildCurrentMemberCount(),
                    most == AnyNumber ? TR::LocalizeGame("GUILD_MEMBER_COUNT_INFINITY") : std::to_string(most)));
    _textAverageLevel->SetText(std::to_string(guild.GetGuildAverageLevel()));
    _textMoney->SetText(ToMoneyStr(guild.GetGuildMoney()));
    _buttonDeclareWar->Host()->SetActive(IsLeader());
    _buttonDeclareWar->Interactable = IsLeader();
    ShowExperience();
}

// GetGuildNextExperience() returns what is still missing for the next level.
void PopupGuild::ShowExperience()
{
    const GameGuild& guild = GameGuild::Instance();
    const uint32_t now = guild.GetGuildCurrentExperience() * 100, missing = guild.GetGuildNextExperience() * 100;
    _textExperience->SetText(fmt::format("{}/{}", now, now + missing));
    _experience->Set(missing ? float(double(now) / (double(now) + missing)) : 1);
}

// ---- actions

void PopupGuild::Offer()
{
    const int32_t most = GamePlayer::Instance().GetStatus(POINT_EXP);
    const auto offer = [most](uint64_t amount) {
        if (amount >= 1 && most > 0 && amount <= uint64_t(most)) GameRequests::Instance().SendGuildOfferPacket(amount);
    };
    _popupMoney->Host()->SetActive(true); // the first activation creates its widgets
    _popupMoney->SetTitle(TR::LocalizeInterface("GUILD_OFFER_EXPERIENCE"));
    _popupMoney->Initialize(offer, {}, 0, std::max(most, 0));
}

void PopupGuild::WriteComment()
{
    const auto write = [this] {
        const std::string &text = _popupCommentCreate->GetInputPassword()->Value(), lost = LostInLatin1(text);
        if (!lost.empty())
        {
            _popupCommentCreate->StayOpen();
            return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("CHAT_LETTERS_LOST", lost));
        }
        if (Length(text) <= 50) GameRequests::Instance().SendGuildBoardAddCommentRequest(text);
    };
    _popupCommentCreate->SetMinLength(3);
    _popupCommentCreate->ShowDialog(TR::LocalizeInterface("GUILD_COMMENT"), "", "OK", write, "CANCEL", {});
}

void PopupGuild::DeclareWar()
{
    const auto declare = [this] {
        const std::string name(Trim(_popupDeclareWar->GetGuildName()));
        if (Length(name) > 24) return;
        if (!GameRequests::ValidateName(name)) return _popupDeclareWar->StayOpen();
        GameRequests::SendCommand(fmt::format("/war {} {}", name, _popupDeclareWar->GetSelectedType()));
    };
    _popupDeclareWar->SetMinLength(3);
    _popupDeclareWar->ShowDialog(TR::LocalizeInterface("GUILD_WAR_DECLARE"), "", "OK", declare, "CANCEL", {}, 0);
}
}
