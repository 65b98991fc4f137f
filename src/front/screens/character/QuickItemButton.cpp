#include "screens/character/QuickItemButton.h"
#include "core/TextureManager.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/character/QuickBarButton.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
int64_t UsesLeft(const GameItemData& item)
{
    constexpr uint32_t Compasses[] = {76006, 27989};
    constexpr int64_t CompassUses = 6;
    const int64_t socket = item.Sockets[0]; // counts up for a compass, and down for other items
    return std::ranges::count(Compasses, item.Vnum) ? std::max<int64_t>(CompassUses - socket, 0) : socket;
}
}

void QuickItemButton::Initialize()
{
    SetClickActions(*_button, *this, {[this] { Use(); }});
    SetPicture(_displayItemId);
    SetShown(false);
}

void QuickItemButton::OnUpdate(float time)
{
    constexpr float Interval = 1; // seconds
    _updateTimer += time;
    if (_updateTimer < Interval) return;
    _updateTimer = 0;
    CountItems();
}

bool QuickItemButton::IsEnabledInSettings() const
{
    const GamePlayer& player = GamePlayer::Instance();
    return _quickItemType == QuickItemType::RuvekCompass ? player.EnableQuickItemCompass
                                                         : player.EnableQuickItemBraveryCape;
}

// The icon shows the first matching item in the bag. A tap uses the last one, so that the gap is at the end.
void QuickItemButton::CountItems()
{
    _itemIndex = -1;
    int64_t total = 0;
    const size_t cellCount = IsEnabledInSettings() ? Equipment_Start : 0;
    const auto bag = GamePlayer::Instance().GetItems().first(cellCount);
    for (int32_t cell = 0; cell < int32_t(bag.size()); ++cell)
    {
        const GameItemData& item = bag[size_t(cell)];
        if (!item.Vnum || !IsMatchingItem(item.Vnum)) continue;
        total += _useSocketForCount ? UsesLeft(item) : item.Count;
        if (_itemIndex < 0) SetPicture(item.Vnum);
        _itemIndex = cell;
    }
    _isUsable = _itemIndex >= 0;
    if (_isUsable) _textAmount->SetText(total > 0 ? fmt::to_string(total) : "");
    SetShown(_isUsable);
}

void QuickItemButton::SetPicture(uint32_t itemId)
{
    const MetaData::ItemData* item = ItemManager::Get(itemId);
    _imgIcon->SetPicture(item ? TextureManager::Instance().GetOrCreateSprite(item->GetItemIcon()) : Asset<Picture>());
}

void QuickItemButton::SetShown(bool isShown)
{
    _canvasGroup->Alpha = isShown ? 1 : 0;
    _canvasGroup->Interactable = _canvasGroup->BlocksPointer = isShown;
}

void QuickItemButton::Use()
{
    if (!IsActive() || !_isUsable || _itemIndex < 0 || !QuickBarButton::CanPlayerUse()) return;
    if (!IsMatchingItem(GamePlayer::Instance().GetItemIndex(_itemIndex))) return; // the bag has changed since the count
    if (GameRequests::Instance().SendItemUsePacket(_itemIndex)) _particleUse->Play();
}
}
