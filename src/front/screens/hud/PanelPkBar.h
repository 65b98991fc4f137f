#pragma once
#include "assets/Template.h"
#include "core/Enumerations.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain
{
// The button that shows the PvP mode: which other players the player can attack. It opens PopupPkMode.
class PanelPkBar final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelPkBar";

    Ref<Object> PopupList; // parent of PopupPkMode

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind(".", _buttonChange);
        bind("Peace", _spritePkModePeace);
        bind("Revenge", _spritePkModeRevenge);
        bind("Free", _spritePkModeFree);
        bind("Guild", _spritePkModeGuild);
    }

private:
    void ShowMode();
    void OpenPopup();

    Ref<Button> _buttonChange;
    Ref<Object> _spritePkModePeace, _spritePkModeRevenge, _spritePkModeFree, _spritePkModeGuild;
    Asset<Platform::Template> _goPopupPkMode;
};

// The window to choose the PvP mode. It shows the mode that the server has confirmed.
class PopupPkMode final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PopupPkMode";

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Modes", _modes);
        bind("Window/Modes/Peace", _togglePkModePeace);
        bind("Window/Modes/Revenge", _togglePkModeRevenge);
        bind("Window/Modes/Free", _togglePkModeFree);
        bind("Window/Modes/Guild", _togglePkModeGuild);
        bind("Window/Description", _textPkModeDesc);
        bind("Window/Close", _buttonClose);
    }

private:
    std::array<std::pair<Ref<Toggle>, EnumPkMode>, 4> Toggles() const;
    void ShowMode();
    void ChangeMode(EnumPkMode mode);
    void Close() { Destroy(Host()); }

    Ref<ToggleGroup> _modes;
    Ref<Toggle> _togglePkModePeace, _togglePkModeRevenge, _togglePkModeFree, _togglePkModeGuild;
    Ref<Label> _textPkModeDesc;
    Ref<Button> _buttonClose;
};
}
