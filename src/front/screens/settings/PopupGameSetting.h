#pragma once
#include "core/Namespaces.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain::UI
{
// Game settings: blocked requests of other players, hints, the mini chat and quick items. Created anew each time it is
// opened.
class PopupGameSetting final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupGameSetting/GameSetting";

    void Created() override { InitializeUI(); }
    void Refresh() const; // shows the values of GamePlayer; sends nothing
    void OnServerCommand(const std::string& command) const;

    void Widgets(auto&& bind)
    {
        bind("Frame", _frame);
        bind("Frame/Close", _buttonDestroy);
        static constexpr const char* blocks[] = {"Window/Refuse/Exchange/Toggle", "Window/Refuse/Party/Toggle",
                                                 "Window/Refuse/Guild/Toggle",    "Window/Refuse/Whisper/Toggle",
                                                 "Window/Refuse/Friend/Toggle",   "Window/Refuse/PartyRequest/Toggle"};
        for (size_t bit = 0; bit < std::size(blocks); ++bit)
            bind(blocks[bit], _blocks[bit]);
        bind("Window/Show/Tutorial/Toggle", _buttonEnableTutorial);
        bind("Window/Show/MiniChat/Toggle", _buttonEnableMiniChat);
        bind("Window/Quick/Compass/Toggle", _buttonEnableQuickItemCompass);
        bind("Window/Quick/Compass/Label", _textCompass);
        bind("Window/Quick/BraveryCape/Toggle", _buttonEnableQuickItemBraveryCape);
        bind("Window/Quick/BraveryCape/Label", _textBraveryCape);
    }

private:
    void InitializeUI();
    void ListenToToggles();

    std::array<Ref<Toggle>, 6> _blocks; // requests of other players to refuse; index = bit of GamePlayer::BlockMode
    Ref<Toggle> _buttonEnableTutorial, _buttonEnableMiniChat, _buttonEnableQuickItemCompass,
        _buttonEnableQuickItemBraveryCape;
    Ref<Label> _textCompass, _textBraveryCape;
    Ref<Object> _frame;
    Ref<Button> _buttonDestroy;
};
}
