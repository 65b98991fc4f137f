#include "SociablePlayer.h"
#include "core/CommandWords.h"
#include "entities/CharacterManager.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/GuildEvents.h"
#include "model/events/LoginEvents.h"
#include "model/events/MessengerEvents.h"
#include "model/events/PartyEvents.h"
#include "model/events/QuestEvents.h"
#include "server/world/Character.h"
#include "session/GameNetworkStream.h"

namespace GameMain::Testing
{
namespace
{
GameRequests& Game() { return GameRequests::Instance(); }

std::string NameOf(uint32_t vid)
{
    const Ref<IGameEntity> entity = CharacterManager::Instance().GetEntity(vid);
    return entity ? entity->GetName() : "nobody";
}

void SendGuildCommand(const char* command, uint32_t guildId, const std::string& arguments = "")
{
    if (const std::string* name = GameGuild::Instance().GetGuildName(guildId))
        GameRequests::SendCommand(fmt::format("/{} {}{}", command, *name, arguments));
}
}

SociablePlayer::SociablePlayer(uint32_t otherPlayerVid)
    : _otherVid(otherPlayerVid), _otherPid(otherPlayerVid - DevServer::Character::FirstVid), _trader(otherPlayerVid)
{
    WatchParty();
    GameNetworkStream::Instance().SetCharacterSlot(0);
    LoginEvents::Instance().EventOnCharacterSelect.Add(
        *this, [] { GameNetworkStream::Instance().SendSelectCharacterPacket(0); });
    Platform::Log::Written().Add(*this, [this](const LogEntry& entry) {
        if (entry.level >= LogLevel::Error) _errors.emplace_back(entry.text);
    });
    ExchangeEvents::Instance().EventExchangeStart.Add(*this, [this] { _isExchangeOpen = true; });
    ExchangeEvents::Instance().EventExchangeEnd.Add(*this, [this] { _isExchangeOpen = false; });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork) { _isExchangeOpen = false; });
    GuildEvents::Instance().EventGuildInvite.Add(*this, [this](uint32_t guildId, const std::string&) {
        _questions.emplace_back(
            [guildId](bool isAccepted) { Game().SendGuildInviteAnswerPacket(guildId, isAccepted); });
    });
    GuildEvents::Instance().EventGuildWarRecvDeclare.Add(*this, [this](uint32_t guildId, uint32_t) {
        _questions.emplace_back(
            [guildId](bool isAccepted) { SendGuildCommand(isAccepted ? "war" : "nowar", guildId); });
    });
    WatchWars();
    QuestEvents::Instance().EventQuestConfirm.Add(*this, [this](uint32_t pid, const std::string&, int32_t) {
        _questions.emplace_back([pid](bool isAccepted) { Game().SendQuestConfirmPacket(pid, isAccepted); });
    });
    MessengerEvents::Instance().EventMessengerAddFriendQuestion.Add(*this, [this](const std::string& name) {
        _questions.emplace_back([name](bool isAccepted) {
            GameRequests::SendCommand(fmt::format("/messenger_auth {} {}", isAccepted ? "y" : "n", name));
        });
    });
}

// Does what the party panel does.
void SociablePlayer::WatchParty()
{
    PartyEvents& party = PartyEvents::Instance();
    party.EventPartyInvite.Add(*this, [this](uint32_t vid, const std::string&) {
        _questions.emplace_back([vid](bool isAccepted) { Game().SendPartyInviteAnswerPacket(vid, isAccepted); });
    });
    party.EventPartyParameter.Add(*this, [this](EnumPartyExpDistributionType mode) { _partyMode = mode; });
    party.EventPartyRemoveMember.Add(*this, [](uint32_t pid) {
        GamePlayer& player = GamePlayer::Instance();
        const PartyMemberInfo* member = player.GetPartyMember(pid);
        if (member && member->Name == player.GetName())
            player.ExitParty();
        else
            player.RemovePartyMember(pid);
    });
}

