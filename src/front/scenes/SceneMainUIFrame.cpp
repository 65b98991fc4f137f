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
    if (const Ref<IGameEntity> hero = player.GetMainActor())
    {
        const bool isDead = hero->IsDead();
        if (isDead && player.IsAutoPlay()) player.SetAutoPlay(false);
        if (hero->IsSoul()) HoldSoul(*hero);
        if (!isDead && GameRequests::CanActMainInstance()) _potions.Drink(now);
    }
    ShowTouched();
    ShowBadges(now);
    ShowCooltime(dt);
}

void SceneMainUI::HoldSoul(IGameEntity& soul) const
{
    constexpr float Farthest = 50;
    if (glm::distance(soul.GetPixelPosition(), _tempSoulSpawnPosition) > Farthest)
        soul.SetPixelPosition(_tempSoulSpawnPosition, false);
}

// Shows the buttons for the guild's land, and for the shop or building that the player has touched.
void SceneMainUI::ShowTouched() const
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

void SceneMainUI::ShowBadges(double now)
{
    const GamePlayer& player = GamePlayer::Instance();
    if (now > _statUpdateTime)
    {
        _goRaiseStat->SetActive(player.GetStatus(POINT_STAT) > 0);
        _goRaiseSkill->SetActive(player.GetStatus(POINT_SKILL) > 0);
        const bool hasBadName = player.GetAlignmentData().second < 0;
        _goAlignment->SetActive(hasBadName);
        if (!hasBadName) _windows->Close<PanelAlignment>();
        _statUpdateTime = now + 3;
    }
    if (now > _whisperUpdateTime)
    {
        _goWhisperBadge->SetActive(GameChat::Instance().HasUnreadWhisper());
        _goNotificationBadge->SetActive(!NotificationManager::Instance().IsRead());
        _whisperUpdateTime = now + 0.5;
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
    ShowAutoPlay();
}

void SceneMainUI::ShowAutoPlay() const
{
    const bool isOn = GamePlayer::Instance().IsAutoPlay();
    if (_goAutoHuntStart->Active() == isOn) _goAutoHuntStart->SetActive(!isOn);
    if (_goAutoHuntEnd->Active() != isOn) _goAutoHuntEnd->SetActive(isOn);
    for (const Ref<Button>& button : _buttonsWithoutAutoPlay)
        button->Interactable = !isOn;
}

void SceneMainUI::ShowCooltime(float dt)
{
    constexpr float Interval = 0.1f;
    _autoPlayUpdateTime += dt;
    if (_autoPlayUpdateTime <= Interval) return;
    _autoPlayUpdateTime = 0;
    ShowAutoPlay(); // death and a new map switch auto-hunt off, too
    const double left =
        _autoPlayLastClickTime > 0 ? AutoPlayCooltime - (Clock::RealTime() - _autoPlayLastClickTime) : 0;
    _imageCooltime->Host()->SetActive(left > 0);
    if (left > 0)
    {
        _imageCooltime->SetFill(float(left / AutoPlayCooltime));
        _textCooltime->SetText(Format("{0:0.0}", left));
    }
    else
        _autoPlayLastClickTime = 0;
}
}
