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
    if (_horse.SkillSlot && !IsWaitingForMount()) ClickSkillSlot(*std::exchange(_horse.SkillSlot, {}));
    if (!_isAutoPlay) RefreshTouch(); // otherwise AutoPlay does so
    if (GamePlayerEventHandler::Instantiated()) GamePlayerEventHandler::Instance().FlushVictimList();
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
    const auto actor = GetMainActor();
    const double now = Clock::RealTime();
    if (!actor || now - _guildAreaNotifyTimer < 1) return;
    _guildAreaNotifyTimer = now;
    const glm::vec3 place = actor->GetPixelPosition();
    const uint32_t area = GameGuild::Instance().GetGuildAreaId(Truncate<int32_t>(place.x), Truncate<int32_t>(place.z));
    if (area == _inGuildAreaId) return;
    if (area == UINT32_MAX)
        GuildEvents::Instance().OnGuildAreaExit(area);
    else
        GuildEvents::Instance().OnGuildAreaEnter(area);
    _inGuildAreaId = area;
}

void GamePlayer::UpdatePetPicking()
{
    if (Clock::Time() - _lastPetPickCheck <= 1 || !GamePet::Setting.IsEnable ||
        !API::RemoteConfig::Instance().GetCurrentServer().EnableGrabPet)
        return;
    _lastPetPickCheck = Clock::Time();
    const auto pet = FindPickPetActor();
    if (!pet) return;
    CustomInventory bag(6, 6, 6);
    bag.SetInventory(GetItems());
    uint8_t room = bag.PageRow(); // height of the tallest item that fits; taller items also cover empty cells
    while (room && bag.GetEmptyInventory(room) < 0)
        --room;
    const auto item = GameItem::Instance().GetCloseItemForPet(pet->GetPixelPosition(), 100, room ? room : UINT8_MAX);
    if (!item) return;
    if (room) return void(GameRequests::Instance().SendPickPetCommandPacket(pet->GetVID(), *item));
    QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), "CANNOT_PICK_ITEM_INVENTORY_FULL");
    GamePet::SaveSetting(false);
}

bool GamePlayer::IsMountingHorse() const
{
    const auto actor = GetMainActor();
    return actor && actor->IsMountingHorse();
}
}
