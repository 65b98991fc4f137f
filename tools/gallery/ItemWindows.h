#pragma once
#include "scenes/MainWindows.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"

// The windows of some rooms on a page, where the mall is open, too; those of items, if nothing else is said.
Platform::Ref<GameMain::MainWindows> OpenItemRooms(const Platform::Ref<Platform::Object>& page,
                                                   std::initializer_list<GameMain::MainWindows::Room> rooms = {&GameMain::WordWindows, &GameMain::ItemWindows});
