#pragma once
#include "runtime/Object.h"

namespace Platform::Testing
{
// A green pass with trees, rocks, towers and a hero, and a camera behind him.
Ref<Object> MakeValley();
}
