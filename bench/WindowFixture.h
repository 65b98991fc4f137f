#pragma once
#include "ContentIds.h"
#include "app/Managers.h"
#include "assets/Assets.h"
#include "assets/Template.h"
#include "data/Tables.h"
#include "locale/LocalizationManager.h"
#include "locale/LocalizedLabel.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "runtime/Frame.h"
#include "runtime/Scene.h"
#include "screens/Screens.h"
#include "screens/items/UIInventory.h"
#include "session/GameNetworkStream.h"
#include "tables/TableDatabase.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Widgets.h"
#include "ui/popup/PopupMain.h"
#include <benchmark/benchmark.h>

namespace GameMain
{
// The game without a session: all managers, a canvas for windows, and a player whose bag has a full page.
struct WindowFixture
{
    WindowFixture()
    {
        Assets::Init();
        MetaData::RegisterTables();
        TableDatabase::Load(*Assets::LoadNow<std::string>(MetaData::DatabaseAddress));
        LocalizationManager::Create(texts.emplace());
        Managers::Create();
        GameNetworkStream::Release(); // otherwise closing a storage would need a connection
        RegisterWidgets();
        RegisterLocalizedWidgets();
        RegisterDialogs();
        RegisterSlots();
        RegisterItemScreens();
        RegisterCharacterScreens();
        RegisterCraftScreens();
        RegisterTradeScreens();
        OpenWindowSystems();
        const ItemAttributes bonuses{{{APPLY_STR, 12},
                                      {APPLY_ATTBONUS_ANIMAL, 20},
                                      {APPLY_CRITICAL_PCT, 10},
                                      {APPLY_MAX_HP, 1500},
                                      {APPLY_ATT_SPEED, 8}}};
        for (int32_t cell = 0; cell < UIInventory::PageSize; ++cell)
            GamePlayer::Instance().SetItemData(ItemPos(cell),
                                               {.Vnum = cell % 2 ? ContentIds::RedPotion : ContentIds::IronCap,
                                                .Count = 7,
                                                .Sockets = {},
                                                .Attr = bonuses});
    }
    ~WindowFixture()
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
        Frame::Run(0);
        Managers::Release();
    }
    std::optional<LocalizationManager> texts;
    Ref<Object> canvas = Object::Create("Canvas")->Add<Canvas>()->Host();
};

// The same with a session, which isn't connected.
struct SessionFixture : WindowFixture
{
    SessionFixture() { GameNetworkStream::Create(session); }
    ~SessionFixture() { GameNetworkStream::Release(); }
    GameNetworkStream session;
};

// Measures opening a menu, each time until the object `part` of its window exists.
inline void OpenMenuRepeatedly(benchmark::State& state, const Ref<Object>& canvas, EnumMainMenu menu, const char* part,
                               EnumSubMenu tab = EnumSubMenu::Default)
{
    for (auto _ : state)
    {
        const Ref<PopupMain> window = OpenScreen<PopupMain>(canvas);
        window->DisplayMenu(*GameMenus::GetMainMenu(menu), tab);
        while (!window->Host()->FindDeep(part))
            Frame::Run(0.001);
        state.PauseTiming();
        DestroyNow(window->Host());
        Frame::Run(0);
        state.ResumeTiming();
    }
}
}
