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

// Text commands of the server, such as "cube open 20383". Commands that aren't handled here go to the events.
namespace GameMain
{
namespace
{
struct Emotion
{
    std::string_view command;
    EnumAnimationName animation;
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
    std::string_view command;
    EnumAnimationName partnersAnimation, ownAnimation; // "own" = that of the first character in the command
};
constexpr auto PairEmotions =
    std::to_array<PairEmotion>({{"kiss", NAME_KISS_START, NAME_KISS_START},
                                {"french_kiss", NAME_FRENCH_KISS_START, NAME_FRENCH_KISS_START},
                                {"slap", NAME_SLAP_HURT_START, NAME_SLAP_HIT_START}});

// ---- the crafting window. All functions below return false if an argument is missing or isn't a number.

bool OpenCube(const CommandWords& words)
{
    if (words.Count() < 3) return true; // ignored
    uint32_t npcId = 0;
    if (!words.Read(2, npcId)) return false;
    CubeEvents::Instance().CubeOpen(npcId);
    return true;
}

bool ShowCubeInfo(const CommandWords& words)
{
    uint32_t gold = 0, itemId = 0, itemCount = 0;
    if (!words.ReadRest(2, gold, itemId, itemCount)) return false;
    CubeEvents::Instance().CubeInfo(gold, itemId, itemCount);
    return true;
}

bool ShowCubeSuccess(const CommandWords& words)
{
    uint32_t itemId = 0, itemCount = 0;
    if (!words.ReadRest(2, itemId, itemCount)) return false;
    CubeEvents::Instance().CubeSuccess(itemId, itemCount);
    return true;
}

bool ShowCubeRecipes(const CommandWords& words) // "cube r_list NPC COUNT RECIPES"
{
    uint32_t npcId = 0;
    if (words.Count() != 5 || !words.Read(2, npcId)) return false;
    CubeEvents::Instance().CubeResult(npcId, words[4]);
    return true;
}

bool ShowCubeMaterials(const CommandWords& words) // "cube m_info FIRST COUNT MATERIALS"
{
    uint32_t first = 0, count = 0;
    if (words.Count() != 5 || !words.Read(2, first, count)) return false;
    CubeEvents::Instance().CubeMaterialInfo(first, count, words[4]);
    return true;
}

bool RunCubeCommand(const CommandWords& words)
{
    if (words.Count() < 2) return false;
    const std::string& action = words[1];
    if (action == "open") return OpenCube(words);
    if (action == "info") return ShowCubeInfo(words);
    if (action == "success") return ShowCubeSuccess(words);
    if (action == "r_list") return ShowCubeRecipes(words);
    if (action == "m_info") return ShowCubeMaterials(words);
    if (action == "close") CubeEvents::Instance().CubeClose();
    if (action == "fail") CubeEvents::Instance().CubeFailed();
    return true; // unknown actions are ignored
}

// ---- other commands

// The result of a search for stones: the VID of the searching character, the distance to the nearest stone from 0
// (found) to 3 (far), and its direction in degrees.
bool ShowDetectedStone(const CommandWords& words)
{
    constexpr std::string_view EffectsByDistance[] = {
        "effect/etc/firecracker/find_out.mse", "effect/etc/compass/appear_small.mse",
        "effect/etc/compass/appear_middle.mse", "effect/etc/compass/appear_large.mse"};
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
    const glm::vec3 position = entity->GetPixelPosition();
    WorldScan::Start(position);
    if (distance < std::size(EffectsByDistance))
        EffectManager::Instance().CreateEffect(std::string(EffectsByDistance[distance]), position,
                                               glm::vec3(0, angle, 0), true);
    else
        Log::Error("GameNetworkStream.ServerCommand(command={0}) - Invalid distance: {1}", words[0], distance);
    return true;
}

bool StartStaminaConsume(const CommandWords& words)
{
    int32_t perSecond = 0, current = 0;
    if (!words.ReadRest(1, perSecond, current)) return false;
    GamePlayer::Instance().StartStaminaConsume(perSecond, current);
    return true;
}

bool StopStaminaConsume(const CommandWords& words)
{
    int32_t current = 0;
    if (!words.ReadRest(1, current)) return false;
    GamePlayer::Instance().StopStaminaConsume(current);
    return true;
}

bool ShowFriendRequest(const CommandWords& words) // "messenger_auth NAME"
{
    if (words.Count() < 2 || words[1].empty()) return false;
    MessengerEvents::Instance().MessengerAddFriendQuestion(words[1]);
    return true;
}

bool SetBlockMode(const CommandWords& words) { return words.Read(1, GamePlayer::Instance().BlockMode); }

bool EnableTutorial(const CommandWords& words)
{
    int32_t isEnabled = 0;
    if (words.Count() != 2) return true; // ignored
    if (!words.Read(1, isEnabled)) return false;
    GamePlayer::Instance().EnableTutorial = isEnabled != 0;
    return true;
}

bool Ignore(const CommandWords&) { return true; }

struct Command
{
    std::string_view name;
    bool (*run)(const CommandWords& words);
};
constexpr auto Commands = std::to_array<Command>({
    {"cube", RunCubeCommand},
    {"StoneDetect", ShowDetectedStone},
    {"StartStaminaConsume", StartStaminaConsume},
    {"StopStaminaConsume", StopStaminaConsume},
    {"messenger_auth", ShowFriendRequest},
    {"setblockmode", SetBlockMode},
    {"enable_tutorial", EnableTutorial},
    {"OpenPrivateShop",
     [](const CommandWords&) {
         ShopEvents::Instance().PrivateShopOpen();
         return true;
     }},
    {"ShowMeOfflineShop",
     [](const CommandWords&) {
         ShopEvents::Instance().ShowOfflineShop(/*isOwner*/ false, /*hasNoShop*/ false);
         return true;
     }},
    {"CloseRestartWindow",
     [](const CommandWords&) {
         CharacterEvents::Instance().CloseRestartWindow();
         return true;
     }},
    // Nothing shows these. Without an entry here, they would go to the screens like all unknown commands.
    {"ObserverCount", Ignore},
    {"ObserverTeamInfo", Ignore},
    {"gift", Ignore},
});
}

bool GameNetworkStream::SetComboFlag(const CommandWords& words)
{
    int32_t isEnabled = 0;
    if (!words.Read(1, isEnabled)) return false;
    _hasComboSkillFlag = isEnabled != 0; // AppendCharacter() applies it again to a new character
    GamePlayer::Instance().SetComboSkillFlag(_hasComboSkillFlag);
    return true;
}

void GameNetworkStream::ServerCommand(const std::string& command)
{
    const CommandWords words(command);
    const std::string& name = words[0];
    if (const Emotion* emotion = FindBy(Emotions, name, &Emotion::command))
        return HandleEmotion(emotion->animation, words.All());
    if (const PairEmotion* pair = FindBy(PairEmotions, name, &PairEmotion::command))
        return HandleActEmotion(pair->partnersAnimation, pair->ownAnimation, words.All());

    const Command* known = FindBy(Commands, name, &Command::name);
    if (known || name == "combo")
    {
        const bool isValid = known ? known->run(words) : SetComboFlag(words);
        if (!isValid)
            Log::Error("GameNetworkStream.ServerCommand(command={0}) - Strange Parameter Count: {1}", name,
                       words.Count());
        return;
    }
    if (name == "horse_state" || name == "hide_horse_state")
        GamePlayer::Instance().SetHorseCalled(name == "horse_state");
    MessageEvents::Instance().ServerCommand(command);
}
}
