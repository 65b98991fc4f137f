#pragma once
#include "core/Enumerations.h"
#include <span>
#include <string>

namespace GameMain
{
using namespace VuriZaz;

OPEN_ENUMERATION(EnumEmotion, uint8_t, EMOTION_NONE, EMOTION_CLAP, EMOTION_CONGRATULATION, EMOTION_FORGIVE, EMOTION_ANGRY, EMOTION_ATTRACTIVE, EMOTION_SAD,
                 EMOTION_SHY, EMOTION_CHEERUP, EMOTION_BANTER, EMOTION_JOY, EMOTION_CHEERS_1, EMOTION_CHEERS_2, EMOTION_DANCE_1, EMOTION_DANCE_2,
                 EMOTION_DANCE_3, EMOTION_DANCE_4, EMOTION_DANCE_5, EMOTION_DANCE_6, EMOTION_KISS = 51, EMOTION_FRENCH_KISS, EMOTION_SLAP)

// A gesture that a player can make. Those from EMOTION_KISS on take two.
struct Emotion
{
    EnumEmotion Number;
    const char* NameKey;
    const char* Command; // as a line of chat, which asks the server for it
    const char* Icon;

    static std::span<const Emotion> All(); // in the order in which they are shown

    // "" for a number without a gesture.
    static std::string GetName(EnumEmotion emotion);
    static std::string GetCommand(EnumEmotion emotion);
    static std::string GetIcon(EnumEmotion emotion);
};
}
