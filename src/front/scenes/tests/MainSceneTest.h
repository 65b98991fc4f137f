#pragma once
#include "IntroTest.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToUI.h"
#include "scenes/MainWindows.h"

namespace GameMain::Testing
{
// The playing view, without anybody who plays.
struct MainScene : IntroTest
{
    MainScene()
    {
        WaitFor(Scenes::Load("GamePlay/Scenes/MainUI.scene", SceneMode::Additive));
        main = Scene::Find("MainUI");
        Frames(1);
        log.Take();
    }
    // Who is drawn, and of those who take no input in brackets.
    std::string Shown() const
    {
        std::string all;
        for (const char* name : {"CanvasTouch", "CanvasHud", "Canvas", "Canvas1", "Canvas2", "CanvasDeath", "Canvas3"})
        {
            const Ref<Object> canvas = main->Find(name);
            const std::string short_(std::string(name).substr(6));
            if (!canvas->ActiveInTree() || !canvas->Get<Canvas>()->Enabled()) continue;
            all += canvas->Get<Group>()->Interactable ? short_ + "," : "(" + short_ + "),";
        }
        return all + (main->Find("CanvasLoading/PanelLoading")->Active() ? "picture" : "");
    }
    static void HeroComes() // and so the loading picture goes
    {
        EntityCreateData hero;
        hero.IsMain = true;
        if (!CharacterManager::Instance().GetMainEntity()) CharacterManager::Instance().CreateEntity(hero);
        Frames(30, 0.05);
    }
    bool Shows(std::string_view path) const { return main->Find(path)->ActiveInTree(); }

    Ref<Object> main;
    const GameEventToUI& model = GameEventToUI::Instance();
};
}
