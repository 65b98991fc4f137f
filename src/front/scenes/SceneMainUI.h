#pragma once
#include "model/Phases.h"
#include "runtime/Routine.h"
#include "scenes/MainWindows.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
class PanelTimer;
class UICharacterBoard;

// The game as it is played: from the choice of a character to the way back to the login. Its windows belong to MainWindows. One
// source file for each feature.
class SceneMainUI final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/MainUI";

    void Created() override;
    void Started() override;
    void Update(float dt) override;
    void Destroyed() override;

    void Widgets(auto&& bind)
    {
        bind(".", _windows);
        bind("CanvasTouch/Controls", _touchController);
        bind("CanvasHud/AutoHunt", _autoHunt);
        bind("CanvasHud/AutoHunt/Cooling", _imageCooltime);
        bind("CanvasHud/AutoHunt/Cooling/Seconds", _textCooltime);
        bind("Canvas/Place/TextServerName", _textServerName);
        bind("Canvas/Place/TextMapName", _textMapName);
        bind("CanvasLoading/PanelLoading", _trLoadingImage);
        bind("Canvas3/Loading", _goLoading);
    }

private:
    // ---- SceneMainUI.cpp: the canvases
    void Enable(std::initializer_list<MainCanvas> canvases, bool isOn);    // drawn and touched
    void TakeInput(std::initializer_list<MainCanvas> canvases, bool isOn); // while it is drawn
    void ShowCanvas(std::initializer_list<MainCanvas> canvases, bool isShown);

    Ref<MainWindows> _windows;
    Ref<Object> _touchController, _autoHunt, _trLoadingImage, _goLoading;
    Ref<Image> _imageCooltime;
    Ref<Label> _textCooltime, _textServerName, _textMapName;
};
}
