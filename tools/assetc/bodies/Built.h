#pragma once
#include "Flesh.h"
#include <string>

Flesh MakeBuilt(const std::string& text); // a shape of the land: `inn amberfall scale=0.5`
