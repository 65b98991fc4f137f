#include "ui/controls/ActionButtons.h"
#include "core/Constants.h"
#include "core/UIExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/QuickBarEvents.h"
#include "runtime/Clock.h"
#include "session/GameRequests.h"
#include "text/Format.h"
#include "ui/Clicks.h"
#include "ui/Input.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
// ---- buttons with a cooldown

void ThrottledButton::Created()
{
    SetClickActions(*_button, *this, {[this] { OnClick(); }});
}

void ThrottledButton::OnClick()
{
    constexpr float MaxDelay = 3; // seconds by which presses during the cooldown can make it longer
    if (!GamePlayer::Instantiated() || !CanClick()) return;
    const double now = Clock::RealTime();
    if (now > _readyTime)
    {
        _readyTime = now + _clickInterval;
        Act();
    }
    else
        _readyTime = std::min(_readyTime, now + MaxDelay) + _clickInterval;
}

void ThrottledButton::Update(float dt)
{
    constexpr float Interval = 0.1f; // seconds
    _updateTime += dt;
    if (_updateTime < Interval) return;
    _updateTime = 0;
    const double remaining = _readyTime - Clock::RealTime();
    _imageCooltime->Host()->SetActive(remaining > 0);
    if (remaining <= 0) return;
    _imageCooltime->SetFill(std::min(float(remaining) / _clickInterval, 1.0f));
    _textCooltime->SetText(Format("{0:0.0}", remaining));
}

void ButtonAutoTarget::Act()
{
    constexpr float Range = 50; // units
    const auto character = GamePlayer::Instance().GetMainActor();
    if (!character) return;
    const bool hasTarget = GamePlayer::Instance().PickCloseEnemy(/*isAuto=*/true, Range, /*isOnlyPC=*/true);
    if (!hasTarget) character->ChatMessage(TR::LocalizeGame("TARGET_NOBODY"));
}

bool ButtonPickCloseItem::CanClick() const
{
    return !GamePlayer::Instance().IsAutoPlay() || API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick;
}

// Picks up an item in reach or, unless auto-hunt runs, fetches one a few steps away. If only items of others are in
// reach, the server decides whether the player may have them.
void ButtonPickCloseItem::Act()
{
    GamePlayer& player = GamePlayer::Instance();
    const auto character = player.GetMainActor();
    if (!character) return;
    const glm::vec3 position = character->GetPixelPosition();
    const GameItem& groundItems = GameItem::Instance();
    const float reach = player.GetPickableDistance();
    if (player.IsAutoPlay() || groundItems.GetCloseItem(position, reach))
        player.PickCloseItem();
    else if (const auto distant = groundItems.GetCloseItem(position, GamePlayer::MaxLootRange))
        player.OnDoubleClickItem(*character, *distant);
    else if (const auto others = groundItems.GetCloseItemOfOthers(position, reach))
        player.SendClickItemPacket(*others);
}

// ---- emoticons, the lock of the quick bar

void ButtonEmoticon::Created()
{
    SetClickActions(*Host()->Get<Button>(), *this, {[this] { OnClick(); }});
}

void ButtonEmoticon::OnClick()
{
    const auto character = CharacterManager::Instance().GetMainEntity();
    if (!character) return;
    character->SetEmoticon(_emoticon);
    GameRequests::Instance().SendEmoticon(_emoticon);
    if (_parent) _parent->SetActive(false);
}

void ButtonQuickbarLock::Created()
{
    Host()->Get<Toggle>()->Changed.Add(*this, [this](bool isOn) { OnToggleValueChanged(isOn); });
}

void ButtonQuickbarLock::OnToggleValueChanged(bool isOn)
{
    Icon& icon = *Host()->Find("Icon")->Get<Icon>();
    SetImage(icon, isOn ? "icons/padlock.png" : "icons/padlock-open.png");
    icon.Tint = isOn ? "bone" : "brass"; // colours of the theme
    GamePlayer::Instance().QuickbarLock = isOn;
    QuickBarEvents::Instance().QuickbarLock();
}

// ---- riding

void ButtonRide::Created()
{
    SetClickActions(*Host()->Get<Button>(), *this, {[this] { OnClick(); }});
}

void ButtonRide::Update(float)
{
    if (Input::Pressed(Key::H) || _isWaiting) OnClick();
}

void ButtonRide::OnClick()
{
    constexpr float MinInterval = 1.5f; // seconds between two clicks
    const double now = Clock::Time();
    if (!GamePlayer::Instantiated() || now - _lastClickTime < MinInterval) return;
    const GamePlayer& player = GamePlayer::Instance();
    const auto character = player.GetMainActor();
    const bool canRide = character && !character->IsSoul() && !character->IsDead();
    _isWaiting = canRide && character->IsUsingSkill();
    if (!canRide || _isWaiting) return;
    _lastClickTime = now;
    GameRequests& requests = GameRequests::Instance();
    if (player.IsMountingHorse())
        GameRequests::SendCommand("/ride"); // dismounts
    else if (player.IsHorseCalled())
        GameRequests::SendCommand("/user_horse_ride");
    else if (const int32_t cell = FindMount(); cell >= 0)
        requests.SendItemUsePacket(cell);
    else
        return;
    GamePlayer::Instance().StartWaitingForMount();
}

int32_t ButtonRide::FindMount()
{
    // Mounts that the item table does not mark as such.
    constexpr uint32_t Mounts[] = {71114, 71116, 71118, 71120, 50051, 50052, 50053, 84062};
    constexpr uint32_t FirstMount = 52001, LastMount = 52090;
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
    {
        const uint32_t item = GamePlayer::Instance().GetItemIndex(cell);
        if (!item) continue;
        const auto* row = ItemManager::Get(item);
        const bool isMount = (row && row->IsRideItem()) || std::ranges::find(Mounts, item) != std::end(Mounts) ||
                             (item >= FirstMount && item <= LastMount);
        if (isMount) return cell;
    }
    return -1;
}
}
