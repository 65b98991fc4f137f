#pragma once
#include "core/Delegate.h"
#include "runtime/Enumeration.h"
#include <array>

// The game's languages: the name that devices use, and the code of the texts. Preferences store the index, so add new
// ones at the end.
#define GAME_LANGUAGES(Entry)                                                                                          \
    Entry(Arabic, ae) Entry(Czech, cz) Entry(German, de) Entry(Danish, dk) Entry(English, en) Entry(Spanish, es)       \
        Entry(French, fr) Entry(Greek, gr) Entry(Hungarian, hu) Entry(Italian, it) Entry(Dutch, nl) Entry(Polish, pl)  \
            Entry(Portuguese, pt) Entry(Romanian, ro) Entry(Russian, ru) Entry(Turkish, tr)

namespace GameMain
{
#define LANGUAGE_NAME(Name, Code) Name,
#define LANGUAGE_CODE(Name, Code) #Code,
#define ENUMERATION_OF_LIST(...) ENUMERATION(__VA_ARGS__) // expands the list first
ENUMERATION_OF_LIST(EnumGameLanguage, int32_t, GAME_LANGUAGES(LANGUAGE_NAME) MAX)
inline constexpr auto LanguageCodes = std::to_array<std::string_view>({GAME_LANGUAGES(LANGUAGE_CODE)});
#undef ENUMERATION_OF_LIST
#undef LANGUAGE_CODE
#undef LANGUAGE_NAME

// The kinds of texts; each has a table of its own.
ENUMERATION(EnumLocalizeType, int32_t, Game, Interface, Item, Mob, Skill, Quest, System, MAX)

// Returns the event for a changed language; null while nobody can listen. The class that owns the event sets this
// function.
inline Delegate<>* (*LanguageChange)() = []() -> Delegate<>* { return nullptr; };
}
