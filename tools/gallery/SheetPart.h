#pragma once
#include "Pages.h"

// Saves every eighth page of a sheet, for the gallery that puts it together and runs one of these for each part.
void SaveSheetPart(Platform::Ref<Platform::Object> canvas, const std::string& wanted, SheetKind kind, int part);
