#include "effects/EffectManager.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/CubeEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/MessengerEvents.h"
#include "model/events/ShopEvents.h"
#include "session/GameNetworkStream.h"
#include "world/WorldScan.h"

// Text commands of the server, such as "cube open 20383". Commands that aren't handled here go to the screens.
namespace GameMain
{
namespace
{
struct Emotion
{
    std::string_view word;
    EnumAnimationName motion;
};
constexpr auto Emotions = std::to_array<Emotion>({
    {"dance1", NAME_DANCE_1}, {"dance2", NAME_DANCE_2},        {"dance3", NAME_DANCE_3},
    {"dance4", NAME_DANCE_4}, {"dance5", NAME_DANCE_5},        {"dance6", NAME_DANCE_6},
    {"clap", NAME_CLAP},      {"cheer1", NAME_CHEERS_1},       {"cheer2", NAME_CHEERS_2},
    {"dig_motion", NAME_DIG}, {"forgive", NAME_FORGIVE},       {"congratulation", NAME_CONGRATULATION},
    {"angry", NAME_ANGRY},    {"attractive", NAME_ATTRACTIVE}, {"sad", NAME_SAD},
    {"shy", NAME_SHY},        {"cheerup", NAME_CHEERUP},       {"banter", NAME_BANTER},
    {"joy", NAME_JOY},
});

struct PairEmotion
{
    std::string_view word;
    EnumAnimationName first, second;
};
constexpr auto PairEmotions =
    std::to_array<PairEmotion>({{"kiss", NAME_KISS_START, NAME_KISS_START},
                                {"french_kiss", NAME_FRENCH_KISS_START, NAME_FRENCH_KISS_START},
                                {"slap", NAME_SLAP_HURT_START, NAME_SLAP_HIT_START}});

// ---- commands: they return false if an argument is missing or isn't a number

bool Cube(const CommandWords& words)
{
    if (words.Count() < 2) return false;
    const auto& screens = CubeEvents::Instance();
    const std::string& what = words[1];
    uint32_t a = 0, b = 0, c = 0;
    if (what == "open")
    {
        if (words.Count() < 3) return true;
        if (!words.Read(2, a)) return false;
        screens.CubeOpen(a);
    }
    else if (what == "close")
        screens.CubeClose();
    else if (what == "fail")
        screens.CubeFailed();
    else if (what == "info")
        return words.ReadRest(2, a, b, c) && (screens.CubeInfo(a, b, c), true);
    else if (what == "success")
        return words.ReadRest(2, a, b) && (screens.CubeSuccess(a, b), true);
    else if (what == "r_list")
        return words.Count() == 5 && words.Read(2, a) && (screens.CubeResult(a, words[4]), true);
    else if (what == "m_info")
        return words.Count() == 5 && words.Read(2, a, b) && (screens.CubeMaterialInfo(a, b, words[4]), true);
    return true;
}

// The answer to a search for stones: distance and direction of the nearest one.
bool StoneDetect(const CommandWords& words)
{
    constexpr std::string_view Files[] = {"effect/etc/firecracker/find_out.mse", "effect/etc/compass/appear_small.mse",
                                          "effect/etc/compass/appear_middle.mse",
                                          "effect/etc/compass/appear_large.mse"};
    uint32_t vid = 0;
    uint8_t distance = 0;
    float angle = 0;
    if (!words.ReadRest(1, vid, distance, angle)) return false;
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    if (!entity)
    {
        Log::Error("GameNetworkStream.ServerCommand(command={0}) - Entity not found: {1}", words[0], vid);
        return true;
    }
    const glm::vec3 place = entity->GetPixelPosition();
    WorldScan::Start(place);
    if (distance < std::size(Files))
        EffectManager::Instance().CreateEffect(std::string(Files[distance]), place, glm::vec3(0, angle, 0), true);
    else
        Log::Error("GameNetworkStream.ServerCommand(command={0}) - Invalid distance: {1}", words[0], distance);
    return true;
}

bool StartStamina(const CommandWords& words)
{
    int32_t perSecond = 0, current = 0;
    if (!words.ReadRest(1, perSecond, current)) return false;
    GamePlayer::Instance().StartStaminaConsume(perSecond, current);
    return true;
}

bool StopStamina(const CommandWords& words)
{
    int32_t current = 0;
    if (!words.ReadRest(1, current)) return false;
    GamePlayer::Instance().StopStaminaConsume(current);
    return true;
}

bool AskFriend(const CommandWords& words)
{
    if (words.Count() < 2 || words[1].empty()) return false;
    MessengerEvents::Instance().MessengerAddFriendQuestion(words[1]);
    return true;
}

bool SetBlockMode(const CommandWords& words) { return words.Read(1, GamePlayer::Instance().BlockMode); }

bool EnableTutorial(const CommandWords& words)
{
    int32_t isOn = 0;
    if (words.Count() != 2) return true;
    if (!words.Read(1, isOn)) return false;
    GamePlayer::Instance().EnableTutorial = isOn != 0;
    return true;
}

bool Ignored(const CommandWords&) { return true; }

struct Word
{
    std::string_view word;
    bool (*follow)(const CommandWords& words);
};
constexpr auto KnownWords = std::to_array<Word>({
    {"cube", Cube},
    {"StoneDetect", StoneDetect},
    {"StartStaminaConsume", StartStamina},
    {"StopStaminaConsume", StopStamina},
    {"messenger_auth", AskFriend},
    {"setblockmode", SetBlockMode},
    {"enable_tutorial", EnableTutorial},
    {"OpenPrivateShop",
     [](const CommandWords&) {
         ShopEvents::Instance().PrivateShopOpen();
         return true;
     }},
    {"ShowMeOfflineShop",
     [](const CommandWords&) {
         ShopEvents::Instance().ShowOfflineShop(false, false);
         return true;
     }},
    {"CloseRestartWindow",
     [](const CommandWords&) {
         CharacterEvents::Instance().CloseRestartWindow();
         return true;
     }},
    {"ObserverCount", Ignored},
    {"ObserverTeamInfo", Ignored},
    {"gift", Ignored},
});
}

bool GameNetworkStream::SetComboFlag(const CommandWords& words)
{
    int32_t isOn = 0;
    if (!words.Read(1, isOn)) return false;
    _hasComboSkillFlag = isOn != 0; // AppendCharacter() applies it again to a new character
    GamePlayer::Instance().SetComboSkillFlag(_hasComboSkillFlag);
    return true;
}

void GameNetworkStream::ServerCommand(const std::string& command)
{
    const CommandWords words(command);
    const std::string& word = words[0];
    if (const Emotion* emotion = FindBy(Emotions, word, &Emotion::word))
        return HandleEmotion(emotion->motion, words.All());
    if (const PairEmotion* pair = FindBy(PairEmotions, word, &PairEmotion::word))
        return HandleActEmotion(pair->first, pair->second, words.All());
    const Word* known = FindBy(KnownWords, word, &Word::word);
    if (known || word == "combo")
    {
        if (!(known ? known->follow(words) : SetComboFlag(words)))
            Log::Error("GameNetworkStream.ServerCommand(command={0}) - Strange Parameter Count: {1}", word,
                       words.Count());
        return;
    }
    if (word == "horse_state" || word == "hide_horse_state")
        GamePlayer::Instance().SetHorseCalled(word == "horse_state");
    MessageEvents::Instance().ServerCommand(command);
}
}
