#include "server/player/people/Invitations.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
uint32_t Invitations::Take(Invitation kind, uint32_t id)
{
    const auto invitation = _character->invitations.extract({kind, id});
    return invitation ? invitation.mapped() : 0;
}

void Invitations::Decline(uint32_t inviterPid, std::string_view textKey)
{
    if (GameConnection* player = _world.FindByPid(inviterPid).player) return player->Inform(textKey, {Name()});
    Character* offline =
        _world.FindCharacter([&](const Character& character) { return character.info.Id == inviterPid; });
    if (offline) offline->missedMessages.push_back(Token(textKey, {Name()}));
}

bool Invitations::Refuses(const OnlineCharacter& character, Refusal kind)
{
    return character.player && character.player->CurrentCharacter()->refusals & int32_t(kind);
}
}
