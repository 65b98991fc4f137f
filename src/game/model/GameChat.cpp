#include "model/GameChat.h"
#include "core/TextExtensions.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"

namespace GameMain
{
namespace
{
constexpr size_t MaxChatLines = 50, MaxWhisperLines = 100;

template<class T> void AppendAndTrim(std::vector<T>& lines, std::type_identity_t<T> line, size_t maxLines)
{
    if (lines.size() >= maxLines) lines.erase(lines.begin());
    lines.push_back(std::move(line));
}

// Returns the rich text to show for a message, or for an error that concerns the other player.
std::string FormatWhisper(EnumWhisperType type, const std::string& characterName, const std::string& message)
{
    const auto red = [](const std::string& text) { return "<color=red>" + text + "</color>"; };
    switch (type)
    {
    case WHISPER_TYPE_CHAT: return GameChat::RemoveRichText(message);
    case WHISPER_TYPE_NOT_EXIST: return red(TR::LocalizeGame("CANNOT_WHISPER_NOT_LOGON", characterName));
    case WHISPER_TYPE_TARGET_BLOCKED:
    case WHISPER_TYPE_SENDER_BLOCKED: return red(TR::LocalizeGame("CANNOT_WHISPER_DEST_REFUSE", characterName));
    case WHISPER_TYPE_GM: return "<color=green><b>" + message + "</b></color>";
    default: return red(message);
    }
}
}

void GameChat::Clear()
{
    _list.clear();
    _chatSets.clear();
    CreateChatSet(0);
    _whispers.clear();
    _whisperList.clear();
}

void GameChat::AppendChat(EnumChatType type, std::string_view message, bool isSilent, EnumEmpire empire, uint32_t race,
                          uint32_t hash)
{
    const auto [name, text] = ParseChatMessage(message);
    if (text.empty()) return;
    ChatLine line{.Type = type, .Username = name, .Time = Clock::LocalNow(), .Text = text};
    const bool isSpeech =
        type == CHAT_TYPE_TALKING || type == CHAT_TYPE_PARTY || type == CHAT_TYPE_GUILD || type == CHAT_TYPE_SHOUT;
    if (isSpeech) line.Username.clear();
    if (const size_t colon = text.find(':'); isSpeech && colon != text.npos) // "speaker: text"
    {
        const auto mainEntity = GamePlayer::Instance().GetMainActor();
        const bool isEmpireKnown = empire != EMPIRE_NONE && empire != EMPIRE_NUM;
        line.Username = Trim(std::string_view(text).substr(0, colon));
        line.Text = Trim(ReplaceAll(text.substr(colon + 1), "\\n", " ")); // removing tags may have formed a line break
        line.Empire = isEmpireKnown || !mainEntity ? empire : EnumEmpire(mainEntity->GetEmpireId());
        line.Race = race;
        line.Hash = hash;
    }
    AppendAndTrim(_list, line, MaxChatLines);
    AppendAndTrim(_chatSets[0].Lines, line, MaxChatLines);
    ChatWindowEvents::Instance().OnEventChattingMessageReceived(line, isSilent);
}

Colour GameChat::GetColor(EnumChatType type)
{
    // Red, green, blue and opacity, which is full unless it is given. The colours of whispers and dice look as if
    // opacity came first, but are meant as they are: pink and yellow.
    switch (type)
    {
    case CHAT_TYPE_INFO: return {255, 200, 200};
    case CHAT_TYPE_NOTICE:
    case CHAT_TYPE_BIG_NOTICE:
    case CHAT_TYPE_MONARCH_NOTICE: return {255, 230, 186};
    case CHAT_TYPE_PARTY: return {138, 255, 242};
    case CHAT_TYPE_GUILD: return {231, 216, 255};
    case CHAT_TYPE_COMMAND:
    case CHAT_TYPE_SHOUT: return {168, 255, 213};
    case CHAT_TYPE_WHISPER: return {255, 74, 225, 74};
    case CHAT_TYPE_DICE_INFO: return {255, 204, 0, 204};
    default: return {};
    }
}

std::string_view GameChat::GetEmpireColor(EnumEmpire empire)
{
    switch (empire)
    {
    case EMPIRE_A: return "red";
    case EMPIRE_B: return "yellow";
    case EMPIRE_C: return "#267eff";
    default: return "white";
    }
}

int32_t GameChat::CreateChatSet(int32_t id)
{
    _chatSets[id] = {};
    return id;
}

void GameChat::SetChatMode(int32_t id, EnumChatType mode, bool isShown)
{
    ChatSet* set = GetChatSet(id);
    if (!set || mode >= set->Modes.size()) return;
    set->Modes[mode] = isShown;
    RefreshShowingChat(id);
}

bool GameChat::ToggleChatMode(int32_t id, EnumChatType mode)
{
    const ChatSet* set = GetChatSet(id);
    if (!set) return false;
    SetChatMode(id, mode, !set->CheckMode(mode));
    return set->CheckMode(mode);
}

void GameChat::RefreshShowingChat(int32_t id)
{
    ChatSet* set = GetChatSet(id);
    if (!set) return;
    set->Lines.clear();
    std::ranges::copy_if(_list, std::back_inserter(set->Lines),
                         [&](const ChatLine& line) { return set->CheckMode(line.Type); });
}

GameChat::Conversation GameChat::FindOrCreateWhisper(const std::string& characterName, EnumWhisperType type)
{
    Conversation& whisper = _whispers[characterName];
    if (!whisper)
    {
        whisper = std::make_shared<WhisperData>(type, characterName, false, Clock::LocalNow());
        _whisperList.push_back(whisper);
    }
    return whisper;
}

GameChat::Conversation GameChat::GetWhisper(const std::string& characterName)
{
    return FindOrCreateWhisper(characterName, WHISPER_TYPE_CHAT);
}

void GameChat::DeleteWhisper(const std::string& characterName)
{
    const auto found = _whispers.find(characterName);
    if (found == _whispers.end()) return;
    const Conversation deleted = found->second; // keeps it alive: `characterName` may refer to its name
    _whispers.erase(found);
    std::erase(_whisperList, deleted);
}

void GameChat::AppendWhisper(EnumWhisperType type, std::string_view from, const std::string& characterName,
                             const std::string& message, uint32_t hash)
{
    const bool isNewConversation = !_whispers.contains(characterName);
    const Conversation whisper = FindOrCreateWhisper(characterName, type);
    const std::string text = FormatWhisper(type, characterName, message);
    const bool isSelf = from == GamePlayer::Instance().GetName();
    const bool hasNewText = !text.empty() && !isSelf;
    if (hasNewText)
        whisper->IsRead = false;
    else if (isNewConversation)
        whisper->IsRead = true;

    const auto& screens = MessageEvents::Instance();
    if (IsBlank(from)) screens.OnReceiveWhisper(type, characterName, text);
    if (!IsBlank(text)) AppendAndTrim(whisper->Chats, {isSelf, text, Clock::LocalNow(), hash}, MaxWhisperLines);
    if (hasNewText && (type == WHISPER_TYPE_CHAT || type == WHISPER_TYPE_GM))
        screens.OnReceiveNoticeMessage(TR::LocalizeGame("RECEIVE_MESSAGE", RemoveRichText(characterName)));
}
}
