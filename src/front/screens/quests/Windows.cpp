#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "model/QuestManager.h"
#include "scenes/MainWindows.h"
#include "scenes/Seasons.h"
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
// ---- guild buildings: only the land is visible while one is placed

void OnGuildBuildingOpen(MainWindows& main)
{
    using enum MainCanvas;
    main.EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas2, CanvasHud, CanvasTouch, CanvasLayoutCustomizer}, false);
    main.ShowCanvases({CanvasDeath, CanvasObserver, Canvas3}, false);
    main.GetCanvas(CanvasTouch)->Find("Controls")->SetActive(false); // else they would go on taking keys and touches
    main.Open<PopupGuildBuilding>();
    main.ShowCanvases({CanvasBuildGuilding}, true);
}

// Restores the HUD. If the player is travelling, the next land does that. If the character is dead, MainCanvas::Canvas
// stays disabled until revival.
void OnGuildBuildingClose(MainWindows& main)
{
    using enum MainCanvas;
    main.ShowCanvases({CanvasBuildGuilding}, false);
    main.ShowCanvases({Canvas3}, true);
    main.EnableCanvases({Canvas2}, true);
    if (GameNetworkStream::Instance().GetPhase() != Phase_Game) return;
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    main.EnableCanvases({MainCanvas::Canvas}, !character || !character->IsDead());
    main.EnableCanvases({Canvas1, CanvasHud, CanvasTouch, CanvasLayoutCustomizer}, true);
    main.GetCanvas(CanvasTouch)->Find("Controls")->SetActive(true);
}

// Asks the player whether to tear down the building that the player's character stands at.
void ConfirmTearDown(MainWindows& main)
{
    const auto tearDown = [building = GamePlayer::Instance().GetReservedVID()] {
        if (CharacterManager::Instance().GetEntity(building))
            GameRequests::SendCommand(fmt::format("/build d {}", building));
        GamePlayer::Instance().ClearReservedAction(); // also hides the button
    };
    main.Get<PopupDialogInfo>().ShowDialog(TR::LocalizeInterface("INFO"), TR::LocalizeGame("GUILD_BUILDING_FIX_DELETE"),
                                           "OK", tearDown, "CANCEL", nullptr);
}

void AddGuildBuildingWindows(MainWindows& main)
{
    main.Add<PopupGuildBuilding>(MainCanvas::CanvasBuildGuilding);
    main.OnButton("ButtonGuildBuilding", [&main] { OnGuildBuildingOpen(main); });
    main.OnButton("ButtonGuildBuildingDestroy", [&main] { ConfirmTearDown(main); });
    main.On(&GameEventToUI::EventGuildBuildingClose, [&main] { OnGuildBuildingClose(main); });
    // Hiding the canvas deactivates PopupGuildBuilding, which raises EventGuildBuildingClose.
    main.On(&GameEventToUI::EventGuildAreaExit,
            [&main] { main.ShowCanvases({MainCanvas::CanvasBuildGuilding}, false); });
}
}

void AddQuestWindows(MainWindows& main)
{
    main.AddPanel<PanelQuest>(MainCanvas::Canvas);
    main.AddPanel<PanelQuestTrack>(MainCanvas::Canvas).IsAreaOccupied = [&main] {
        return main.IsOpen<PanelHalloween>() || main.IsOpen<PanelValentine>() || main.IsOpen<PanelLovePoint>();
    };
    main.AddPanel<QuestLayer>(MainCanvas::Canvas1);
    for (const Ref<Object>& group : {main.GetCanvas(MainCanvas::Canvas)->Find("Layout"), main.Get<PanelQuest>().Host()})
        main.Get<QuestLayer>().HideWhileOpen(group);
    main.OnButton("ButtonQuest", [&main] {
        main.Get<PanelQuest>().Host()->MoveLast(); // above the rest of the HUD
        main.Get<PanelQuest>().ToggleQuestList();
        CloseChat(main);
    });
    main.On(&GameEventUIToUI::EventOpenQuestWindow, &UIQuestDialog::Open);
    main.OnMapLoading([] {
        if (QuestManager::Instantiated())
            QuestManager::Instance().Clear(); // the next land expects no answers to old dialogs
    });
    const Ref<QuestConfirm> confirm = main.Host()->Add<QuestConfirm>();
    main.On(&GameEventToUI::EventQuestConfirm,
            [&main, confirm](uint32_t pid, const std::string& message, int32_t duration) {
                confirm->Ask(main.Get<PopupDialogInfo>(), pid, message, duration);
            });
    AddGuildBuildingWindows(main);
}
}
