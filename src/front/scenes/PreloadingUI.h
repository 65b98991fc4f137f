#pragma once
#include "core/Singleton.h"
#include "runtime/Routine.h"
#include "ui/Clicks.h"
#include "ui/Panel.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
// Darkens the whole screen and brings it back, with a sign that something is loading.
class PreloadingUI final : public SingletonBehaviour<PreloadingUI>
{
public:
    static constexpr auto Template = "UserInterface/GUI/Loading/PreloadingUI";

    // Above 0 the step darkens a clear screen until `to`, below 0 it clears a dark one; 1 takes a quarter of a second.
    void StartBlackScreenShow(float to, float step, ClickAction atEnd = {});
    void SetBlackImageAlpha(float alpha);
    void SetLoaderStatus(bool isLoading) { _loader->SetActive(isLoading); }
    Ref<GameMain::LoadingScreen> LoadingScreen() const { return _loadingScreen; } // above both, with a text of its own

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