// Keeps the points that the boards of the guild's wars show.
void SociablePlayer::WatchWars()
{
    GuildEvents& guild = GuildEvents::Instance();
    guild.EventGuildWarStart.Add(*this,
                                 [this](uint32_t own, uint32_t other) { _wars.try_emplace(std::minmax(own, other)); });
    guild.EventGuildWarEnd.Add(*this, [this](uint32_t own, uint32_t other) { _wars.erase(std::minmax(own, other)); });
    guild.EventGuildWarPoint.Add(*this, [this](uint32_t scoring, uint32_t other, int32_t points) {
        const auto war = _wars.find(std::minmax(scoring, other));
        if (war != _wars.end()) war->second[scoring > other] = points;
    });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
        if (phase == Phase_Loading) _wars.clear();
    });
}

// ---- orders

void SociablePlayer::Do(const std::string& order)
{
    const VuriZaz::CommandWords words(order);
    uint32_t number = 0;
    words.Read(1, number);
    if (const auto found = Orders.find(words[0]); found != Orders.end())
        found->second(*this, number);
    else
        _trader.Do(order);
}

const std::map<std::string_view, SociablePlayer::Order> SociablePlayer::Orders{
    {"answer", // all open dialogs; every fourth time with no
     [](SociablePlayer& self, uint32_t number) {
         for (const auto& answer : std::exchange(self._questions, {}))
             answer(number % 4 != 0);
     }},

    // Party
    {"invite-to-party", [](SociablePlayer& self, uint32_t) { Game().SendPartyInvitePacket(self._otherVid); }},
    {"ask-to-join-party",
     [](SociablePlayer& self, uint32_t) {
         GameRequests::SendCommand(fmt::format("/party_request {}", self._otherVid));
     }},
    {"leave-party", [](SociablePlayer&, uint32_t) { Game().SendPartyExitPacket(); }},
    {"remove-from-party", [](SociablePlayer& self, uint32_t) { Game().SendPartyRemovePacketVID(self._otherVid); }},
    {"set-party-mode",
     [](SociablePlayer&, uint32_t number) {
         Game().SendPartyParameterPacket(EnumPartyExpDistributionType(number % 2));
     }},
    {"set-party-role",
     [](SociablePlayer& self, uint32_t number) {
         constexpr int32_t First = PARTY_ROLE_ATTACKER; // the roles before it can't be assigned
         const auto role = EnumPartyRole(First + int32_t(number % (PARTY_ROLE_MAX_NUM - First)));
         Game().SendPartySetStatePacket(self._otherPid, role, number % 3 != 0);
     }},

    // Friends
    {"add-friend", [](SociablePlayer& self, uint32_t) { Game().SendMessengerAddByVIDPacket(self._otherVid); }},
    {"remove-friend",
     [](SociablePlayer& self, uint32_t) {
         const std::string name = NameOf(self._otherVid);
         if (!GameMessenger::Instance().IsFriendByName(name)) return;
         Game().SendMessengerRemovePacket(name, name);
         GameMessenger::Instance().RemoveFriend(name);
     }},
    {"whisper", [](SociablePlayer& self, uint32_t) { Game().SendWhisperPacket(NameOf(self._otherVid), "Hello"); }},

    // Guild
    {"found-guild",
     [](SociablePlayer&, uint32_t number) { Game().SendAnswerMakeGuildPacket(fmt::format("Guild {}", number)); }},
    {"invite-to-guild", [](SociablePlayer& self, uint32_t) { Game().SendGuildAddMemberPacket(self._otherVid); }},
    {"expel-from-guild", [](SociablePlayer& self, uint32_t) { Game().SendGuildRemoveMemberPacket(self._otherPid); }},
    {"leave-guild", [](SociablePlayer&, uint32_t) { GameRequests::SendCommand("/guild leave"); }},
    {"hand-over-guild",
     [](SociablePlayer& self, uint32_t) { GameRequests::SendCommand("/guild lead " + NameOf(self._otherVid)); }},
    {"end-guild", [](SociablePlayer&, uint32_t) { GameRequests::SendCommand("/guild end"); }},
    {"set-guild-grade",
     [](SociablePlayer& self, uint32_t number) {
         Game().SendGuildChangeMemberGradePacket(self._otherPid, uint8_t(1 + number % 15));
     }},
    {"offer-experience", [](SociablePlayer&, uint32_t number) { Game().SendGuildOfferPacket(number); }},
    {"declare-war",
     [](SociablePlayer& self, uint32_t number) {
         const uint32_t guildId = CharacterManager::Instance().GetGuildId(self._otherVid);
         SendGuildCommand("war", guildId, fmt::format(" {}", number % 3));
     }},
};

