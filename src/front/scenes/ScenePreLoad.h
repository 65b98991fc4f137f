#pragma once
#include "runtime/Routine.h"
#include "scenes/BootDialog.h"
#include "scenes/LoadingBar.h"

namespace GameMain
{
// On the screen while the scene "Main" makes the game. It begins what all characters need, which goes on behind the intro
// scene that follows at once.
class ScenePreLoad final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Boot/PreLoad";

    void Started() override;

    void Widgets(auto&& bind)
    {
        bind("ResourcesLoad/LoadingImageList", _pictures);
        bind("ResourcesLoad/Progress", _bar);
        bind("TextVersion", _textVersion);
        bind("PanelDialog", _dialog);
    }

private:
    Routine LoadIntro();
    Routine ShowPictures();

    Ref<Object> _pictures; // ImageBackground1, 2 ... on top of each other, the first one in front
    Ref<LoadingBar> _bar;
    Ref<Label> _textVersion;
    Ref<BootDialog> _dialog;
};
}
