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
    constexpr int64_t MostUses = 6;
    const int64_t socket = item.Sockets[0];
    return std::ranges::count(Compasses, item.Vnum) ? std::max<int64_t>(MostUses - socket, 0) : socket;
}
}

void QuickItemButton::Initialize()
{
    SetClicks(*_button, *this, {[this] { Use(); }});
    SetItem(_displayItemId);
    SetShown(false);
}

void QuickItemButton::OnUpdate(float time)
{
    if ((_updateTimer += time) < 1) return;
    _updateTimer = 0;
    Scan();
}

bool QuickItemButton::IsSwitchedOn() const
{
    const GamePlayer& player = GamePlayer::Instance();
    return _quickItemType == QuickItemType::RuvekCompass ? player.EnableQuickItemCompass
                                                         : player.EnableQuickItemBraveryCape;
}

// Counts the matching items in the bag. The icon shows the first of them; a tap uses the last.
void QuickItemButton::Scan()
{
    _itemIndex = -1;
    int64_t total = 0;
    const auto bag = GamePlayer::Instance().GetItems().first(IsSwitchedOn() ? Equipment_Start : 0);
    for (int32_t cell = 0; cell < int32_t(bag.size()); ++cell)
    {
        const GameItemData& item = bag[size_t(cell)];
        if (!item.Vnum || !IsOfFamily(item.Vnum)) continue;
        total += _useSocketForCount ? UsesLeft(item) : item.Count;
        if (_itemIndex < 0) SetItem(item.Vnum);
        _itemIndex = cell;
    }
    _isActive = _itemIndex >= 0;
    if (_isActive) _textAmount->SetText(total > 0 ? fmt::to_string(total) : "");
    SetShown(_isActive);
}

void QuickItemButton::SetItem(uint32_t item)
{
    const MetaData::ItemData* row = ItemManager::Get(item);
    _imgIcon->SetPicture(row ? TextureManager::Instance().GetOrCreateSprite(row->GetItemIcon()) : Asset<Picture>());
}

void QuickItemButton::SetShown(bool isShown)
{
    _canvasGroup->Alpha = isShown ? 1 : 0;
    _canvasGroup->Interactable = _canvasGroup->BlocksPointer = isShown;
}

// Checks the cell again, as the bag may have changed since the last scan.
void QuickItemButton::Use()
{
    if (!IsActive() || !_isActive || _itemIndex < 0 || !QuickBarButton::CanPlayerUse() ||
        !IsOfFamily(GamePlayer::Instance().GetItemIndex(_itemIndex)))
        return;
    if (GameRequests::Instance().SendItemUsePacket(_itemIndex)) _particleUse->Play();
}
}
