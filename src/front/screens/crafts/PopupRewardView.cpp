#include "screens/crafts/PopupRewardView.h"
#include "locale/TR.h"
#include "model/events/RewardEvents.h"
#include "screens/items/ItemSlots.h"
#include "ui/Clicks.h"

namespace GameMain
{
void TileViewRewardComponent::SetData(const TileViewRewardItem& item)
{
    Item = item;
    Slot->SetAnimation(true);
    Slot->SetItem(int32_t(item.ItemData.Vnum), ShownCount(item.ItemData.Count), item.ItemData.HasAnyAttribute());
    Slot->SetTouchHandlerEnabled(true);
    Slot->SetTouchHandlerHoldEvent(*this, [this] {
        if (Item.ItemData.Vnum) RewardEvents::Instance().ShowItemView(Item.ItemData);
    });
}

// The setters call this, too: if the parent is hidden, Created() runs later.
void PopupRewardView::Initialize()
{
    if (std::exchange(_initialized, true)) return;
    _tileViewReward->SetDataSource(_rewardItems);
    SetClickActions(*_buttonOk, *this, {[this] { Destroy(Host()); }});
}

void PopupRewardView::SetTitle(std::string_view title)
{
    Initialize();
    _textTitle->SetText(title);
}

void PopupRewardView::SetItems(const std::vector<GameItemData>& items)
{
    Initialize();
    std::vector<TileViewRewardItem> rewards;
    for (const GameItemData& item : items)
        rewards.push_back({item});
    _rewardItems->Assign(std::move(rewards));
    _textCount->SetText(TR::LocalizeInterface("DAILY_REWARD_CLAIM_SUCCESS_COUNT", items.size()));
}

void PopupRewardView::SetRewardEffect()
{
    Initialize();
    _goRewardEffect->SetActive(true);
}

void PopupRewardView::SetMessage(std::string_view message)
{
    Initialize();
    _textMessage->Host()->SetActive(!message.empty());
    _textMessage->SetText(message);
}

void PopupItemView::Initialize()
{
    if (std::exchange(_initialized, true)) return;
    SetClickActions(*_buttonClose, *this, {[this] { Destroy(Host()); }});
}

void PopupItemView::SetItem(const GameItemData& item)
{
    Initialize();
    _tooltip->SetAppendItemName(false);
    _tooltip->SetCustomInventoryItem(item.Vnum, item);
    _slotItem->SetItem(int32_t(item.Vnum), 0, false);
    _textTitle->SetText(_tooltip->GetItemName());
}
}
