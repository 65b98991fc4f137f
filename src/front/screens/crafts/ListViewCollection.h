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

    std::function<bool(const CollectionItemData*)> SelectedHandler; // a required item was tapped
    std::function<bool(const GameItemData*)> SelectedRewardHandler; // the reward was tapped
    std::function<void(const CollectionItemData*)> OnClick;         // hands in the selected item
};
using CollectionRow = std::shared_ptr<ListViewCollectionItemDescription>;

// Pieces in the bag; stacks if the item needs a certain first socket.
uint32_t CountHeld(const CollectionItemData& item);

// A row: a collection with its items, its reward, and the button that hands in the selected item. It updates itself
// when the model or the book's selection changes.
class ListViewCollectionItemComponent final : public ListRow<CollectionRow>
{
public:
    void SetData(const CollectionRow& item) override;
    void MovedToCache() override;
    bool RefreshView(const CollectionRow& item); // true: stopped early, at an item without an ID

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
    bool IsDone(const CollectionItemData& item) const { return CollectionData->IsCompleted || item.IsCollected; }
    bool CanAdd(const CollectionItemData& item) const { return !IsDone(item) && CountHeld(item); }
    void ShowReward();
    void SetAddButton(bool isInteractable, const CollectionItemData* selected);
    void Forget();

    CollectionRow Item;
    const GameMain::CollectionData* CollectionData = nullptr;
    Ref<Label> _title, _bonuses, _count, _rewardGoldAmount;
    Ref<UISlot> _reward;
    Ref<Object> _rewardGold, _complete, _incomplete;
    Ref<Button> _buttonAdd, _rewardArea;
    std::array<Ref<Button>, 5> _areas;
};

class ListViewCollection final : public ListView<CollectionRow>
{
};
}