// ---- windows

void SociablePlayer::ReadParty(WindowContents& contents) const
{
    const auto& members = GamePlayer::Instance().GetPartyMembers();
    for (const auto& [pid, member] : members)
        SetCell(contents, "party", int32_t(pid),
                fmt::format("{} {} {} {}", member.Name, EnumName(member.State), member.HPPercentage, member.VID));
    if (!members.empty()) SetCell(contents, "party mode", 0, std::string(EnumName(_partyMode)));
}

void SociablePlayer::ReadGuild(WindowContents& contents)
{
    const GameGuild& guild = GameGuild::Instance();
    if (!guild.GetGuildId()) return;
    SetCell(contents, "guild", 0,
            fmt::format("{} {}, {} members, level {}, {}, led by {}", guild.GetGuildId(), guild.GetGuildName(),
                        guild.GetGuildCurrentMemberCount(), guild.GetGuildLevel(), guild.GetGuildCurrentExperience(),
                        guild.GetGuildMasterName()));
    for (const GuildMemberData& member : guild.GetGuildMemberData())
        SetCell(contents, "guild member", int32_t(member.PlayerId),
                fmt::format("{} {} {}", member.Name, member.Grade, member.Offer));
}

void SociablePlayer::ReadExchange(WindowContents& contents) const
{
    const GameExchange& exchange = GameExchange::Instance();
    if (!_isExchangeOpen) return;
    for (const auto& [window, side] : {std::pair("own offer", &exchange.Self), {"other offer", &exchange.Target}})
    {
        SetCell(contents, window, -1, fmt::format("{} {} {}", side->Name, side->Gold, side->Accept));
        for (size_t cell = 0; cell < side->Items.size(); ++cell)
            SetCell(contents, window, int32_t(cell), ToText(side->Items[cell].ToGameItemData()));
    }
}

WindowContents SociablePlayer::ReadWindows() const
{
    WindowContents contents = _trader.ReadWindows();
    ReadParty(contents);
    ReadGuild(contents);
    ReadExchange(contents);
    const GameMessenger& messenger = GameMessenger::Instance();
    for (const auto& [window, list] :
         {std::pair("friend", &messenger.GetFriendList()), {"comrade", &messenger.GetGuildList()}})
        for (const auto& [name, state] : *list)
            contents[fmt::format("{} {}", window, name)] = EnumName(state);

    const Ref<IGameEntity> character = CharacterManager::Instance().GetMainEntity();
    const Ref<IGameEntity> other = CharacterManager::Instance().GetEntity(_otherVid);
    SetCell(contents, "can act", 0, fmt::format("{}", GameRequests::CanActMainInstance()));
    if (character && other)
    {
        const bool isPeaceful = character->IsDead() || character->IsInSafe() || other->IsInSafe();
        SetCell(contents, "can attack", 0, fmt::format("{}", !isPeaceful && character->IsAttackable(*other)));
    }
    if (!GameGuild::Instance().GetEnemyGuildIds().empty()) SetCell(contents, "may have enemies", 0, "true");
    const GamePlayer& player = GamePlayer::Instance();
    if (player.IsChallengeEntity(_otherVid) || player.IsRevengeEntity(_otherVid))
        SetCell(contents, "may accept duel", 0, "true");
    if (player.IsCantFightEntity(_otherVid)) SetCell(contents, "awaits duel", 0, "true");
    if (const uint32_t target = player.GetTargetVID(); target && !CharacterManager::Instance().GetEntity(target))
        SetCell(contents, "lost target", 0, "true");
    for (const auto& [guilds, points] : _wars)
        contents[fmt::format("war {} {}", guilds.first, guilds.second)] = fmt::format("{} {}", points[0], points[1]);
    for (size_t i = 0; i < _errors.size(); ++i)
        SetCell(contents, "error", int32_t(i), _errors[i]);
    return contents;
}
}
