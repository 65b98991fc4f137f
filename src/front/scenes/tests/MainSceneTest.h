#pragma once
#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"

namespace GameMain::Testing
{
// The main scene, without a player character.
struct MainScene : IntroTest
{
    MainScene()
    {
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
        main = Scene::Find("MainUI");
        Frames(1);
        log.Take();
    }
    // Lists the visible canvases without the "Canvas" of their names, in brackets if they take no input. "picture" is
    // added while the loading picture is shown. For example, "Hud,,(1)," = CanvasHud, Canvas, and Canvas1 without
    // input.
    std::string VisibleCanvases() const
    {
        std::string all;
        for (const char* name : {"CanvasTouch", "CanvasHud", "Canvas", "Canvas1", "Canvas2", "CanvasDeath", "Canvas3"})
        {
            const Ref<Object> canvas = main->Find(name);
            const std::string shortName(std::string(name).substr(6));
            if (!canvas->ActiveInTree() || !canvas->Get<Canvas>()->Enabled()) continue;
            all += canvas->Get<Group>()->Interactable ? shortName + "," : "(" + shortName + "),";
        }
        return all + (main->Find("CanvasLoading/PanelLoading")->Active() ? "picture" : "");
    }
    static void AddLocalPlayer() // also hides the loading picture
    {
        EntityCreateData character;
        character.IsMain = true;
        if (!CharacterManager::Instance().GetMainEntity()) CharacterManager::Instance().CreateEntity(character);
        Frames(30, 0.05);
    }
    bool Shows(std::string_view path) const { return main->Find(path)->ActiveInTree(); }

    Ref<Object> main;
    const GameEventToUI& model = GameEventToUI::Instance();
};
}
