#include "entities/IGameEntity.h"
#include "model/CustomInventory.h"
#include "model/GameGuild.h"
#include "model/GameItem.h"
#include "model/GamePet.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/events/CharacterEvents.h"
#include "model/events/GuildEvents.h"
#include "model/events/QuickBarEvents.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void GamePlayer::Update()
{
    if (_mountWait.SkillSlot && !IsWaitingForMount()) ClickSkillSlot(*std::exchange(_mountWait.SkillSlot, {}));
    if (!_isAutoPlay) RefreshTouch(); // otherwise AutoPlay() does so
    if (GamePlayerEventHandler::Instantiated())
    {
        GamePlayerEventHandler::Instance().FlushVictimList();
        GamePlayerEventHandler::Instance().ReportRest();
    }
    ConsumeStamina();
    UpdateAutoAttack();
    UpdateGuildArea();
    AutoPlay();
    UpdatePetPicking();
}

void GamePlayer::StartStaminaConsume(int32_t consumePerSec, int32_t currentStamina)
{
    _isConsumingStamina = true;
    _consumeStaminaPerSec = float(consumePerSec);
    _currentStamina = float(currentStamina);
    SetStatus(POINT_STAMINA, currentStamina);
}

void GamePlayer::StopStaminaConsume(int32_t currentStamina)
{
    StartStaminaConsume(0, currentStamina);
    _isConsumingStamina = false;
}

void GamePlayer::ConsumeStamina()
{
    if (!_isConsumingStamina) return;
    _currentStamina -= Clock::Delta() * _consumeStaminaPerSec;
    SetStatus(POINT_STAMINA, Truncate<int32_t>(_currentStamina));
    CharacterEvents::Instance().RefreshStamina();
}

void GamePlayer::UpdateGuildArea()
{
    constexpr double Interval = 1; // seconds
    const auto actor = GetMainActor();
    const double now = Clock::RealTime();
    if (!actor || now - _guildAreaNotifyTimer < Interval) return;
    _guildAreaNotifyTimer = now;
    const glm::vec3 position = actor->GetPixelPosition();
    const uint32_t guild =
        GameGuild::Instance().GetGuildAreaId(Truncate<int32_t>(position.x), Truncate<int32_t>(position.z));
    if (guild == _inGuildAreaId) return;
    if (guild == UINT32_MAX)
        GuildEvents::Instance().OnGuildAreaExit(guild); // no listener needs the guild that was left
    else
        GuildEvents::Instance().OnGuildAreaEnter(guild);
    _inGuildAreaId = guild;
}

// Returns the height, in cells, of the tallest item that fits into the bag; 0 if the bag is full.
static uint8_t GetMaxItemHeight(std::span<const GameItemData> bagItems)
{
    CustomInventory bag(Inventory_Page_Count, Inventory_Page_Column, Inventory_Page_Row);
    bag.SetInventory(bagItems);
    uint8_t height = bag.PageRow();
    while (height > 0 && bag.GetEmptyInventory(height) < 0)
        --height;
    return height;
}

// Sends the pet to a near item on the ground. If no item fits into the bag, tells the player and switches this off.
void GamePlayer::UpdatePetPicking()
{
    constexpr double Interval = 1;  // seconds
    constexpr float PetRange = 100; // units
    if (Clock::Time() - _lastPetPickCheck <= Interval) return;
    if (!GamePet::Setting.IsEnable || !API::RemoteConfig::Instance().GetCurrentServer().EnableGrabPet) return;
    _lastPetPickCheck = Clock::Time();
    const auto pet = FindPickPetActor();
    if (!pet) return;

    const GameItem& items = GameItem::Instance();
    const uint8_t maxHeight = GetMaxItemHeight(GetItems());
    if (const auto item = items.GetCloseItemForPet(pet->GetPixelPosition(), PetRange, maxHeight))
    {
        GameRequests::Instance().SendPickPetCommandPacket(pet->GetVID(), *item);
        return;
    }
    const bool isBagFull = maxHeight == 0;
    if (!isBagFull || !items.GetCloseItemForPet(pet->GetPixelPosition(), PetRange)) return;
    // Despite its name, this event shows any refusal.
    QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), "CANNOT_PICK_ITEM_INVENTORY_FULL");
    GamePet::SaveSetting(false);
}

bool GamePlayer::IsMountingHorse() const
{
    const auto actor = GetMainActor();
    return actor && actor->IsMountingHorse();
}
}
