#pragma once
#include "Pages.h"

// Saves the pictures of every eighth page, beginning with `part`, which counts from 1. The gallery that makes a sheet
// of all pages runs one such process for each part.
void SaveSheetPart(Platform::Ref<Platform::Object> canvas, int part);
