#pragma once
#include "core/Enumerations.h"
#include <span>
#include <string>

namespace GameMain
{
using namespace VuriZaz;

OPEN_ENUMERATION(EnumEmotion, uint8_t, EMOTION_NONE, EMOTION_CLAP, EMOTION_CONGRATULATION, EMOTION_FORGIVE,
                 EMOTION_ANGRY, EMOTION_ATTRACTIVE, EMOTION_SAD, EMOTION_SHY, EMOTION_CHEERUP, EMOTION_BANTER,
                 EMOTION_JOY, EMOTION_CHEERS_1, EMOTION_CHEERS_2, EMOTION_DANCE_1, EMOTION_DANCE_2, EMOTION_DANCE_3,
                 EMOTION_DANCE_4, EMOTION_DANCE_5, EMOTION_DANCE_6, EMOTION_KISS = 51, EMOTION_FRENCH_KISS,
                 EMOTION_SLAP)

// An emotion that a player can show. Those from EMOTION_KISS on need two players.
struct Emotion
{
    EnumEmotion Id;
    const char* NameKey; // text key
    const char* Command; // chat line that requests it from the server
    const char* Icon;

    static std::span<const Emotion> All(); // in display order

    // Return "" for an unknown emotion.
    static std::string GetName(EnumEmotion emotion);
    static std::string GetCommand(EnumEmotion emotion);
    static std::string GetIcon(EnumEmotion emotion);
};
}
