#include "entities/Emotion.h"
#include "locale/TR.h"
#include <algorithm>

namespace GameMain
{
static constexpr Emotion Emotions[] = {
    {EMOTION_CLAP, "EMOTION_CLAP", "/clap", "icon/action/emotion_clap.png"},
    {EMOTION_DANCE_1, "EMOTION_DANCE_1", "/dance1", "icon/action/dance1.tga"},
    {EMOTION_DANCE_2, "EMOTION_DANCE_2", "/dance2", "icon/action/dance2.tga"},
    {EMOTION_DANCE_3, "EMOTION_DANCE_3", "/dance3", "icon/action/dance3.tga"},
    {EMOTION_DANCE_4, "EMOTION_DANCE_4", "/dance4", "icon/action/dance4.tga"},
    {EMOTION_DANCE_5, "EMOTION_DANCE_5", "/dance5", "icon/action/dance5.tga"},
    {EMOTION_DANCE_6, "EMOTION_DANCE_6", "/dance6", "icon/action/dance6.tga"},
    {EMOTION_CONGRATULATION, "EMOTION_CONGRATULATION", "/congratulation", "icon/action/congratulation.tga"},
    {EMOTION_FORGIVE, "EMOTION_FORGIVE", "/forgive", "icon/action/forgive.tga"},
    {EMOTION_ANGRY, "EMOTION_ANGRY", "/angry", "icon/action/angry.tga"},
    {EMOTION_ATTRACTIVE, "EMOTION_ATTRACTIVE", "/attractive", "icon/action/attractive.tga"},
    {EMOTION_SAD, "EMOTION_SAD", "/sad", "icon/action/sad.tga"},
    {EMOTION_SHY, "EMOTION_SHY", "/shy", "icon/action/shy.tga"},
    {EMOTION_CHEERUP, "EMOTION_CHEERUP", "/cheerup", "icon/action/cheerup.tga"},
    {EMOTION_BANTER, "EMOTION_BANTER", "/banter", "icon/action/banter.tga"},
    {EMOTION_JOY, "EMOTION_JOY", "/joy", "icon/action/joy.tga"},
    {EMOTION_CHEERS_1, "EMOTION_CHEERS_1", "/cheer1", "icon/action/emotion_cheers_1.png"},
    {EMOTION_CHEERS_2, "EMOTION_CHEERS_2", "/cheer2", "icon/action/emotion_cheers_2.png"},
    {EMOTION_KISS, "EMOTION_CLAP_KISS", "/kiss", "icon/action/emotion_kiss.png"}, // the tables have this key
    {EMOTION_FRENCH_KISS, "EMOTION_FRENCH_KISS", "/french_kiss", "icon/action/emotion_french_kiss.png"},
    {EMOTION_SLAP, "EMOTION_SLAP", "/slap", "icon/action/emotion_slap.png"},
};

static std::string GetText(EnumEmotion emotion, const char* Emotion::* field)
{
    const auto found = std::ranges::find(Emotions, emotion, &Emotion::Id);
    return found == std::end(Emotions) ? "" : (*found).*field;
}

std::span<const Emotion> Emotion::All() { return Emotions; }
std::string Emotion::GetName(EnumEmotion emotion)
{
    const std::string key = GetText(emotion, &Emotion::NameKey);
    return key.empty() ? "" : TR::LocalizeGame(key);
}
std::string Emotion::GetCommand(EnumEmotion emotion) { return GetText(emotion, &Emotion::Command); }
std::string Emotion::GetIcon(EnumEmotion emotion) { return GetText(emotion, &Emotion::Icon); }
}
