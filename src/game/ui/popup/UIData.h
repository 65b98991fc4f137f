#pragma once
#include "core/Singleton.h"
#include "model/GamePlayer.h"
#include "model/MainMenu.h"

namespace GameMain
{
ENUMERATION(EnumIntroShortCutType, int32_t, Logo = 1, LogOut, CharacterSelect)

// State that outlives the screens. The intro always begins with the logo.
class UIData final : public Singleton<UIData>
{
public:
    const EnumIntroShortCutType IntroShortCutType = EnumIntroShortCutType::Logo;
    bool FirstLoading = false; // kept for others: the game only clears it

    // Returns whether the player's level is high enough for an entry of the menu catalogue.
    static bool MenuContentOpen(const MenuContent& content)
    {
        return GamePlayer::Instance().GetStatus(POINT_LEVEL) >= content.RequiredHeroLevel;
    }
    static bool MenuContentOpen(int32_t contentId)
    {
        const MenuContent* content = GameMenus::GetMenuContent(contentId);
        return content && MenuContentOpen(*content);
    }
};
}
