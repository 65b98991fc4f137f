#include "app/NotificationManager.h"
#include "entities/CharacterManager.h"
#include "model/GameChat.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "scenes/SceneMainUI.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "session/GameRequests.h"
#include "text/Format.h"

namespace GameMain
{
void SceneMainUI::Update(float dt)
{
    GamePlayer& player = GamePlayer::Instance();
    player.Update();
    const double now = Clock::RealTime();
    if (const Ref<IGameEntity> character = player.GetMainActor()) // the local player's; while dead, the soul
    {
        const bool isDead = character->IsDead();
        if (isDead && player.IsAutoPlay()) player.SetAutoPlay(false);
        if (character->IsSoul()) LimitSoulDistance(*character);
        if (!isDead && GameRequests::CanActMainInstance()) _potions.Drink(now);
    }
    UpdateContextButtons();
    UpdateBadges(now);
    UpdateCooldown(dt);
}

void SceneMainUI::LimitSoulDistance(IGameEntity& soul) const
{
    constexpr float MaxDistance = 50;
    if (glm::distance(soul.GetPixelPosition(), _tempSoulSpawnPosition) > MaxDistance)
        soul.SetPixelPosition(_tempSoulSpawnPosition, false);
}

void SceneMainUI::UpdateContextButtons() const
{
    const GamePlayer& player = GamePlayer::Instance();
    const EnumTouchMode mode = player.GetReservedMode();
    const Ref<IGameEntity> touched =
        mode == TM_ACTOR ? CharacterManager::Instance().GetEntity(player.GetReservedVID()) : Ref<IGameEntity>();
    _buttonShop->SetActive(mode == TM_SHOP);
    const bool isMasterHere = GameGuild::Instance().IsMasterOnOwnLand();
    _buttonBuild->SetActive(isMasterHere);
    _buttonTearDown->SetActive(touched && touched->IsBuilding() && isMasterHere);
}

void SceneMainUI::UpdateBadges(double now)
{
    constexpr double StatInterval = 3, MessageInterval = 0.5; // seconds
    const GamePlayer& player = GamePlayer::Instance();
    if (now > _statUpdateTime)
    {
        _goRaiseStat->SetActive(player.GetStatus(POINT_STAT) > 0);
        _goRaiseSkill->SetActive(player.GetStatus(POINT_SKILL) > 0);
        const bool hasBadAlignment = player.GetAlignmentData().second < 0;
        _goAlignment->SetActive(hasBadAlignment);
        if (!hasBadAlignment) _windows->Close<PanelAlignment>();
        _statUpdateTime = now + StatInterval;
    }
    if (now > _whisperUpdateTime)
    {
        _goWhisperBadge->SetActive(GameChat::Instance().HasUnreadWhisper());
        _goNotificationBadge->SetActive(!NotificationManager::Instance().IsRead());
        _whisperUpdateTime = now + MessageInterval;
    }
}

// ---- auto-hunt

void SceneMainUI::ToggleAutoPlay(bool isActive)
{
    GamePlayer& player = GamePlayer::Instance();
    const double now = Clock::RealTime();
    if (isActive && _autoPlayLastClickTime > 0 && now - _autoPlayLastClickTime < AutoPlayCooltime) return;
    if (!isActive && player.IsAutoPlay()) _autoPlayLastClickTime = now;
    player.SetAutoPlay(isActive);
    UpdateAutoPlayButtons();
}

void SceneMainUI::UpdateAutoPlayButtons() const
{
    const bool isOn = GamePlayer::Instance().IsAutoPlay();
    if (_goAutoHuntStart->Active() == isOn) _goAutoHuntStart->SetActive(!isOn);
    if (_goAutoHuntEnd->Active() != isOn) _goAutoHuntEnd->SetActive(isOn);
    for (const Ref<Button>& button : _buttonsWithoutAutoPlay)
        button->Interactable = !isOn;
}

void SceneMainUI::UpdateCooldown(float dt)
{
    constexpr float Interval = 0.1f; // seconds
    _autoPlayUpdateTime += dt;
    if (_autoPlayUpdateTime <= Interval) return;
    _autoPlayUpdateTime = 0;
    UpdateAutoPlayButtons(); // death and a new map switch auto-hunt off, too
    const double remaining =
        _autoPlayLastClickTime > 0 ? AutoPlayCooltime - (Clock::RealTime() - _autoPlayLastClickTime) : 0;
    _imageCooltime->Host()->SetActive(remaining > 0);
    if (remaining > 0)
    {
        _imageCooltime->SetFill(float(remaining / AutoPlayCooltime));
        _textCooltime->SetText(Format("{0:0.0}", remaining));
    }
    else
        _autoPlayLastClickTime = 0;
}
}
