#pragma once
#include "SkinnedMesh.h"
#include <string>

// Makes a body from a shape of the maps, such as `inn amberfall scale=0.5`: guild buildings and gates look like those.
// Its front stays at -z, where other bodies have their back.
SkinnedMesh MakeLandShapeBody(const std::string& description);
