#pragma once
#include "ui/LiveView.h"

// Register the components of the inspector's areas, each of which shows one model.
void RegisterCharacterAreas();
void RegisterTalkAreas();
void RegisterPeopleAreas();
