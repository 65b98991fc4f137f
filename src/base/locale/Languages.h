#pragma once
#include "core/Delegate.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
// The game's languages, numbered as preferences keep them and named as devices name them.
ENUMERATION(EnumGameLanguage, int32_t, Arabic, Czech, German, Danish, English, Spanish, French, Greek, Hungarian, Italian, Dutch, Polish, Portuguese, Romanian,
            Russian, Turkish, MAX)

// The kinds of texts; each has a table of its own.
ENUMERATION(EnumLocalizeType, int32_t, Game, Interface, Item, Mob, Skill, Quest, System, MAX)

// Tells screens that the language has changed; none while their bus doesn't exist. Who has the bus hands this in.
inline Delegate<>* (*LanguageChange)() = []() -> Delegate<>* { return nullptr; };
}
