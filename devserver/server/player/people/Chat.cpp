#include "server/player/people/Chat.h"
#include "data/SkillData.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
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

bool Has(std::span<const std::string_view> words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}
}

void Chat::Start()
{
    On(&Chat::Talk);
    On(&Chat::Whisper);
    OnCommand("setblockmode", [this](const CommandWords& words) {
        _character->refusals = int32_t(NumberAt(words, 1));
        SendSettings();
    });
    OnCommand("enable_tutorial", [this](const CommandWords& words) {
        _character->wantsHints = NumberAt(words, 1);
        SendSettings();
    });
    OnCommand("emotion_allow", [this](const CommandWords& words) {
        if (const OnlineCharacter other = _world.FindByVid(NumberAt(words, 1)); other.pid)
            Inform("SAY_EMOTIONS", {other.name});
    });
    OnCommand("observer_exit", [this](const CommandWords&) { SendCommand("ObserverMode 0"); });
    OnCommand("logout", [this](const CommandWords&) { _player.Disconnect(); });
}

void Chat::Talk(const PacketCGChat& line)
{
    // Only the server sends the others.
    constexpr EnumChatType Spoken[] = {CHAT_TYPE_TALKING, CHAT_TYPE_PARTY, CHAT_TYPE_GUILD, CHAT_TYPE_SHOUT};
    if (line.Message.starts_with('/')) return RunCommand(line.Message.substr(1));
    if (!std::ranges::count(Spoken, line.Type)) return;
    const PacketGCChat told = Line(line.Type, Name() + " : " + line.Message);
    const Party* party = _world.parties.Of(Id());
    const Guild* guild = _world.guilds.Of(Id());
    for (GameConnection* player : _world.players)
        if ((line.Type != CHAT_TYPE_TALKING || player->view.Sees(*_body)) &&
            (line.Type != CHAT_TYPE_PARTY || (party && party->members.contains(player->Id()))) &&
            (line.Type != CHAT_TYPE_GUILD || (guild && _world.guilds.Of(player->Id()) == guild)))
            player->Send(told);
}

void Chat::Whisper(const PacketCGWhisper& request)
{
    static constexpr std::string_view Answers[] = {
        "I am on my way.", "Not now. The wolves are closer to me than you are.",
        "Take the long way round, then. The deserters hold the bridge, and their captain has company. I bring the "
        "potions, you bring the big shield."};
    const OnlineCharacter listener = _world.FindByName(request._name);
    if (!listener.pid) return Send(PacketGCWhisper{WHISPER_TYPE_NOT_EXIST, request._name});
    if (Invitations::Refuses(listener, Invitations::Refusal::Whisper))
        return Send(PacketGCWhisper{WHISPER_TYPE_TARGET_BLOCKED, listener.name});
    if (listener.player)
        return listener.player->Send(
            PacketGCWhisper{WHISPER_TYPE_CHAT, _character->info.Name, _world.NewId(), request._message});
    // Companions answer by themselves.
    const std::string_view answer = Answers[request._message.size() % std::size(Answers)];
    Send(PacketGCWhisper{WHISPER_TYPE_CHAT, listener.name, _world.NewId(), std::string(answer)});
}

void Chat::RunCommand(const std::string& text)
{
    const CommandWords words(text);
    const std::string& name = words[0];
    if (const auto command = _commands.find(name); command != _commands.end()) return command->second(words);
    if (Has(Emotions, name) || Has(PairEmotions, name)) return ShowEmotion(words);
    Inform("SAY_UNKNOWN_COMMAND", {"/" + name});
}

void Chat::ShowEmotion(const CommandWords& words)
{
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP);
    for (GameConnection* player : _world.players)
    {
        if (!player->view.Sees(*_body)) continue;
        player->SendCommand(fmt::format("{} {} {}", words[0], _character->Vid(),
                                        words.Count() > 1 ? _world.FindByName(words[1]).vid : 0));
    }
}

PacketGCChat Chat::Line(EnumChatType type, std::string text) const
{
    const bool isNear = type == CHAT_TYPE_TALKING; // all other lines may come from players out of sight
    return {
        type, isNear ? _character->Vid() : 0, _account->empire, _character->info.Job, _world.NewId(), std::move(text),
        {}};
}

void Chat::SendSettings()
{
    SendCommand(fmt::format("setblockmode {}", _character->refusals));
    SendCommand(fmt::format("enable_tutorial {:d}", _character->wantsHints));
}
}
