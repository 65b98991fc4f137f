#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/GCChat.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Chat, whispers, emotions, and the commands that arrive as chat lines.
class Chat final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    using CommandHandler = std::function<void(const CommandWords&)>;
    void Register(std::string_view name, CommandHandler handler) { _commands[name] = std::move(handler); }
    void RunCommand(const std::string& text); // "ride", without the slash
    void SendSettings();                      // what the player refuses, and whether hints are shown

private:
    void HandleLine(const PacketCGChat& line); // "/..." is a command
    void Whisper(const PacketCGWhisper& request);
    bool IsNear(const WorldEntity& partner) const;
    void ShowEmotion(const CommandWords& words); // "clap", "kiss Ilveth"
    PacketGCChat LinePacket(EnumChatType type, std::string text) const;

    std::map<std::string_view, CommandHandler> _commands; // by the first word, without the slash
};
}
