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
void LogWarning(const std::string& text) { Platform::Log::Write(LogLevel::Warning, text, "GameNetworkStream"); }
std::string RemoveLineBreaks(std::string text) { return ReplaceAll(std::move(text), "[ENTER]", ""); }

// Shows information and notices as popups. Returns false for all other types.
bool ShowPopup(EnumChatType type, const std::string& message)
{
    const auto& events = MessageEvents::Instance();
    if (type == CHAT_TYPE_BIG_NOTICE)
        events.OnReceiveBigNoticeMessage(message);
    else if (type == CHAT_TYPE_NOTICE)
        events.OnReceiveNoticeMessage(message);
    else if (type == CHAT_TYPE_INFO)
        events.OnReceiveInfoMessage(message);
    else
        return false;
    return true;
}

// ---- messages of characters: "Name : text"

void ShowCharacterMessage(const PacketGCChat& packet)
{
    const auto speaker = CharacterManager::Instance().GetEntity(packet.VID);
    if (!speaker) return;
    const EnumChatType type = packet.Type;
    const bool mayHaveName = type == CHAT_TYPE_TALKING || type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD ||
                             type == CHAT_TYPE_SHOUT || type == CHAT_TYPE_WHISPER;
    const size_t colon = mayHaveName ? packet.Message.find(':') : std::string::npos;
    std::string name = speaker->GetName(), text = packet.Message;
    if (colon != std::string::npos)
    {
        name = packet.Message.substr(0, colon);
        text = Trim(std::string_view(packet.Message).substr(colon + 1));
        if (const auto emoticon = GameNetworkStream::Instance().ParseEmoticon(text))
            return speaker->SetEmoticon(*emoticon);
    }
    const bool isPlayer = speaker->IsPC();
    text = isPlayer ? GameChat::RemoveRichText(text) : LocalizationManager::Instance().ParseLocalized(text);
    if (type != CHAT_TYPE_SHOUT) speaker->ChatMessage(text);
    if (isPlayer)
        GameChat::Instance().AppendChat(type, name + ": " + text, false, packet.Empire, packet.RaceId, packet.Hash);
}

// ---- messages of the server

void ShowServerMessage(const PacketGCChat& packet)
{
    const EnumChatType type = packet.Type;
    std::string message = packet.Message;
    if (type == CHAT_TYPE_TALKING || type == CHAT_TYPE_INFO || type == CHAT_TYPE_NOTICE)
        message = LocalizationManager::Instance().ParseLocalized(message);
    // These types also carry messages of players who are out of view.
    if (type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD || type == CHAT_TYPE_SHOUT)
        message = GameChat::RemoveRichText(message);
    message = RemoveLineBreaks(message);
    if (!ShowPopup(type, message))
        GameChat::Instance().AppendChat(type, message, false, packet.Empire, packet.RaceId, packet.Hash);
}

// ---- messages that the client translates

void AppendToChat(const LocalizedMessage& message, bool hasPopup)
{
    const std::string format = message.GetFormat();
    const auto text = TryFormat(format, message.Shown);
    if (!text) return LogWarning(fmt::format("invalid format {} for {} arguments", format, message.Shown.size()));
    const std::string line = RemoveLineBreaks(*text);
    // The player sees these elsewhere, too, so the small chat leaves them out.
    const bool isSilent =
        message.Type == CHAT_TYPE_INFO || message.Type == CHAT_TYPE_NOTICE || message.Type == CHAT_TYPE_BIG_NOTICE;
    if (hasPopup) ShowPopup(message.Type, line);
    GameChat::Instance().AppendChat(message.Type, line, isSilent);
}

// Returns whether the receipt of this item is an ordinary message, without a picture of the item.
bool HasPlainReceipt(uint32_t itemId)
{
    // The exceptions are the Festival Punch (50806) and two items that aren't in the game.
    const bool isWater = itemId >= 50801 && itemId <= 50820 && itemId != 50806 && itemId != 50811 && itemId != 50812;
    return isWater || (itemId >= 29008 && itemId <= 29011) || itemId == 71108; // only the water is in the game yet
}

