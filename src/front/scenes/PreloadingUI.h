#pragma once
#include "core/Singleton.h"
#include "runtime/Routine.h"
#include "ui/Clicks.h"
#include "ui/Panel.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
// Fades the whole screen to black and back, and shows a loading sign.
class PreloadingUI final : public SingletonBehaviour<PreloadingUI>
{
public:
    static constexpr auto Template = "UserInterface/GUI/Loading/PreloadingUI";

    // A positive step darkens the clear screen to alpha `to`, a negative one clears a dark screen. A step of 1 takes a
    // quarter of a second.
    void StartBlackScreenShow(float to, float step, ClickAction atEnd = {});
    void SetBlackImageAlpha(float alpha);
    void SetLoaderStatus(bool isLoading) { _loader->SetActive(isLoading); }
    Ref<GameMain::LoadingScreen> LoadingScreen() const { return _loadingScreen; } // in front of both, with its own text

    void Widgets(auto&& bind)
    {
        bind("Black", _overlapBlackImage);
        bind("Loader", _loader);
        bind("LoadingScreen", _loadingScreen);
    }

private:
    Routine Fade(float to, float step, ClickAction atEnd);
    RoutineHandle _routineFade;
    Ref<Panel> _overlapBlackImage;
    Ref<Object> _loader;
    Ref<GameMain::LoadingScreen> _loadingScreen;
};
}
