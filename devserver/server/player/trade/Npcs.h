#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Clicks on NPCs: they talk, sell, craft or run a command.
class Npcs final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void ForgetQuestion() { _asking = {}; }
    void Click(const PacketCGOnClick& request); // on an NPC or a gate
    bool AnswerWhatIsWanted(uint8_t answer);    // false if there was no question

private:
    void Serve(const Npc& npc, uint32_t vid); // opens its shop or dialog, or runs its command
    void AskWhatIsWanted(const Npc& npc, uint32_t vid);

    struct
    {
        const Npc* npc = nullptr;
        uint32_t vid = 0;
    } _asking; // the NPC that has asked what the player wants
};
}
