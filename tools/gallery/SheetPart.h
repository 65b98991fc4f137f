#pragma once
#include "Pages.h"

// Saves every eighth page. The gallery that makes a sheet of all pages starts one such process for each part.
void SaveSheetPart(Platform::Ref<Platform::Object> canvas, int part);
