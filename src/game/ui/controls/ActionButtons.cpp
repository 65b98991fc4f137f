#include "ui/controls/ActionButtons.h"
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
    SetClicks(*_button, *this, {[this] { OnClick(); }});
}

void ThrottledButton::OnClick()
{
    constexpr float MostAhead = 3;
    if (!GamePlayer::Instantiated() || !CanClick()) return;
    const double now = Clock::RealTime();
    if (now - _lastClickTime > _clickInterval)
    {
        _lastClickTime = now;
        Act();
    }
    else
        _lastClickTime = std::min(_lastClickTime + _clickInterval, now + MostAhead);
}

void ThrottledButton::Update(float dt)
{
    constexpr float Interval = 0.1f;
    _updateTime += dt;
    if (_updateTime < Interval) return;
    _updateTime = 0;
    const double left = _lastClickTime + _clickInterval - Clock::RealTime();
    _imageCooltime->Host()->SetActive(left > 0);
    if (left <= 0) return;
    _imageCooltime->SetFill(std::min(float(left) / _clickInterval, 1.0f));
    _textCooltime->SetText(Format("{0:0.0}", left));
}

void ButtonAutoTarget::Act()
{
    constexpr float Range = 50;
    const auto hero = GamePlayer::Instance().GetMainActor();
    if (hero && !GamePlayer::Instance().PickCloseEnemy(true, Range, true))
        hero->ChatMessage(TR::LocalizeGame("TARGET_NOBODY"));
}

bool ButtonPickCloseItem::CanClick() const
{
    return !GamePlayer::Instance().IsAutoPlay() || API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick;
}

// Picks up an item in reach, or fetches one a few steps away. If only items of others are in reach, the server decides
// whether the player may have them.
void ButtonPickCloseItem::Act()
{
    GamePlayer& player = GamePlayer::Instance();
    const auto hero = player.GetMainActor();
    if (!hero) return;
    const glm::vec3 here = hero->GetPixelPosition();
    const GameItem& ground = GameItem::Instance();
    const float reach = player.GetPickableDistance();
    if (player.IsAutoPlay() || ground.GetCloseItem(here, reach))
        player.PickCloseItem();
    else if (const auto distant = ground.GetCloseItem(here, GamePlayer::MaxLootRange))
        player.OnDoubleClickItem(*hero, *distant);
    else if (const auto others = ground.GetCloseItemOfOthers(here, reach))
        player.SendClickItemPacket(*others);
}

// ---- emoticons, the lock of the quick bar

void ButtonEmoticon::Created()
{
    SetClicks(*Host()->Get<Button>(), *this, {[this] { OnClick(); }});
}

void ButtonEmoticon::OnClick()
{
    const auto hero = CharacterManager::Instance().GetMainEntity();
    if (!hero) return;
    hero->SetEmoticon(_emoticon);
    GameRequests::Instance().SendEmoticon(_emoticon);
    if (_parent) _parent->SetActive(false);
}

void ButtonQuickbarLock::Created()
{
    Host()->Get<Toggle>()->Changed.Add(*this, [this](bool isOn) { OnToggleValueChanged(isOn); });
}

void ButtonQuickbarLock::OnToggleValueChanged(bool isOn)
{
    Icon& sign = *Host()->Find("Icon")->Get<Icon>();
    SetImage(sign, isOn ? "icons/padlock.png" : "icons/padlock-open.png");
    sign.Tint = isOn ? "bone" : "brass";
    GamePlayer::Instance().QuickbarLock = isOn;
    QuickBarEvents::Instance().QuickbarLock();
}

// ---- riding

void ButtonRide::Created()
{
    SetClicks(*Host()->Get<Button>(), *this, {[this] { OnClick(); }});
}

void ButtonRide::Update(float)
{
    if (Input::Pressed(Key::H) || _isWaiting) OnClick();
}

void ButtonRide::OnClick()
{
    constexpr float Interval = 1.5f;
    const double now = Clock::Time();
    if (!GamePlayer::Instantiated() || now - _lastClickTime < Interval) return;
    const GamePlayer& player = GamePlayer::Instance();
    const auto hero = player.GetMainActor();
    _isWaiting = hero && hero->IsUsingSkill() && !hero->IsDead();
    if (_isWaiting) return;
    _lastClickTime = now;
    if (!hero) return;
    GameRequests& server = GameRequests::Instance();
    if (player.IsMountingHorse())
        GameRequests::SendCommand("/ride");
    else if (player.IsHorseCalled())
        GameRequests::SendCommand("/user_horse_ride");
    else if (const int32_t cell = FindMount(); cell >= 0)
        server.SendItemUsePacket(cell);
    else
        return;
    GamePlayer::Instance().StartWaitingForMount();
}

int32_t ButtonRide::FindMount()
{
    constexpr uint32_t Mounts[] = {71114, 71116, 71118, 71120, 50051, 50052, 50053, 84062}, First = 52001, Last = 52090;
    constexpr int32_t Cells = 216;
    for (int32_t cell = 0; cell < Cells; ++cell)
    {
        const uint32_t item = GamePlayer::Instance().GetItemIndex(cell);
        if (!item) continue;
        const auto* row = ItemManager::Get(item);
        if ((row && row->IsRideItem()) || std::ranges::find(Mounts, item) != std::end(Mounts) ||
            (item >= First && item <= Last))
            return cell;
    }
    return -1;
}
}
