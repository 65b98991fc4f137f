#pragma once
#include "core/Enumerations.h"
#include "core/Singleton.h"
#include "drawing/Shapes.h"
#include "net/packets/GCChat.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include <map>
#include <memory>

namespace GameMain
{
struct ChatLine
{
    EnumChatType Type = CHAT_TYPE_TALKING;
    std::string Username; // of the speaker; in lines that aren't speech, a coloured name with its markup, or empty
    LocalTime Time{};
    std::string Text; // rich text
    EnumEmpire Empire = EMPIRE_NONE;
    uint32_t Race = 0; // of the speaker, 0 = unknown
    uint32_t Hash = 0; // identifies the line when a player reports it
};

// The content of a chat window: its filter and its lines.
struct ChatSet
{
    ChatSet() { Modes.fill(true); }
    bool CheckMode(uint32_t type) const { return type < Modes.size() && Modes[type]; }

    std::array<bool, CHAT_TYPE_MAX_NUM> Modes; // by EnumChatType; true = shown
    std::vector<ChatLine> Lines;
};

// A line of a private conversation.
struct WhisperChat
{
    bool IsSelf = false; // written by the local player
    std::string Message; // rich text
    LocalTime Time{};
    uint32_t Hash = 0; // as in ChatLine
};

// A private conversation.
struct WhisperData
{
    EnumWhisperType Type = WHISPER_TYPE_CHAT; // of the first line
    std::string CharacterName;                // the other player
    bool IsRead = false;                      // set by the screen that shows it
    LocalTime Time{};                         // when the conversation began
    std::vector<WhisperChat> Chats;
};

// Recent chat lines and private conversations. Markup in players' texts has no effect; it is shown as text.
class GameChat : public Singleton<GameChat>
{
public:
    using Conversation = std::shared_ptr<WhisperData>; // shared, because a screen may still show a deleted one

    GameChat() { Clear(); }
    void Clear();

    // `isSilent` = the chat window doesn't open for this line. The other three belong to speech, and are ignored in all
    // other lines.
    void AppendChat(EnumChatType type, std::string_view message, bool isSilent = false, EnumEmpire empire = EMPIRE_A,
                    uint32_t race = 0, uint32_t hash = 0);
    static Colour GetColor(EnumChatType type);
    static std::string_view GetEmpireColor(EnumEmpire empire);

    // Set 0 always exists and gets every new line. Other sets are filled by RefreshShowingChat(), also when one of
    // their modes changes.
    int32_t CreateChatSet(int32_t id);
    ChatSet* GetChatSet(int32_t id) { return FindIn(_chatSets, id); } // or null
    void EnableChatMode(int32_t id, EnumChatType mode) { SetChatMode(id, mode, true); }
    void DisableChatMode(int32_t id, EnumChatType mode) { SetChatMode(id, mode, false); }
    bool ToggleChatMode(int32_t id, EnumChatType mode); // returns the new state
    void RefreshShowingChat(int32_t id);

    // Adds a message to the conversation with `characterName`. `from` is the local player's name if the player has sent
    // it, and empty if it was received. An empty `message` only opens the conversation.
    void AppendWhisper(EnumWhisperType type, std::string_view from, const std::string& characterName,
                       const std::string& message = "", uint32_t hash = 0);
    Conversation GetWhisper(const std::string& characterName); // creates it if necessary
    const std::vector<Conversation>& GetWhisperList() const { return _whisperList; }
    bool HasUnreadWhisper() const
    {
        return std::ranges::any_of(_whisperList, [](const Conversation& one) { return !one->IsRead; });
    }
    void DeleteWhisper(const std::string& characterName);

    // Splits a line that begins with a coloured link into the coloured name and the remaining text; see TextTag.
    static std::pair<std::string, std::string> ParseChatMessage(std::string_view src);
    // Despite its name, removes nothing: escapes markup, so that it is shown as text. Harmless if done twice.
    static std::string RemoveRichText(std::string text);
    static std::string RemoveRichText2(std::string text); // deletes markup

private:
    void SetChatMode(int32_t id, EnumChatType mode, bool isShown);
    Conversation FindOrCreateWhisper(const std::string& characterName, EnumWhisperType type);

    std::vector<ChatLine> _list; // recent lines of all types
    std::map<int32_t, ChatSet> _chatSets;
    std::map<std::string, Conversation> _whispers; // by the other player's name
    std::vector<Conversation> _whisperList;        // the same, oldest first
};
}
