#pragma once
#include "ui/Clicks.h"

namespace GameMain
{
// The side menu of the playing view. Every entry except the potions hides the menu before its action runs. In the game,
// MainWindows::OnButton() sets the actions instead of the functions here.
class PanelMenu final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Common/PanelMenu";

    void SetListenerCharacter(ClickAction action) { SetEntryAction(_buttonCharacter, std::move(action)); }
    void SetListenerGear(ClickAction action) { SetEntryAction(_buttonGear, std::move(action)); }
    void SetListenerCostume(ClickAction action) { SetEntryAction(_buttonCostume, std::move(action)); }
    void SetListenerMall(ClickAction action) { SetEntryAction(_buttonMall, std::move(action)); }
    void SetListenerMallStorage(ClickAction action) { SetEntryAction(_buttonMallStorage, std::move(action)); }
    void SetListenerSetting(ClickAction action) { SetEntryAction(_buttonSetting, std::move(action)); }
    void SetListenerGameSetting(ClickAction action) { SetEntryAction(_buttonGameSetting, std::move(action)); }
    void SetListenerOfflineShop(ClickAction action) { SetEntryAction(_buttonOfflineShop, std::move(action)); }
    void SetListenerCollection(ClickAction action) { SetEntryAction(_buttonCollection, std::move(action)); }
    void SetListenerGuild(ClickAction action) { SetEntryAction(_buttonGuild, std::move(action)); }
    void SetListenerHelp(ClickAction action) { SetEntryAction(_buttonHelp, std::move(action)); }
    void SetListenerExit(ClickAction action) { SetEntryAction(_buttonExit, std::move(action)); }
    void SetListenerAutoPotion(ClickAction action) { SetClickActions(*_buttonAutoPotion, *this, {std::move(action)}); }
    void Close() { Host()->SetActive(false); }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/ButtonHide", _buttonHide);
        bind("Window/Entries/ButtonCharacter", _buttonCharacter);
        bind("Window/Entries/ButtonGear", _buttonGear);
        bind("Window/Entries/ButtonCostume", _buttonCostume);
        bind("Window/Entries/ButtonMall", _buttonMall);
        bind("Window/Entries/ButtonMallStorage", _buttonMallStorage);
        bind("Window/Foot/ButtonSetting", _buttonSetting);
        bind("Window/Foot/ButtonGameSetting", _buttonGameSetting);
        bind("Window/Entries/ButtonOfflineShop", _buttonOfflineShop);
        bind("Window/Entries/ButtonGuild", _buttonGuild);
        bind("Window/Foot/ButtonExit", _buttonExit);
        bind("Window/Entries/ButtonHelp", _buttonHelp);
        bind("Window/Entries/ButtonAutoPotion", _buttonAutoPotion);
        bind("Window/Entries/ButtonCollection", _buttonCollection);
    }

private:
    void SetEntryAction(const Ref<Button>& button, ClickAction action) // runs after the menu has closed
    {
        SetClickActions(*button, *this, {[this] { Close(); }, std::move(action)});
    }

    Ref<Button> _buttonHide, _buttonCharacter, _buttonGear, _buttonCostume, _buttonMall, _buttonMallStorage,
        _buttonSetting, _buttonGameSetting, _buttonOfflineShop, _buttonGuild, _buttonExit, _buttonHelp,
        _buttonAutoPotion, _buttonCollection;
};
}
