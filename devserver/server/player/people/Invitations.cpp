#include "server/player/people/Invitations.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
uint32_t Invitations::Take(Invitation to, uint32_t who)
{
    const auto invitation = _character->invitations.extract({to, who});
    return invitation ? invitation.mapped() : 0;
}

void Invitations::Decline(uint32_t pid, std::string_view how)
{
    if (GameConnection* player = _world.FindByPid(pid).player) return player->Inform(how, {Name()});
    Character* away = _world.FindCharacter([pid](const Character& one) { return one.info.Id == pid; });
    if (away) away->missedMessages.push_back(Token(how, {Name()}));
}

bool Invitations::Refuses(const OnlineCharacter& person, Refusal what)
{
    return person.player && person.player->CurrentCharacter()->refusals & int32_t(what);
}
}
