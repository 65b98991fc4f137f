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
    // Removes an invitation of this player. `id`: see Character::invitations. Returns the inviter's PID, 0 = there is
    // none.
    uint32_t Take(Invitation kind, uint32_t id);
    void Decline(uint32_t inviterPid, std::string_view textKey); // informs the inviter, perhaps at the next login
    static bool Refuses(const OnlineCharacter& character, Refusal kind);
};
}
