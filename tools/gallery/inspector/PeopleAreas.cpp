// The people around the player: party, guild, and the partner of a trade.
#include "core/GameTypes.h"
#include "inspector/Areas.h"
#include "inspector/ItemSlot.h"
#include "inspector/ReadableName.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/PartyEvents.h"
#include "ui/Panel.h"
#include "ui/ProgressBar.h"

using namespace Platform;
using namespace GameMain;

namespace
{
class PartyArea final : public LiveView
{
public:
    void Created() override
    {
        auto& model = PartyEvents::Instance();
        RedrawOn(model.EventPartyAddMember);
        RedrawOn(model.EventPartyUpdateMemberInfo);
        RedrawOn(model.EventPartyLinkMember);
        RedrawOn(model.EventPartyUnlinkMember);
        RedrawOn(model.EventPartyUnlinkAllMember);
        // The model leaves this to the screen that shows the party.
        model.EventPartyRemoveMember.Add(*this, [this](uint32_t pid) {
            GamePlayer::Instance().RemovePartyMember(pid);
            RedrawSoon();
        });
        _members = Rows(Host()->Find("List/Member"));
    }

protected:
    void Redraw() override
    {
        _members.Fill(GamePlayer::Instance().GetPartyMembers(), [](const Ref<Object>& row, const auto& entry) {
            const PartyMemberInfo& member = entry.second;
            SetText(row, "Name", member.Name);
            SetText(row, "Role", member.VID ? ReadableName(EnumName(member.State), "PARTY_ROLE_") : "Out of reach");
            row->Find("Hp")->Get<ProgressBar>()->Set(member.HPPercentage);
        });
    }

private:
    Rows _members;
};

// The guild's model has hardly any events, so this view updates itself regularly.
class GuildArea final : public LiveView
{
public:
    void Created() override
    {
        _members = Rows(Host()->Find("List/Content/Member"));
        _comments = Rows(Host()->Find("Board/Comment"));
    }
    void Update(float dt) override
    {
        constexpr float Interval = 0.5f; // seconds
        _sinceRedraw += dt;
        if (_sinceRedraw < Interval) return;
        _sinceRedraw = 0;
        RedrawSoon();
    }

protected:
    void Redraw() override
    {
        ShowHeader();
        ShowMembers();
        _comments.Fill(GameGuild::Instance().GetComments(),
                       [](const Ref<Object>& row, const GuildBoardCommentData& comment) {
                           SetText(row, "Name", comment.Name);
                           SetText(row, "Text", comment.Comment);
                       });
    }

private:
    void ShowHeader()
    {
        const GameGuild& guild = GameGuild::Instance();
        SetText(Host(), "Name", guild.GetGuildId() ? guild.GetGuildName() : "No guild");
        SetText(Host(), "About",
                guild.GetGuildId()
                    ? fmt::format("Level {}, led by {}", guild.GetGuildLevel(), guild.GetGuildMasterName())
                    : "");
        SetText(Host(), "Members",
                fmt::format("{} / {}", guild.GetGuildCurrentMemberCount(), guild.GetGuildMaxMemberCount()));
        SetText(Host(), "Gold", ToMoneyStr(guild.GetGuildMoney()));
        const auto bar = Host()->Find("Experience")->Get<ProgressBar>();
        // "Next" is only the experience that is still missing.
        bar->Max = float(guild.GetGuildCurrentExperience() + guild.GetGuildNextExperience());
        bar->Set(float(guild.GetGuildCurrentExperience()));
        SetText(Host(), "Experience",
                fmt::format("{} / {}", ToMoneyStr(guild.GetGuildCurrentExperience()), ToMoneyStr(uint32_t(bar->Max))));
    }

    void ShowMembers()
    {
        const GameGuild& guild = GameGuild::Instance();
        _members.Fill(guild.GetGuildMemberData(), [&](const Ref<Object>& row, const GuildMemberData& member) {
            const auto& states = GameMessenger::Instance().GetGuildList(); // of the other members, by name
            const auto found = states.find(member.Name);
            const bool isOnline = guild.IsMainPlayer(member.PlayerId) ||
                                  (found != states.end() && found->second == EnumMessengerMemberState::Online);
            row->Find("State")->Get<Panel>()->State = isOnline ? "good" : "";
            SetText(row, "Name", member.Name);
            SetText(row, "Grade", guild.GetGradeName(member.Grade));
            SetText(row, "Level", fmt::format("Lv. {}", member.Level));
            SetText(row, "Offer", ToMoneyStr(member.Offer));
        });
    }

    Rows _members, _comments;
    float _sinceRedraw = 0; // seconds
};

class TradeArea final : public LiveView
{
public:
    void Created() override
    {
        auto& model = ExchangeEvents::Instance();
        RedrawOn(model.EventExchangeStart);
        RedrawOn(model.EventExchangeItemAdd);
        RedrawOn(model.EventExchangeItemDel);
        RedrawOn(model.EventExchangeGoldAdd);
        RedrawOn(model.EventExchangeAccept);
        RedrawOn(model.EventExchangeEnd);
        for (const bool isSelf : {true, false})
            _slots[isSelf] = AddSlots(Side(isSelf)->Find("Cells"), GameExchange::EXCHANGE_ITEM_MAX_NUM, 6, 64);
    }

protected:
    void Redraw() override
    {
        SetText(Host(), "State", GameExchange::Instance().IsTrading() ? "Open" : "Closed");
        for (const bool isSelf : {true, false})
        {
            const Trade& offer = GameExchange::Instance().Side(isSelf);
            const auto side = Side(isSelf);
            SetText(side, "Name",
                    offer.Name.empty() ? ""
                                       : fmt::format("{}  <color=#B9C3D1>Lv. {}</color>", offer.Name, offer.Level));
            SetText(side, "Gold", ToMoneyStr(offer.Gold));
            side->Find("Accepted")->SetActive(offer.Accept);
            for (size_t i = 0; i < offer.Items.size(); ++i)
                ShowItem(*_slots[isSelf][i], offer.Items[i].ItemId, offer.Items[i].ItemCount);
        }
    }

private:
    Ref<Object> Side(bool isSelf) const { return Host()->Find(isSelf ? "Self" : "Partner"); }
    std::vector<Ref<UISlot>> _slots[2];
};
}

void RegisterPeopleAreas()
{
    RegisterComponent<PartyArea>("PartyArea");
    RegisterComponent<GuildArea>("GuildArea");
    RegisterComponent<TradeArea>("TradeArea");
}
