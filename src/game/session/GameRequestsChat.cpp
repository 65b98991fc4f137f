#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/events/MessageEvents.h"
#include "net/packets/CGPlay.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
constexpr size_t MaxChatLength = 511; // characters

// Commands with a password aren't remembered: "/" would send them again, even for another account.
bool HasPassword(std::string_view command)
{
    return command.starts_with("/safebox_password") || command.starts_with("/mall_password");
}

// Tells the player which letters of the message the server can't store.
void WarnAboutLostLetters(std::string_view message)
{
    const std::string lost = LostInLatin1(message);
    if (!lost.empty()) GameChat::Instance().AppendChat(CHAT_TYPE_INFO, TR::LocalizeGame("CHAT_LETTERS_LOST", lost));
}
}

bool GameRequests::ValidateName(std::string_view name)
{
    const std::string lost = LostInLatin1(name);
    if (!lost.empty()) MessageEvents::Instance().OnReceiveInfoMessage(TR::LocalizeGame("NAME_LETTERS_LOST", lost));
    return lost.empty();
}

std::string GameRequests::ToServerName(std::string_view name) { return FromLatin1(ToLatin1(name)); }

bool GameRequests::SendChatPacket(const std::string& message, EnumChatType type)
{
    if (message.empty() || Length(message) > MaxChatLength) return true;
    if (message == "/" && !_lastCommand.empty()) return Send(PacketCGChat{type, _lastCommand});
    if (message.starts_with('/') && message != "/" && !HasPassword(message)) _lastCommand = message;
    WarnAboutLostLetters(message);
    return Send(PacketCGChat{type, message});
}

void GameRequests::SendCommand(const std::string& command)
{
    if (GameNetworkStream::Instantiated()) Instance().SendChatPacket(command, CHAT_TYPE_TALKING);
}

bool GameRequests::SendWhisperPacket(const std::string& name, const std::string& message)
{
    WarnAboutLostLetters(message);
    return SendOrLog(PacketCGWhisper{name, message}, "GameNetworkStream.SendWhisperPacket - ERROR");
}

bool GameRequests::SendEmoticon(EnumEmoticon emoticon)
{
    const std::string text = GetEmoticon(emoticon);
    return !text.empty() && SendChatPacket(text, CHAT_TYPE_TALKING);
}
}
