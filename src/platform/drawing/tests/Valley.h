#pragma once
#include "runtime/Object.h"

namespace Platform::Testing
{
// Creates a green valley with trees, rocks, towers and a hero, and a camera behind the hero.
Ref<Object> MakeValley();
}
