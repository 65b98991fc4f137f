#include "screens/hud/TargetWindows.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "scenes/MainWindows.h"
#include "screens/hud/PanelPkBar.h"
#include "screens/hud/PanelTargetGUI.h"
#include "screens/hud/PanelToast.h"
#include "screens/hud/UIAffectShower.h"
#include "screens/quests/QuestLayer.h"

namespace GameMain
{
void RegisterTargetScreens()
{
    RegisterComponent<PanelTargetGUI>("PanelTargetGUI");
    RegisterComponent<UITargetBoard>("UITargetBoard");
    RegisterComponent<UIAffectElement>("UIAffectElement");
    RegisterComponent<UIAffectShower>("UIAffectShower");
    RegisterComponent<Announcement>("Announcement");
    RegisterComponent<PanelToast>("PanelToast");
    RegisterComponent<PanelToastBottom>("PanelToastBottom");
    RegisterComponent<PanelPkBar>("PanelPkBar");
    RegisterComponent<PopupPkMode>("PopupPkMode");
}

namespace
{
void AddTargetHandlers(MainWindows& main)
{
    PanelTargetGUI& board = main.Get<PanelTargetGUI>();
    main.On(&GameEventToUI::EventSetHPTargetBoard, [&board](uint32_t vid, uint8_t percent) {
        if (vid != board.GetVID())
        {
            board.ResetGui();
            board.SetEnemyVID(vid);
        }
        if (vid != board.GetVID()) return; // the target no longer exists
        board.SetHP(percent);
        board.ShowTarget();
    });
    main.On(&GameEventToUI::EventPCTargetBoard,
            [&board](uint32_t vid, const std::string& name) { board.Show(vid, name); });
    main.On(&GameEventToUI::EventCloseTargetBoard, [&board] { board.Hide(); });
    main.On(&GameEventToUI::EventCloseTargetBoardIfDifferent, [&board](uint32_t vid) {
        if (vid != board.GetVID()) board.Hide();
    });
    main.On(&GameEventToUI::EventRefreshTargetBoardByVID, [&board](uint32_t vid) { board.RefreshByVID(vid); });
    main.OnMapLoading([&board] { board.Hide(); });
}

void AddAffectHandlers(MainWindows& main)
{
    UIAffectShower& affects = main.Get<UIAffectShower>();
    main.On(&GameEventToUI::EventSetAffect, [&affects](EnumAffect affect) { affects.SetAffect(affect); });
    main.On(&GameEventToUI::EventResetAffect, [&affects](EnumAffect affect) { affects.ResetAffect(affect); });
    main.On(&GameEventUIToUI::EventAddAffect,
            [&affects](EnumAffect affect, EnumPointTypes point, int32_t value, int32_t duration) {
                affects.AddAffect(affect, point, value, duration);
            });
    main.On(&GameEventToUI::EventRemoveAffect, [&affects](EnumAffect affect, uint8_t point) {
        affects.RemoveAffect(UIAffectShower::KeyOf(affect, point));
    });
    main.OnMapLoading([&affects] { affects.ClearAffects(); }); // the server of the next map sends those that still last
}
}

void AddTargetWindows(MainWindows& main)
{
    main.AddPanel<UIAffectShower>(MainCanvas::Canvas);
    main.AddPanel<PanelPkBar>(MainCanvas::Canvas);
    main.AddPanel<PanelToast>(MainCanvas::Canvas);
    main.AddPanel<PanelTargetGUI>(MainCanvas::Canvas);
    main.AddPanel<PanelToastBottom>(MainCanvas::Canvas3); // above windows, as messages may be about them
    const Ref<Object> popupCanvas = main.GetCanvas(MainCanvas::Canvas2);
    const Ref<Object> popupList = popupCanvas->Find("PopupList");
    main.Get<PanelPkBar>().PopupList = popupList ? popupList : popupCanvas;
    main.Get<PanelToast>().GetTop = [&board = main.Get<PanelTargetGUI>()] { return board.GetBottom(); };
    const auto isLoading = [loadingScreen = main.GetCanvas(MainCanvas::CanvasLoading)->Find("PanelLoading")] {
        return loadingScreen && loadingScreen->Active();
    };
    main.Get<PanelToastBottom>().IsCovered = isLoading;
    main.Get<PanelToast>().IsCovered = [&main, isLoading] {
        const bool isInDialog = main.IsOpen<QuestLayer>() && main.Get<QuestLayer>().IsOpen();
        return isLoading() || isInDialog;
    };
    AddTargetHandlers(main);
    AddAffectHandlers(main);
    main.On(&GameEventUIToUI::EventNotify,
            [&main](const std::string& message) { main.Get<PanelToastBottom>().Notify(message); });
}
}
