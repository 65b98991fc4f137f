#pragma once
#include "Pages.h"

// Saves every eighth page, for the gallery that puts all of them on a sheet and runs one of these for each part.
void SaveSheetPart(Platform::Ref<Platform::Object> canvas, int part);
