#include "scenes/SceneMainUI.h"
#include "ui/Canvas.h"

namespace GameMain
{
void SceneMainUI::Created() {}
void SceneMainUI::Started() {}
void SceneMainUI::Update(float) {}
void SceneMainUI::Destroyed() {}

// ---- the canvases

void SceneMainUI::Enable(std::initializer_list<MainCanvas> canvases, bool isOn)
{
    for (const MainCanvas canvas : canvases) _windows->CanvasOf(canvas)->Get<Canvas>()->SetEnabled(isOn);
}

void SceneMainUI::TakeInput(std::initializer_list<MainCanvas> canvases, bool isOn)
{
    for (const MainCanvas canvas : canvases)
    {
        const Ref<Group> group = _windows->CanvasOf(canvas)->Get<Group>();
        group->Interactable = group->BlocksPointer = isOn;
    }
}

void SceneMainUI::ShowCanvas(std::initializer_list<MainCanvas> canvases, bool isShown)
{
    for (const MainCanvas canvas : canvases) _windows->CanvasOf(canvas)->SetActive(isShown);
}
}
