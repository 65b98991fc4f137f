#pragma once
#include "assets/Template.h"
#include "ui/PopupGuildDialogs.h"

namespace GameMain
{
// What a guild asks while its window is closed.
class GuildPrompts final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupGuild/GuildPrompts";

    void AskName();                               // of a guild that the player founds
    void AskWar(uint32_t guildId, uint32_t type); // only its leader is asked whether he accepts

    void Widgets(auto&& bind)
    {
        bind("GuildName", _popupDialogGuildName);
        bind("AcceptWar", _popupDialogAcceptWar);
    }

private:
    Ref<UI::Dialogs::PopupDialogPassword> _popupDialogGuildName;
    Ref<UI::Dialogs::PopupDialogGuildDeclareWar> _popupDialogAcceptWar;
};
}
