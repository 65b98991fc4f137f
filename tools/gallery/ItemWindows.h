#pragma once
#include "scenes/MainWindows.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"

// The windows of items on a page, where the mall is open, too.
Platform::Ref<GameMain::MainWindows> OpenItemRooms(const Platform::Ref<Platform::Object>& page);
