#pragma once
#include "SkinnedMesh.h"
#include <string>

SkinnedMesh MakeBuilt(const std::string& text); // a shape of the land: `inn amberfall scale=0.5`
