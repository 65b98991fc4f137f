#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Invitations to parties, guilds and friendships, and what players refuse in general.
class Invitations final : public Feature
{
public:
    using Feature::Feature;
    // Kinds of requests that players can refuse in general. The bits are the client's.
    enum class Refusal { Exchange = 1, Party = 2, Guild = 4, Whisper = 8, Friendship = 16, PartyRequest = 32 };
    uint32_t Take(Invitation to, uint32_t who);       // returns the PID of the player who has asked, 0 = nobody
    void Decline(uint32_t pid, std::string_view how); // tells the player who has asked, if necessary at the next login
    static bool Refuses(const OnlineCharacter& person, Refusal what);
};
}
