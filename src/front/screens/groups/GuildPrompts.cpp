#include "screens/groups/GuildPrompts.h"
#include "locale/TR.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void GuildPrompts::AskName()
{
    const auto answer = [this] {
        const std::string name(Trim(_popupDialogGuildName->GetInputPassword()->Value()));
        if (Length(name) <= 12 && !GameRequests::Instance().SendAnswerMakeGuildPacket(name))
            _popupDialogGuildName->StayOpen();
    };
    _popupDialogGuildName->SetMinLength(3);
    _popupDialogGuildName->ShowDialog(TR::LocalizeInterface("GUILD_NAME"), TR::LocalizeGame("GUILD_INFO_NAME"), "OK",
                                      answer, "CANCEL", {});
}

void GuildPrompts::AskWar(uint32_t guildId, uint32_t type)
{
    const GameGuild& guild = GameGuild::Instance();
    const std::string* name = guild.GetGuildName(guildId);
    if (GamePlayer::Instance().GetName() != guild.GetGuildLeaderName() || !name || IsBlank(*name) || *name == "Noname")
        return;
    const auto say = [name = *name](const char* word) {
        return [=] { GameRequests::SendCommand(fmt::format("/{} {}", word, name)); };
    };
    _popupDialogAcceptWar->SetReadOnly(true);
    _popupDialogAcceptWar->ShowDialog(TR::LocalizeInterface("GUILD_WAR_DECLARE"), "", "OK", say("war"), "CANCEL",
                                      say("nowar"), uint8_t(type),
                                      [this, name = *name] { _popupDialogAcceptWar->SetInputValue(name); });
    EventSystem::Current()->CancelPresses(*_popupDialogAcceptWar->Host(), EventSystem::UnexpectedContentDelay);
}
}
