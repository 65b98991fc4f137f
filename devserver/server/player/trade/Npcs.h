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
    void Click(const PacketCGOnClick& request); // on an NPC, an ore vein or a gate
    // Handles the answer to an NPC with several services, which has asked what the player wants. Returns false if no
    // NPC has asked.
    bool ChooseService(uint8_t answer);
    void ForgetQuestion() { _question = {}; }
    void OfferServices(const Npc& npc, uint32_t vid); // all but its quests

private:
    void AskForService(const Npc& npc, uint32_t vid);
    void Serve(const Npc& npc, uint32_t vid); // opens its shop or dialog, or runs its command

    struct
    {
        const Npc* npc = nullptr; // null = there is no question
        uint32_t vid = 0;
    } _question;
};
}
