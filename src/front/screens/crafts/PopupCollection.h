#pragma once
#include "screens/crafts/DialogCollection.h"
#include "screens/crafts/ListViewCollection.h"
#include "ui/ProgressBar.h"
#include "ui/StringList.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
ENUMERATION(EnumFilterType, int32_t, All, Completed, Incompleted)

// The book of collections. The player hands in the items of a collection one by one; a complete collection gives a
// bonus.
class PopupCollection final : public PopupSub
{
public:
    static constexpr int32_t ItemsPerPage = 5;

    // The selected item or reward, which the window and its rows follow. Selecting one clears the other.
    static inline Delegate<const CollectionItemData*> EventSelectedCollectionItemChanged;
    static inline Delegate<const GameItemData*> EventSelectedRewardItemChanged;
    // The functions return true in any case.
    static bool SetSelectedCollectionItem(const CollectionItemData* item);
    static bool SetSelectedRewardItem(const GameItemData* reward);
    static const CollectionItemData* GetSelectedCollectionItemData() { return _selectedCollectionItemData; }
    static const GameItemData* GetSelectedRewardItemData() { return _selectedRewardItemData; }

    void OnFilterToggleChanged(EnumFilterType type);
    void OnAddCollectionItemClicked(const CollectionItemData& item);
    void ShowCompleteDialog(uint32_t collectionId); // tells the bonuses of a collection that is complete now

    void Created() override { InitializeUI(); }
    void Widgets(auto&& bind)
    {
        bind("Filters/All", _filters[0]);
        bind("Filters/Completed", _filters[1]);
        bind("Filters/Incomplete", _filters[2]);
        bind("Pages/ButtonPrev", _buttonPrev);
        bind("Pages/ButtonNext", _buttonNext);
        bind("Pages/TextPage", _textPage);
        bind("List", _listView);
        bind("Tabs/Bonuses", _toggleBonuses);
        bind("Tabs/Achievements", _toggleAchievements);
        bind("Bonuses", _panelBonuses);
        bind("Achievements", _panelAchievements);
        bind("Bonuses/Progress", _progress);
        bind("Bonuses/List", _listBonuses);
        bind("Achievements/List", _listAchievements);
        bind("TooltipFrame", _tooltipFrame);
        bind("TooltipFrame/Item", _tooltipItem);
        bind(UITooltip::PathBelow("TooltipFrame"), _tooltip);
        bind("Dialogs/Add", _dialogAdd);
        bind("Dialogs/SelectItem", _dialogSelectItem);
        bind("Dialogs/InfoDialog", _infoDialog);
        bind("Dialogs/InfoDialog/Background/Header/Text", _infoTitle);
        bind("Dialogs/InfoDialog/Background/Content/Text", _infoText);
        bind("Dialogs/InfoDialog/Background/Buttons/ButtonOk", _infoOk);
    }

private:
    void InitializeUI();
    void ListenToTooltip();
    void LoadData();
    void ApplyFilter();
    void SetPageToFirst() { ShowPage(1); }
    void OnNext();
    void OnPrev();
    void ShowPage(int32_t page);
    void UpdatePaginationInfo();
    int32_t PageCount() const { return std::max((int32_t(_list.size()) + ItemsPerPage - 1) / ItemsPerPage, 1); }
    void RefreshAffects();
    void ShowTab(bool isBonuses);                                      // false: achievements
    void ShowTooltip(const GameItemData& item, bool isCollectionItem); // false: the item is a reward

    static inline const CollectionItemData* _selectedCollectionItemData = nullptr;
    static inline const GameItemData* _selectedRewardItemData = nullptr;

    int32_t _currentPage = 1;
    std::vector<CollectionRow> _listOriginal, _list;                           // all rows; those that pass the filter
    std::function<bool(const ListViewCollectionItemDescription&)> _filterFunc; // null: all rows pass
    ListViewCollection::Source _pageRows = std::make_shared<ObservableList<CollectionRow>>();

    Ref<Toggle> _filters[3], _toggleBonuses, _toggleAchievements;
    Ref<Button> _buttonPrev, _buttonNext, _infoOk;
    Ref<Label> _textPage, _infoTitle, _infoText;
    Ref<ListViewCollection> _listView;
    Ref<StringList> _listBonuses, _listAchievements;
    Ref<ProgressBar> _progress;
    Ref<Object> _panelBonuses, _panelAchievements, _tooltipFrame, _infoDialog;
    Ref<UITooltip> _tooltip;
    Ref<UISlot> _tooltipItem;
    Ref<DialogCollectionAdd> _dialogAdd;
    Ref<DialogCollectionSelectItem> _dialogSelectItem;
};

// Sorts collections by how many of their items are in the bag, most first. If equal, begun ones come before untouched
// ones. Complete ones come last.
void SortCollections(std::vector<CollectionRow>& rows);
}
