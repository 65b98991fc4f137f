#include "core/TextExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/MessageEvents.h"
#include "model/events/RewardEvents.h"
#include "runtime/Fields.h"
#include "session/GameNetworkStream.h"
#include "session/LocalizedMessage.h"

namespace GameMain
{
namespace
{
void Warn(const std::string& text) { Platform::Log::Write(LogLevel::Warning, text, "GameNetworkStream"); }
std::string WithoutLineEnds(std::string text) { return ReplaceAll(std::move(text), "[ENTER]", ""); }

// Shows information and notices as popups. Returns false for all other types.
bool Announce(EnumChatType type, const std::string& message)
{
    const auto& screens = MessageEvents::Instance();
    if (type == CHAT_TYPE_BIG_NOTICE)
        screens.OnReceiveBigNoticeMessage(message);
    else if (type == CHAT_TYPE_NOTICE)
        screens.OnReceiveNoticeMessage(message);
    else if (type == CHAT_TYPE_INFO)
        screens.OnReceiveInfoMessage(message);
    else
        return false;
    return true;
}

// ---- messages of characters: "Name : text"

void Speak(const PacketGCChat& packet)
{
    const auto speaker = CharacterManager::Instance().GetEntity(packet.VID);
    if (!speaker) return;
    const EnumChatType type = packet.Type;
    const bool isSpeech = type == CHAT_TYPE_TALKING || type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD ||
                          type == CHAT_TYPE_SHOUT || type == CHAT_TYPE_WHISPER;
    const size_t colon = isSpeech ? packet.Message.find(':') : std::string::npos;
    std::string text =
        colon == std::string::npos ? packet.Message : Trim(std::string_view(packet.Message).substr(colon + 1));
    if (const auto emoticon = GameNetworkStream::Instance().ParseEmoticon(text); emoticon && colon != std::string::npos)
        return speaker->SetEmoticon(*emoticon);

    const bool isPlayer = speaker->IsPC();
    text = isPlayer ? GameChat::RemoveRichText(text) : LocalizationManager::Instance().ParseLocalized(text);
    if (type != CHAT_TYPE_SHOUT) speaker->ChatMessage(text);
    if (!isPlayer) return;
    const std::string name = colon == std::string::npos ? speaker->GetName() : packet.Message.substr(0, colon);
    GameChat::Instance().AppendChat(type, name + ": " + text, false, packet.Empire, packet.RaceId, packet.Hash);
}

// ---- messages of the server

void Tell(const PacketGCChat& packet)
{
    const EnumChatType type = packet.Type;
    std::string message = packet.Message;
    if (type == CHAT_TYPE_TALKING || type == CHAT_TYPE_INFO || type == CHAT_TYPE_NOTICE)
        message = LocalizationManager::Instance().ParseLocalized(message);
    // These types also carry messages of players who are out of view.
    if (type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD || type == CHAT_TYPE_SHOUT)
        message = GameChat::RemoveRichText(message);
    message = WithoutLineEnds(message);
    if (!Announce(type, message))
        GameChat::Instance().AppendChat(type, message, false, packet.Empire, packet.RaceId, packet.Hash);
}

// ---- messages that the client translates

void Show(const LocalizedMessage& message, bool isAnnounced)
{
    const std::string format = message.GetFormat();
    const auto text = TryFormat(format, message.Shown);
    if (!text) return Warn(fmt::format("invalid format {} for {} arguments", format, message.Shown.size()));
    const std::string line = WithoutLineEnds(*text);
    const bool isSilent =
        message.Type == CHAT_TYPE_INFO || message.Type == CHAT_TYPE_NOTICE || message.Type == CHAT_TYPE_BIG_NOTICE;
    if (isAnnounced) Announce(message.Type, line);
    GameChat::Instance().AppendChat(message.Type, line, isSilent);
}

// Items whose receipt is shown like any other message.
bool IsPlainReceipt(uint32_t item)
{
    return (item >= 50801 && item <= 50820 && item != 50806 && item != 50811 && item != 50812) ||
           (item >= 29008 && item <= 29011) || item == 71108;
}

// Tells the screens about a received item. Returns false if the message has no item, or one whose receipt is a plain
// message.
bool ShowReceivedItem(const LocalizedMessage& message)
{
    const auto item = message.GetUInt(0);
    if (!item || IsPlainReceipt(*item)) return false;
    if (*item == 0) return true;
    RewardEvents::Instance().OnServerInfo_ReceivedItem(*item, message.GetUInt(1).value_or(0),
                                                       message.GetUInt(2).value_or(0));
    Show(message, false);
    return true;
}

// Runs the action that some messages trigger. Returns true if nothing is left to show.
bool CanHandle(const LocalizedMessage& message)
{
    GamePlayer& player = GamePlayer::Instance();
    switch (message.Key)
    {
    case UITT_MSG_FISHING_BLOCK: player.SetAutoPlay(false); return true;
    case UITT_MSG_STONE_DETECT_FAIL_0:
    case UITT_MSG_STONE_DETECT_FAIL_1:
        if (const auto main = player.GetMainActor())
            GameNetworkStream::PlayEffect("effect/etc/appear_die/npc2_appear.mse", main->GetPixelPosition());
        return true;
    case UITT_MSG_RECEIVED: return ShowReceivedItem(message);
    case UITT_MSG_SECONDS_UNTIL_EXIT:
    case UITT_MSG_THE_GAME_WBC_IN_SEC:
    case UITT_MSG_SEC_UNTIL_EXIT: player.SetNextInteractionTime(3); return false;
    default: return false;
    }
}

void ShowLocalized(std::span<const uint8_t> bytes)
{
    try
    {
        const auto message = LocalizedMessage::Read(bytes);
        if (!CanHandle(message)) Show(message, true);
    }
    catch (const PacketError& failure)
    {
        Warn(fmt::format("RecvChatPacket - dropped a localized message: {}", failure.what()));
    }
}

Ref<IGameEntity> FindSpeaker(const std::string& vid)
{
    uint32_t number = 0;
    return ReadField(vid, number) ? CharacterManager::Instance().GetEntity(number) : nullptr;
}
}

std::optional<EnumEmoticon> GameNetworkStream::ParseEmoticon(std::string_view text) const
{
    for (uint32_t index = 0;; ++index)
    {
        const std::string known = GetEmoticon(index);
        if (known.empty()) return {};
        if (known == text) return EnumEmoticon(index);
    }
}

void GameNetworkStream::HandleEmotion(EnumAnimationName animation, const std::vector<std::string>& args)
{
    if (const auto actor = args.size() == 3 ? FindSpeaker(args[1]) : nullptr) actor->ActEmotion(animation);
}

void GameNetworkStream::HandleActEmotion(EnumAnimationName animation, EnumAnimationName animation2,
                                         const std::vector<std::string>& args)
{
    if (args.size() != 3) return;
    const auto first = FindSpeaker(args[1]), second = FindSpeaker(args[2]);
    if (first && second) first->ActDualEmotion(*second, animation, animation2);
}

template<> void GameNetworkStream::Recv(const PacketGCChat& packet)
{
    if (packet.Type > CHAT_TYPE_MAX_NUM) return;
    if (packet.Type == CHAT_TYPE_QMLOCALIZATON)
        ShowLocalized(packet.Buffer);
    else if (packet.Type == CHAT_TYPE_COMMAND)
        ServerCommand(packet.Message);
    else if (packet.VID)
        Speak(packet);
    else
        Tell(packet);
}

template<> void GameNetworkStream::Recv(const PacketGCWhisper& packet)
{
    GameChat::Instance().AppendWhisper(packet.Type, "", packet.From, packet.Message, packet.Hash);
}

void GameNetworkStream::HandleChat()
{
    On<PacketGCChat>({Phase_Game});
    On<PacketGCWhisper>({Phase_Game});
}
}
