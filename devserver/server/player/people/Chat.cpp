#include "server/player/people/Chat.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr std::string_view Emotions[] = {
    "dance1",     "dance2",         "dance3",  "dance4", "dance5",     "dance6", "clap", "cheer1",  "cheer2", "joy",
    "dig_motion", "congratulation", "forgive", "angry",  "attractive", "sad",    "shy",  "cheerup", "banter"};

constexpr std::string_view PairEmotions[] = {"kiss", "french_kiss", "slap"}; // followed by the partner's name

bool Contains(std::span<const std::string_view> words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}
}

void Chat::Start()
{
    On(&Chat::HandleLine);
    On(&Chat::Whisper);
    OnCommand("setblockmode", [this](const CommandWords& words) {
        _character->refusals = int32_t(NumberAt(words, 1));
        SendSettings();
    });
    OnCommand("enable_tutorial", [this](const CommandWords& words) {
        _character->wantsHints = NumberAt(words, 1);
        SendSettings();
    });
    // Changes nothing, as everybody may share emotions on this server.
    OnCommand("emotion_allow", [this](const CommandWords& words) {
        if (const OnlineCharacter other = _world.FindByVid(NumberAt(words, 1)); other.pid)
            Inform("SAY_EMOTIONS", {other.name});
    });
    OnCommand("observer_exit", [this](const CommandWords&) { SendCommand("ObserverMode 0"); });
    OnCommand("logout", [this](const CommandWords&) { _player.Disconnect(); });
}

void Chat::HandleLine(const PacketCGChat& line)
{
    if (line.Message.starts_with('/')) return RunCommand(line.Message.substr(1));
    const PacketGCChat packet = LinePacket(line.Type, Name() + " : " + line.Message);
    const Party* party = _world.parties.Of(Id());
    const Guild* guild = _world.guilds.Of(Id());
    const auto canHear = [&](const GameConnection& player) {
        switch (line.Type)
        {
        case CHAT_TYPE_TALKING: return player.view.Sees(*_body);
        case CHAT_TYPE_PARTY: return party && party->members.contains(player.Id());
        case CHAT_TYPE_GUILD: return guild && _world.guilds.Of(player.Id()) == guild;
        case CHAT_TYPE_SHOUT: return true;
        default: return false; // players can't send system messages
        }
    };
    for (GameConnection* player : _world.players)
        if (canHear(*player)) player->Send(packet);
}

void Chat::Whisper(const PacketCGWhisper& request)
{
    static constexpr std::string_view CompanionReplies[] = {
        "I am on my way.", "Not now. The wolves are closer to me than you are.",
        "Take the long way round, then. The deserters hold the bridge, and their captain has company. I bring the "
        "potions, you bring the big shield."};
    const OnlineCharacter recipient = _world.FindByName(request._name);
    if (!recipient.pid) return Send(PacketGCWhisper{WHISPER_TYPE_NOT_EXIST, request._name});
    if (Invitations::Refuses(recipient, Invitations::Refusal::Whisper))
        return Send(PacketGCWhisper{WHISPER_TYPE_TARGET_BLOCKED, recipient.name});
    if (recipient.player)
        return recipient.player->Send(
            PacketGCWhisper{WHISPER_TYPE_CHAT, Name(), _world.NewMessageId(), request._message});
    const std::string_view reply = CompanionReplies[request._message.size() % std::size(CompanionReplies)];
    Send(PacketGCWhisper{WHISPER_TYPE_CHAT, recipient.name, _world.NewMessageId(), std::string(reply)});
}

void Chat::RunCommand(const std::string& text)
{
    const CommandWords words(text);
    const std::string& name = words[0];
    if (const auto command = _commands.find(name); command != _commands.end()) return command->second(words);
    if (Contains(Emotions, name) || Contains(PairEmotions, name)) return ShowEmotion(words);
    Inform("SAY_UNKNOWN_COMMAND", {"/" + name});
}

// Returns whether the player can share an emotion with the partner. The client makes the character run to a partner who
// isn't beside it, and ignores the controls until then, so the distance is limited.
bool Chat::IsNear(const WorldEntity& partner) const
{
    constexpr float MaxDistance = 15; // units
    const Milliseconds now = Now();
    return _player.view.Sees(partner) && glm::distance(partner.PositionAt(now), _body->PositionAt(now)) <= MaxDistance;
}

void Chat::ShowEmotion(const CommandWords& words)
{
    uint32_t partnerVid = 0; // 0 = the emotion needs no partner
    if (Contains(PairEmotions, words[0]))
    {
        const WorldEntity* partner = _world.FindEntity(_world.FindByName(words[1]).vid);
        if (!partner || partner == _body || !IsNear(*partner)) return Inform("SAY_NOBODY_HERE");
        partnerVid = partner->Vid();
    }
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP);
    for (GameConnection* player : _world.players)
        if (player->view.Sees(*_body))
            player->SendCommand(fmt::format("{} {} {}", words[0], _character->Vid(), partnerVid));
}

PacketGCChat Chat::LinePacket(EnumChatType type, std::string text) const
{
    // Clients show talking over the speaker's head. The speakers of all other lines may be out of sight.
    const uint32_t speakerVid = type == CHAT_TYPE_TALKING ? _character->Vid() : 0;
    return {type, speakerVid, _account->empire, _character->info.Job, _world.NewMessageId(), std::move(text), {}};
}

void Chat::SendSettings()
{
    SendCommand(fmt::format("setblockmode {}", _character->refusals));
    SendCommand(fmt::format("enable_tutorial {:d}", _character->wantsHints));
}
}
