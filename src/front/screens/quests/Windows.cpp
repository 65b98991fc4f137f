#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "scenes/MainWindows.h"
#include "screens/quests/PanelQuestTrack.h"
#include "screens/quests/PopupGuildBuilding.h"
#include "screens/quests/QuestConfirm.h"
#include "screens/quests/QuestLayer.h"
#include "screens/quests/QuestLists.h"
#include "screens/quests/UIQuestDialog.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
using UI::Dialogs::PopupDialogInfo;

namespace
{
// ---- the land alone, or all that belongs to playing

void OnGuildBuildingOpen(MainWindows& main)
{
    for (const MainCanvas canvas :
         {MainCanvas::Canvas, MainCanvas::Canvas1, MainCanvas::Canvas2, MainCanvas::CanvasHud, MainCanvas::CanvasTouch, MainCanvas::CanvasLayoutCustomizer})
        main.CanvasOf(canvas)->Get<Platform::Canvas>()->SetEnabled(false);
    for (const MainCanvas canvas : {MainCanvas::CanvasDeath, MainCanvas::CanvasObserver, MainCanvas::Canvas3}) main.CanvasOf(canvas)->SetActive(false);
    main.CanvasOf(MainCanvas::CanvasTouch)->Find("Controls")->SetActive(false);
    main.Get<PopupGuildBuilding>();
    main.CanvasOf(MainCanvas::CanvasBuildGuilding)->SetActive(true);
}

// Who has died meanwhile, or travels, gets them back with his next life or land.
void OnGuildBuildingClose(MainWindows& main)
{
    main.CanvasOf(MainCanvas::CanvasBuildGuilding)->SetActive(false);
    main.CanvasOf(MainCanvas::Canvas3)->SetActive(true);
    main.CanvasOf(MainCanvas::Canvas2)->Get<Platform::Canvas>()->SetEnabled(true);
    if (GameNetworkStream::Instance().GetPhase() != Phase_Game) return;
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    main.CanvasOf(MainCanvas::Canvas)->Get<Platform::Canvas>()->SetEnabled(!hero || !hero->IsDead());
    for (const MainCanvas canvas : {MainCanvas::Canvas1, MainCanvas::CanvasHud, MainCanvas::CanvasTouch, MainCanvas::CanvasLayoutCustomizer})
        main.CanvasOf(canvas)->Get<Platform::Canvas>()->SetEnabled(true);
    main.CanvasOf(MainCanvas::CanvasTouch)->Find("Controls")->SetActive(true);
}

void AskToTearDown(MainWindows& main)
{
    const auto tearDown = [&main] {
        const uint32_t building = GamePlayer::Instance().GetReservedVID();
        if (CharacterManager::Instance().GetEntity(building)) GameRequests::Instance().SendChatPacket(fmt::format("/build d {}", building), CHAT_TYPE_TALKING);
        main.ShowButton("ButtonGuildBuildingDestroy", false);
    };
    main.Get<PopupDialogInfo>().ShowDialog(TR::LocalizeInterface("INFO"), TR::LocalizeGame("GUILD_BUILDING_FIX_DELETE"), "OK", tearDown, "CANCEL", nullptr);
}

void BuildingWindows(MainWindows& main)
{
    main.Add<PopupGuildBuilding>(MainCanvas::CanvasBuildGuilding);
    main.Button("ButtonGuildBuilding", [&main] { OnGuildBuildingOpen(main); });
    main.Button("ButtonGuildBuildingDestroy", [&main] { AskToTearDown(main); });
    for (const char* button : {"ButtonGuildBuilding", "ButtonGuildBuildingDestroy"}) main.ShowButton(button, false);
    main.On(&GameEventToUI::EventGuildBuildingClose, [&main] { OnGuildBuildingClose(main); });
    main.On(&GameEventToUI::EventGuildAreaEnter, [&main](uint32_t guild) {
        const GamePlayer& player = GamePlayer::Instance();
        if (player.GetName() == GameGuild::Instance().GetGuildMasterName() && guild == player.GetGuildId()) main.ShowButton("ButtonGuildBuilding", true);
    });
    main.On(&GameEventToUI::EventGuildAreaExit, [&main] {
        main.CanvasOf(MainCanvas::CanvasBuildGuilding)->SetActive(false);
        main.ShowButton("ButtonGuildBuilding", false);
    });
}
}

void QuestWindows(MainWindows& main)
{
    main.Show<PanelQuest>(MainCanvas::Canvas);
    main.Show<PanelQuestTrack>(MainCanvas::Canvas);
    const Ref<QuestLayer> dialogs = main.CanvasOf(MainCanvas::Canvas1)->Find("Quests")->Get<QuestLayer>();
    dialogs->Cover(main.CanvasOf(MainCanvas::Canvas)->Find("Layout"));
    dialogs->Cover(main.Get<PanelQuest>().Host());
    main.Button("ButtonQuest", [&main] { main.Get<PanelQuest>().ToggleQuestList(); });
    main.On(&GameEventUIToUI::EventOpenQuestWindow, &UIQuestDialog::Open);
    const Ref<QuestConfirm> confirm = main.Host()->Add<QuestConfirm>();
    main.On(&GameEventToUI::EventQuestConfirm, [&main, confirm](uint32_t pid, const std::string& message, int32_t duration) {
        confirm->Ask(main.Get<PopupDialogInfo>(), pid, message, duration);
    });
    BuildingWindows(main);
}
}
