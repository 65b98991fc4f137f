#pragma once
#include "runtime/Signal.h"

namespace Platform
{
// Screens that belong to the machine and that the game only asks for. Who has one subscribes.
struct OptionsMenu
{
    static inline Signal<void()> Opened;
    static void Open() { Opened(); }
};
struct HudEditor
{
    static inline Signal<void()> Started;
    static void Edit() { Started(); }
};
}
