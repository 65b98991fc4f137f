#pragma once
#include "assets/Template.h"
#include "ui/PopupGuildDialogs.h"

namespace GameMain
{
// Dialogs of a guild that don't need its window: founding it and accepting a war.
class GuildPrompts final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupGuild/GuildPrompts";

    void OpenNameDialog(); // for the name of a new guild
    // Lets the leader of the player's guild accept or refuse a war with this guild; does nothing for other members.
    void OpenWarRequest(uint32_t guildId, uint32_t type);

    void Widgets(auto&& bind)
    {
        bind("GuildName", _popupDialogGuildName);
        bind("AcceptWar", _popupDialogAcceptWar);
    }

private:
    Ref<UI::Dialogs::PopupDialogPassword> _popupDialogGuildName; // asks for any short text
    Ref<UI::Dialogs::PopupDialogGuildDeclareWar> _popupDialogAcceptWar;
};
}
