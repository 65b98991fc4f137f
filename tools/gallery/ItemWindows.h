#pragma once
#include "scenes/MainWindows.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"

// Opens a page's windows from the given rooms, by default those of items. The mall is open, too.
Platform::Ref<GameMain::MainWindows> OpenItemRooms(const Platform::Ref<Platform::Object>& page,
                                                   std::initializer_list<GameMain::MainWindows::Room> rooms = {
                                                       &GameMain::ServerCommandWindows, &GameMain::ItemWindows});