// Shows a received item with its picture. Returns false if the message has to be shown like any other.
bool ShowReceivedItem(const LocalizedMessage& message)
{
    const auto itemId = message.GetUInt(0);
    if (!itemId || HasPlainReceipt(*itemId)) return false;
    if (*itemId == 0) return true; // gold: shown when POINT_GOLD changes
    const uint32_t count = message.GetUInt(1).value_or(0), socket = message.GetUInt(2).value_or(0);
    RewardEvents::Instance().OnServerInfo_ReceivedItem(*itemId, count, socket);
    AppendToChat(message, false);
    return true;
}

// Despite its name, runs the action that some messages trigger. Returns true if nothing is left to show.
bool CanHandle(const LocalizedMessage& message)
{
    GamePlayer& player = GamePlayer::Instance();
    switch (message.Key)
    {
    case UITT_MSG_FISHING_BLOCK: player.SetAutoPlay(false); return true; // auto-hunt fishes, too
    case UITT_MSG_STONE_DETECT_FAIL_0:
    case UITT_MSG_STONE_DETECT_FAIL_1:
        if (const auto main = player.GetMainActor())
            GameNetworkStream::PlayEffect("effect/etc/appear_die/npc2_appear.mse", main->GetPixelPosition());
        return true;
    case UITT_MSG_RECEIVED: return ShowReceivedItem(message);
    case UITT_MSG_SECONDS_UNTIL_EXIT:
    case UITT_MSG_THE_GAME_WBC_IN_SEC:
    case UITT_MSG_SEC_UNTIL_EXIT: player.SetNextInteractionTime(3); return false; // seconds in which taps do nothing
    default: return false;
    }
}

void ShowLocalizedMessage(std::span<const uint8_t> bytes)
{
    try
    {
        const auto message = LocalizedMessage::Read(bytes);
        if (!CanHandle(message)) AppendToChat(message, true); // CanHandle() has run the message's action
    }
    catch (const PacketError& failure)
    {
        LogWarning(fmt::format("RecvChatPacket - dropped a localized message: {}", failure.what()));
    }
}

Ref<IGameEntity> FindCharacter(const std::string& vidText)
{
    uint32_t vid = 0;
    return ReadField(vidText, vid) ? CharacterManager::Instance().GetEntity(vid) : nullptr;
}
}

std::optional<EnumEmoticon> GameNetworkStream::ParseEmoticon(std::string_view text) const
{
    for (uint32_t index = 0;; ++index)
    {
        const std::string emoticon = GetEmoticon(index);
        if (emoticon.empty()) return {}; // there are no more
        if (emoticon == text) return EnumEmoticon(index);
    }
}

void GameNetworkStream::HandleEmotion(EnumAnimationName animation, const std::vector<std::string>& args)
{
    if (args.size() != 3) return;
    if (const auto character = FindCharacter(args[1])) character->ActEmotion(animation);
}

void GameNetworkStream::HandleActEmotion(EnumAnimationName partnersAnimation, EnumAnimationName ownAnimation,
                                         const std::vector<std::string>& args)
{
    if (args.size() != 3) return;
    const auto character = FindCharacter(args[1]), partner = FindCharacter(args[2]);
    if (character && partner) character->ActDualEmotion(*partner, partnersAnimation, ownAnimation);
}

template<> void GameNetworkStream::Recv(const PacketGCChat& packet)
{
    if (packet.Type > CHAT_TYPE_MAX_NUM) return; // a line of type CHAT_TYPE_MAX_NUM does no harm
    if (packet.Type == CHAT_TYPE_QMLOCALIZATON)
        ShowLocalizedMessage(packet.Buffer);
    else if (packet.Type == CHAT_TYPE_COMMAND)
        ServerCommand(packet.Message);
    else if (packet.VID)
        ShowCharacterMessage(packet);
    else
        ShowServerMessage(packet);
}

template<> void GameNetworkStream::Recv(const PacketGCWhisper& packet)
{
    GameChat::Instance().AppendWhisper(packet.Type, "", packet.From, packet.Message, packet.Hash);
}

void GameNetworkStream::RegisterChatHandlers()
{
    On<PacketGCChat>({Phase_Game});
    On<PacketGCWhisper>({Phase_Game});
}
}
