#pragma once
#include "scenes/MainWindows.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"

// Adds the windows of the given groups to a page, by default those of items. Also enables the mall.
Platform::Ref<GameMain::MainWindows>
OpenItemWindows(const Platform::Ref<Platform::Object>& page,
                std::initializer_list<GameMain::MainWindows::WindowAdder> groups = {&GameMain::AddServerCommandWindows,
                                                                                    &GameMain::AddItemWindows});
