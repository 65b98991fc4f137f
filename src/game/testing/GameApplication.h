#pragma once
#include "app/MainApplication.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "locale/LocalizationManager.h"
#include "machine/Application.h"
#include "model/GameData.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "tables/TableDatabase.h"
#include "testing/Fakes.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// Runs the whole client with its assets, but without a window.
struct GameApplication : testing::Test
{
    GameApplication()
    {
        Scenes::Add("Application", [] { Object::Create("Application")->Add<MainApplication>(); });
    }
    ~GameApplication() override
    {
        Application::DestroyObjects();
        DeleteSingleton<GameData>();
        DeleteSingleton<GameGuild>();
        DeleteSingleton<GameMessenger>();
        LocalizationManager::Release();
        TableDatabase::Unload();
        Clock::TargetFrameRate = -1;
        TakeEvents();
    }
    static void Start()
    {
        ASSERT_TRUE(Assets::Init());
        WaitFor(Scenes::Load("Application", SceneMode::Single));
    }
    template<class T> static void DeleteSingleton() // for those that outlive the application
    {
        if (T::Instantiated()) delete &T::Instance();
    }
    CapturedLog log;
};
}
