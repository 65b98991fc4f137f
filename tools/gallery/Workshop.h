#pragma once
#include "runtime/Object.h"

// The windows that improve items, which come when the game's events ask for them.
void OpenWorkshop(Platform::Ref<Platform::Object> parent);
