#include "screens/groups/GuildPrompts.h"
#include "locale/TR.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void GuildPrompts::OpenNameDialog()
{
    constexpr size_t MinNameLength = 3;
    // The dialog for passwords also asks for other short texts: GetInputPassword() returns its input field.
    const auto createGuild = [this] {
        const std::string name = Trim(_popupDialogGuildName->GetInputPassword()->Value());
        if (Length(name) > GUILD_NAME_MAX_LEN) return; // the input field takes no more letters
        if (!GameRequests::Instance().SendAnswerMakeGuildPacket(name)) _popupDialogGuildName->StayOpen();
    };
    _popupDialogGuildName->SetMinLength(MinNameLength);
    _popupDialogGuildName->ShowDialog(TR::LocalizeInterface("GUILD_NAME"), TR::LocalizeGame("GUILD_INFO_NAME"), "OK",
                                      createGuild, "CANCEL", {});
}

void GuildPrompts::OpenWarRequest(uint32_t guildId, uint32_t type)
{
    const GameGuild& guild = GameGuild::Instance();
    if (GamePlayer::Instance().GetName() != guild.GetGuildLeaderName()) return;
    const std::string* name = guild.GetGuildName(guildId);
    if (!name || IsBlank(*name) || *name == "Noname") return; // "Noname" stands for a missing name
    // The same command as to declare a war, but without its type: this accepts the other guild's declaration.
    const auto accept = [name = *name] { GameRequests::SendCommand("/war " + name); };
    const auto refuse = [name = *name] { GameRequests::SendCommand("/nowar " + name); };
    _popupDialogAcceptWar->SetReadOnly(true);
    _popupDialogAcceptWar->ShowDialog(TR::LocalizeInterface("GUILD_WAR_DECLARE"), "", "OK", accept, "CANCEL", refuse,
                                      uint8_t(type),
                                      [this, name = *name] { _popupDialogAcceptWar->SetInputValue(name); });
    EventSystem::Current()->CancelPresses(*_popupDialogAcceptWar->Host(), EventSystem::UnexpectedContentDelay);
}
}
