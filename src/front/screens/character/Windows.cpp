#include "core/Items.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "scenes/MainWindows.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PanelQuickBars.h"
#include "screens/character/PanelQuickSlotEdit.h"

namespace GameMain
{
namespace
{
void AddCharacterInfoWindows(MainWindows& main)
{
    main.AddPanel<PanelMyCharacterInfo>(MainCanvas::Canvas);
    main.OnMapLoading([&main] { main.Get<PanelMyCharacterInfo>().ResetAll(); });
    main.OnWorldEntered([&main] { main.Get<PanelMyCharacterInfo>().RefreshAll(); });
    main.Add<PanelAlignment>(MainCanvas::Canvas);
    main.OnButton("ButtonAlignment", [&main] { main.Toggle<PanelAlignment>(); });
}

void AddQuickBarWindows(MainWindows& main)
{
    main.AddPanel<PanelQuickBars>(MainCanvas::CanvasHud);
    main.OnWorldEntered([&main] { main.Get<PanelQuickBars>().StartRefreshing(); });
    // A new weapon changes the bar at once.
    main.On(&GameEventToUI::EventReceiveItem, [&main](const ItemPos& position) {
        if (position.IsEquipCell() && position.Cell == Equipment_Weapon) main.Get<PanelQuickBars>().StartRefreshing();
    });
    main.Add<PanelQuickSlotEdit>(MainCanvas::Canvas);
    main.On(&GameEventUIToUI::EventQuickbarEdit, [&main](uint8_t index) {
        main.Get<PanelQuickSlotEdit>().SetQuickSlotIndex(index);
        main.Open<PanelQuickSlotEdit>();
    });
}
}

void AddCharacterWindows(MainWindows& main)
{
    AddCharacterInfoWindows(main);
    AddQuickBarWindows(main);
    for (const char* button : {"PanelMenuTop/ButtonCharacter", "PanelMenu/ButtonCharacter"})
        main.OnButton(button, [&main] { main.OpenPopup(EnumMainMenu::Character, EnumSubMenu::CharacterInfo); });
}
}
