#pragma once
#include "runtime/Routine.h"
#include "scenes/BootDialog.h"
#include "scenes/LoadingBar.h"

namespace GameMain
{
// The loading screen of the scene "Main", which creates the game's systems. It starts loading the effects that all
// characters need; this continues during the intro scene, which follows at once.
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
