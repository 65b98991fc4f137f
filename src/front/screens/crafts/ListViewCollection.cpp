#include "screens/crafts/ListViewCollection.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "screens/crafts/PopupCollection.h"
#include "ui/Clicks.h"

namespace GameMain
{
uint32_t CountInBag(const CollectionItemData& item)
{
    const GamePlayer& player = GamePlayer::Instance();
    return item.ItemSocket0 ? player.GetCountItemByIdAndSocket0(uint32_t(item.ItemId), uint32_t(item.ItemSocket0))
                            : player.GetItemCountById(uint32_t(item.ItemId));
}

void ListViewCollectionItemComponent::Unsubscribe()
{
    PopupCollection::EventSelectedCollectionItemChanged.Remove(*this);
    PopupCollection::EventSelectedRewardItemChanged.Remove(*this);
    if (!GameCollection::Instantiated()) return;
    GameCollection::Instance().OnCollectionAdded.Remove(*this);
    GameCollection::Instance().OnCollectionCompleted.Remove(*this);
}

void ListViewCollectionItemComponent::MovedToCache()
{
    Unsubscribe();
    Item = {};
    CollectionData = nullptr;
}

void ListViewCollectionItemComponent::SetData(const CollectionRow& item)
{
    Unsubscribe();
    Item = item;
    CollectionData = item ? GameCollection::Instance().GetCollectionById(int32_t(item->CollectionId())) : nullptr;
    _title->SetText(CollectionData ? TR::LocalizeGame(CollectionData->CollectionName) : "");
    if (!CollectionData) return;
    ShowReward();
    for (const Ref<UISlot>& slot : SlotRequiredItems)
        slot->Host()->SetActive(false);
    const bool isIncomplete = RefreshView(item); // an item has no ID
    if (isIncomplete) return;
    PopupCollection::EventSelectedCollectionItemChanged.Add(
        *this, [this](const CollectionItemData* selected) { OnSelectedCollectionItemChanged(selected); });
    PopupCollection::EventSelectedRewardItemChanged.Add(
        *this, [this](const GameItemData* selected) { OnSelectedRewardItemChanged(selected); });
    const auto refresh = [this](uint32_t collectionId) {
        if (CollectionData && int32_t(collectionId) == CollectionData->Id) RefreshView(Item);
    };
    GameCollection::Instance().OnCollectionAdded.Add(
        *this, [refresh](uint32_t collectionId, uint32_t) { refresh(collectionId); });
    GameCollection::Instance().OnCollectionCompleted.Add(*this, refresh);
}

void ListViewCollectionItemComponent::ShowReward()
{
    const bool hasItem = CollectionData->RewardItemId >= 1;
    _rewardGold->SetActive(CollectionData->RewardGoldAmount >= 1);
    _rewardGoldAmount->SetText(ToMoneyStr(CollectionData->RewardGoldAmount));
    _reward->Host()->SetActive(hasItem);
    _reward->SetAnimation(true);
    if (hasItem) _reward->SetItem(CollectionData->RewardItemId, 1, false);
    _reward->SetNumberLine({});
    OnSelectedRewardItemChanged(PopupCollection::GetSelectedRewardItemData());
    SetClickActions(*_rewardArea, *this, {[this] {
        Item->SelectedRewardHandler(&CollectionData->RewardItemData);
        _reward->SelectEffect();
    }});
}

bool ListViewCollectionItemComponent::RefreshView(const CollectionRow& item)
{
    const CollectionItemData* selected = PopupCollection::GetSelectedCollectionItemData();
    bool canAdd = false;
    for (size_t i = 0; i < std::min(SlotRequiredItems.size(), CollectionData->ListItem.size()); ++i)
    {
        const CollectionItemData& needed = CollectionData->ListItem[i];
        SlotRequiredItems[i]->Host()->SetActive(needed.ItemId);
        if (!needed.ItemId) return true;
        ShowItem(i, needed);
        if (&needed == selected) canAdd = CanAdd(needed);
    }
    std::string bonuses;
    for (const CollectionApplyData& bonus : CollectionData->ListApply)
        bonuses += (bonuses.empty() ? "" : "<br>") + UITooltip::GetAffectString(bonus.ApplyType, bonus.ApplyValue);
    _bonuses->SetText(bonuses);
    _complete->SetActive(CollectionData->IsCompleted);
    _incomplete->SetActive(!CollectionData->IsCompleted);
    SetAddButton(canAdd, selected);
    _count->SetText(fmt::format("{}/{}", CollectionData->CollectedCount, item->RequiredItems().size()));
    return false;
}

void ListViewCollectionItemComponent::ShowItem(size_t slot, const CollectionItemData& item)
{
    UISlot& view = *SlotRequiredItems[slot];
    view.SetAnimation(true);
    view.SetItem(item.ItemId, 1, false);
    view.SetNumberLine({}); // no count, as a collection needs a single piece of each item
    if (&item == PopupCollection::GetSelectedCollectionItemData())
        view.SelectEffect();
    else
        view.DeselectEffect();
    view.DisableNotFoundSlot();
    view.DisableCollectionSlot();
    if (IsHandedIn(item))
        view.EnableCollectionSlot();
    else if (!CountInBag(item))
        view.EnableNotFoundSlot();
    SetClickActions(*_areas[slot], *this, {[this, slot, &item] {
        Item->SelectedHandler(&item);
        SlotRequiredItems[slot]->SelectEffect();
    }});
}

void ListViewCollectionItemComponent::SetAddButton(bool isInteractable, const CollectionItemData* selected)
{
    _buttonAdd->Interactable = isInteractable;
    SetClickActions(*_buttonAdd, *this, {[this, selected] { Item->OnClick(selected); }});
}

void ListViewCollectionItemComponent::OnSelectedCollectionItemChanged(const CollectionItemData* selected)
{
    if (!CollectionData) return;
    bool canAdd = false;
    for (size_t i = 0; i < std::min(SlotRequiredItems.size(), CollectionData->ListItem.size()); ++i)
    {
        const CollectionItemData& needed = CollectionData->ListItem[i];
        if (!needed.ItemId) return;
        if (&needed == selected)
            SlotRequiredItems[i]->SelectEffect();
        else
            SlotRequiredItems[i]->DeselectEffect();
        if (&needed == selected) canAdd = CanAdd(needed);
    }
    SetAddButton(canAdd, selected);
}

void ListViewCollectionItemComponent::OnSelectedRewardItemChanged(const GameItemData* selected)
{
    if (!CollectionData) return;
    if (selected == &CollectionData->RewardItemData)
        _reward->SelectEffect();
    else
        _reward->DeselectEffect();
}
}
