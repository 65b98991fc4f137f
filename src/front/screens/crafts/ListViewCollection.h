#pragma once
#include "model/GameCollection.h"
#include "ui/Button.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// The data of a row in the collection book.
struct ListViewCollectionItemDescription final : ObservableItem
{
    Observed<std::string> Title{*this, "Title"};
    Observed<bool> IsCompleted{*this, "IsCompleted"};
    Observed<std::vector<const CollectionItemData*>> RequiredItems{*this, "RequiredItems"};
    Observed<uint32_t> CollectionId{*this, "CollectionId"};

    // The results of the first two aren't used.
    std::function<bool(const CollectionItemData*)> SelectedHandler; // a required item was tapped
    std::function<bool(const GameItemData*)> SelectedRewardHandler; // the reward was tapped
    std::function<void(const CollectionItemData*)> OnClick;         // hands in the selected item
};
using CollectionRow = std::shared_ptr<ListViewCollectionItemDescription>;

// Returns the number of matching pieces in the bag, but that of matching stacks if the item needs a certain socket 0.
uint32_t CountInBag(const CollectionItemData& item);

// A row of the collection book: a collection with its items, its reward, and the button that hands in the selected
// item. It updates itself when the model or the book's selection changes.
class ListViewCollectionItemComponent final : public ListRow<CollectionRow>
{
public:
    void SetData(const CollectionRow& item) override;
    void MovedToCache() override;
    // Returns true if it has stopped at an item without an ID (the tables have none). The row then stays as it is.
    bool RefreshView(const CollectionRow& item);

    void Widgets(auto&& bind)
    {
        bind("Texts/Title", _title);
        bind("Texts/Bonuses", _bonuses);
        bind("Count", _count);
        bind("Reward", _reward);
        bind("Reward/ClickableArea", _rewardArea);
        bind("RewardGold", _rewardGold);
        bind("RewardGold/Amount", _rewardGoldAmount);
        bind("Incomplete/ButtonAdd", _buttonAdd);
        bind("Complete", _complete);
        bind("Incomplete", _incomplete);
        static constexpr std::pair<const char*, const char*> slots[] = {
            {"RequiredItems/Slot1", "RequiredItems/Slot1/ClickableArea"},
            {"RequiredItems/Slot2", "RequiredItems/Slot2/ClickableArea"},
            {"RequiredItems/Slot3", "RequiredItems/Slot3/ClickableArea"},
            {"RequiredItems/Slot4", "RequiredItems/Slot4/ClickableArea"},
            {"RequiredItems/Slot5", "RequiredItems/Slot5/ClickableArea"}};
        for (size_t i = 0; i < std::size(slots); ++i)
        {
            bind(slots[i].first, SlotRequiredItems[i]);
            bind(slots[i].second, _areas[i]);
        }
    }
    std::array<Ref<UISlot>, 5> SlotRequiredItems; // further items are counted, but not shown

private:
    void OnSelectedCollectionItemChanged(const CollectionItemData* selected);
    void OnSelectedRewardItemChanged(const GameItemData* selected);
    void ShowItem(size_t slot, const CollectionItemData& item);
    bool IsHandedIn(const CollectionItemData& item) const { return CollectionData->IsCompleted || item.IsCollected; }
    bool CanAdd(const CollectionItemData& item) const { return !IsHandedIn(item) && CountInBag(item); }
    void ShowReward();
    void SetAddButton(bool isInteractable, const CollectionItemData* selected);
    void Unsubscribe(); // from all events

    CollectionRow Item;
    const GameMain::CollectionData* CollectionData = nullptr;
    Ref<Label> _title, _bonuses, _count, _rewardGoldAmount;
    Ref<UISlot> _reward;
    Ref<Object> _rewardGold, _complete, _incomplete;
    Ref<Button> _buttonAdd, _rewardArea;
    std::array<Ref<Button>, 5> _areas; // of SlotRequiredItems
};

class ListViewCollection final : public ListView<CollectionRow>
{
};
}
