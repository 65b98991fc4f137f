#pragma once
#include "scenes/MainWindows.h"
#include "screens/items/PanelInventory.h"
#include "screens/items/PanelRefineInformation.h"

// Opens a page's windows from the given groups, by default those of items. The mall is open, too.
Platform::Ref<GameMain::MainWindows>
OpenItemWindows(const Platform::Ref<Platform::Object>& page,
                std::initializer_list<GameMain::MainWindows::WindowAdder> groups = {&GameMain::AddServerCommandWindows,
                                                                                    &GameMain::AddItemWindows});
