#include "model/GamePlayer.h"
#include "data/DataCallbacks.h"
#include "entities/CharacterManager.h"
#include "machine/Preferences.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

namespace GameMain
{
GamePlayer::GamePlayer()
{
    MallUrlParameters::Current = []() -> const MallUrlParameters* {
        return Instantiated() ? &Instance()._mallUrlParameters : nullptr;
    };
    // Not the race of the character's actor, which changes with a mask.
    MetaData::Callbacks.GetRace = [] {
        return GameNetworkStream::Instantiated() ? GameNetworkStream::Instance().GetMainActorRace() : 0u;
    };
    MetaData::Callbacks.GetStatus = [](EnumPointTypes type) { return Instantiated() ? Instance().GetStatus(type) : 0; };
    ReadPreferences();
}

void GamePlayer::Clear()
{
    _weapon = {};
    _isUp = _isDown = _isLeft = _isRight = _isAtkKey = _hasPendingAttack = _isSmtMov = false;
    JoystickDown = JoystickWalk = JoystickDragging = JoystickAttacking = false;
    JoystickAngle = JoystickAttackAngle = 0;
    _mouseButtonFunctions = {MBF_SMART, MBF_CAMERA, MBF_CAMERA};
    _lastPetPickCheck = 0;
    _targetVID = 0;              // other maps reuse VIDs
    _isConsumingStamina = false; // the new server won't announce the end
    ClearReservedAction();
    ClearAutoAttackTargetActorID();
}

void GamePlayer::ClearPlayerStatus()
{
    _points = {};
    _quickSlots = {};
    _quickPageIndex = 0;
    ClearItems();
    ClearSkillData(/*isAll=*/true);
    _isHorseCalled = _isAutoPlay = _isConsumingStamina = false;
    _inGuildAreaId = 0; // so that entering the area is announced again
    ClearPet();
    ReadPreferences();
}

void GamePlayer::ReadPreferences()
{
    const auto isOn = [](const char* key) { return Preferences::Get(key, 1) == 1; };
    EnableQuickItemCompass = isOn("EnableQuickItemCompass");
    EnableQuickItemBraveryCape = isOn("EnableQuickItemBraveryCape");
    EnableMiniChat = isOn("EnableMiniChat");
}

void GamePlayer::StartWaitingForMount()
{
    constexpr double MaxDelay = 1.5; // seconds
    _mountWait = {.EndTime = Clock::Time() + MaxDelay, .WasRiding = IsMountingHorse(), .SkillSlot = {}};
}

bool GamePlayer::IsWaitingForMount() const
{
    return Clock::Time() < _mountWait.EndTime && IsMountingHorse() == _mountWait.WasRiding;
}

void PlayerCharacter::SetMainCharacterIndex(uint32_t vid)
{
    _mainCharacterIndex = vid;
    if (const auto actor = GetMainActor()) actor->SetEventHandler(MainActorEvents);
}

Ref<IGameEntity> PlayerCharacter::FindActor(uint32_t vid) { return CharacterManager::Instance().GetEntity(vid); }
Ref<IGameEntity> PlayerCharacter::FindShop(uint32_t vid) { return CharacterManager::Instance().GetShopEntity(vid); }

void PlayerCharacter::NotifyDeletingCharacterInstance(uint32_t vid)
{
    if (vid == _mainCharacterIndex) _mainCharacterIndex = 0;
}

void PlayerCharacter::SetName(std::string_view name) { _name = Trim(name); }

bool GamePlayer::RegisterEffect(EnumEffect type, const std::string& fileName)
{
    if (type > EFFECT_NUM) return false; // EFFECT_NUM itself does no harm: the type is only logged
    const bool registered = RegisterEffectCache(fileName);
    if (!registered) Log::Error("GamePlayer.RegisterEffect(type={}, fileName={}) - Error", type, fileName);
    return registered;
}
}
