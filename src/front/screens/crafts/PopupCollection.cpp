#include "screens/crafts/PopupCollection.h"
#include "locale/TR.h"
#include <stdexcept>

namespace GameMain
{
namespace
{
std::string BonusText(EnumApplyTypes type, int32_t value) { return UITooltip::GetAffectString(type, value); }
}

// ---- the selection that window and rows share

bool PopupCollection::SetSelectedCollectionItem(const CollectionItemData* item)
{
    if (std::exchange(_selectedRewardItemData, nullptr)) EventSelectedRewardItemChanged(nullptr);
    _selectedCollectionItemData = item;
    EventSelectedCollectionItemChanged(item);
    return true;
}

bool PopupCollection::SetSelectedRewardItem(const GameItemData* reward)
{
    if (std::exchange(_selectedCollectionItemData, nullptr)) EventSelectedCollectionItemChanged(nullptr);
    _selectedRewardItemData = reward;
    EventSelectedRewardItemChanged(reward);
    return true;
}

// ---- the window

void PopupCollection::InitializeUI()
{
    _selectedCollectionItemData = nullptr;
    _selectedRewardItemData = nullptr;
    // Switching from one filter to another raises this for both; the new one comes last.
    for (size_t i = 0; i < std::size(_filters); ++i)
        _filters[i]->Changed.Add(*this, [this, i](bool) { OnFilterToggleChanged(EnumFilterType(i)); });
    _toggleBonuses->Changed.Add(*this, [this](bool isOn) {
        if (isOn) ShowTab(true);
    });
    _toggleAchievements->Changed.Add(*this, [this](bool isOn) {
        if (isOn) ShowTab(false);
    });
    SetClickActions(*_buttonPrev, *this, {[this] { OnPrev(); }});
    SetClickActions(*_buttonNext, *this, {[this] { OnNext(); }});
    _toggleBonuses->SetQuiet(true);
    _filters[0]->SetQuiet(true);
    _panelAchievements->SetActive(false);
    _listView->SetDataSource(_pageRows);
    ListenToTooltip();
    LoadData();
    GameCollection::Instance().OnCollectionCompleted.Add(*this, [this](uint32_t collectionId) {
        for (const CollectionRow& row : _listOriginal)
            if (row->CollectionId() == collectionId) row->IsCompleted = true;
        RefreshAffects();
        ShowCompleteDialog(collectionId);
    });
    RefreshAffects();
}

void PopupCollection::ListenToTooltip()
{
    _tooltip->OnClose = [] { SetSelectedCollectionItem(nullptr); };
    _tooltip->OnShow.Add(*this, [this] { _tooltipFrame->SetActive(true); });
    _tooltip->OnHide.Add(*this, [this] { _tooltipFrame->SetActive(false); });
    EventSelectedCollectionItemChanged.Add(*this, [this](const CollectionItemData* item) {
        if (item) ShowTooltip(MakeSample(*item), true);
    });
    EventSelectedRewardItemChanged.Add(*this, [this](const GameItemData* reward) {
        if (reward) ShowTooltip(*reward, false);
    });
}

void PopupCollection::ShowTooltip(const GameItemData& item, bool isCollectionItem)
{
    _tooltipItem->SetItem(int32_t(item.Vnum), 0, false);
    _tooltip->SetCustomInventoryItem(item.Vnum, item, 0, {}, {}, isCollectionItem);
    _tooltip->ScrollToTop();
}

void PopupCollection::ShowTab(bool isBonuses)
{
    _panelBonuses->SetActive(isBonuses);
    _panelAchievements->SetActive(!isBonuses);
    _tooltip->HideTooltip();
}

// ---- rows and pages

void PopupCollection::LoadData()
{
    _listOriginal.clear();
    for (const CollectionData& collection : GameCollection::Instance().GetAllCollections())
    {
        const auto row = std::make_shared<ListViewCollectionItemDescription>();
        std::vector<const CollectionItemData*> items;
        for (const CollectionItemData& item : collection.ListItem)
            items.push_back(&item);
        row->CollectionId = uint32_t(collection.Id);
        row->IsCompleted = collection.IsCompleted;
        row->RequiredItems = std::move(items);
        row->Title = TR::LocalizeGame(collection.CollectionName);
        row->SelectedHandler = &SetSelectedCollectionItem;
        row->SelectedRewardHandler = &SetSelectedRewardItem;
        row->OnClick = [this](const CollectionItemData* item) {
            if (item) OnAddCollectionItemClicked(*item);
        };
        _listOriginal.push_back(row);
    }
    SortCollections(_listOriginal);
    ApplyFilter();
}

void SortCollections(std::vector<CollectionRow>& rows)
{
    struct SortKey // lower ones come first
    {
        bool isCompleted;
        int64_t negativeItemsInBag; // negative, so that most items come first
        bool isUntouched;
        auto operator<=>(const SortKey&) const = default;
    };
    std::vector<std::pair<SortKey, CollectionRow>> sorted;
    for (CollectionRow& row : rows)
    {
        const auto& items = row->RequiredItems();
        const int64_t itemsInBag =
            std::ranges::count_if(items, [](const CollectionItemData* item) { return CountInBag(*item) > 0; });
        const bool isBegun = !row->IsCompleted() && std::ranges::any_of(items, &CollectionItemData::IsCollected);
        const SortKey key{
            .isCompleted = row->IsCompleted(), .negativeItemsInBag = -itemsInBag, .isUntouched = !isBegun};
        sorted.emplace_back(key, std::move(row));
    }
    std::ranges::stable_sort(sorted, {}, &std::pair<SortKey, CollectionRow>::first);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = std::move(sorted[i].second);
}

void PopupCollection::OnFilterToggleChanged(EnumFilterType type)
{
    switch (type)
    {
    case EnumFilterType::All: _filterFunc = nullptr; break;
    case EnumFilterType::Completed: _filterFunc = [](const auto& row) { return row.IsCompleted(); }; break;
    case EnumFilterType::Incompleted: _filterFunc = [](const auto& row) { return !row.IsCompleted(); }; break;
    default: throw std::out_of_range("PopupCollection.OnFilterToggleChanged - unknown filter");
    }
    ApplyFilter();
}

void PopupCollection::ApplyFilter()
{
    _list.clear();
    std::ranges::copy_if(_listOriginal, std::back_inserter(_list),
                         [this](const CollectionRow& row) { return !_filterFunc || _filterFunc(*row); });
    SetPageToFirst();
}

void PopupCollection::OnNext()
{
    if (_currentPage < PageCount()) ShowPage(_currentPage + 1);
}
void PopupCollection::OnPrev()
{
    if (_currentPage > 1) ShowPage(_currentPage - 1);
}

void PopupCollection::ShowPage(int32_t page)
{
    _currentPage = page;
    const size_t first = std::min(size_t((page - 1) * ItemsPerPage), _list.size());
    const size_t end = std::min(first + ItemsPerPage, _list.size());
    _pageRows->Assign({_list.begin() + ptrdiff_t(first), _list.begin() + ptrdiff_t(end)});
    UpdatePaginationInfo();
}

void PopupCollection::UpdatePaginationInfo()
{
    _textPage->SetText(fmt::format("{} / {}", _currentPage, PageCount()));
    _buttonPrev->Interactable = _currentPage > 1;
    _buttonNext->Interactable = _currentPage < PageCount();
}

// ---- bonuses of complete collections

namespace
{
struct BonusSum
{
    EnumApplyTypes type;
    int16_t value;
};

// Adds up the bonuses of all complete collections, in the order in which the kinds first occur.
std::vector<BonusSum> SumBonuses()
{
    std::vector<BonusSum> sums;
    for (const CollectionData& collection : GameCollection::Instance().GetAllCollections())
    {
        if (!collection.IsCompleted) continue;
        for (const CollectionApplyData& bonus : collection.ListApply)
        {
            const auto sum = std::ranges::find(sums, bonus.ApplyType, &BonusSum::type);
            if (sum == sums.end())
                sums.push_back({.type = bonus.ApplyType, .value = int16_t(bonus.ApplyValue)});
            else
                sum->value = int16_t(sum->value + bonus.ApplyValue);
        }
    }
    return sums;
}
}

void PopupCollection::RefreshAffects()
{
    const auto& collections = GameCollection::Instance().GetAllCollections();
    const auto completedCount = std::ranges::count(collections, true, &CollectionData::IsCompleted);
    _progress->Max = float(collections.size());
    _progress->Set(float(completedCount));
    std::vector<std::string> lines;
    for (const BonusSum& sum : SumBonuses())
        lines.push_back(BonusText(sum.type, sum.value));
    if (!completedCount) lines = {TR::LocalizeInterface("COLLECTION_DETAIL_APPLY_NONE")};
    _listBonuses->SetTexts(std::move(lines));
    // Always: the game has no achievements yet.
    _listAchievements->SetTexts({TR::LocalizeInterface("COLLECTION_DETAIL_ACHIV_NONE")});
}

void PopupCollection::ShowCompleteDialog(uint32_t collectionId)
{
    const CollectionData* collection = GameCollection::Instance().GetCollectionById(int32_t(collectionId));
    if (!collection) return;
    std::string bonuses;
    for (const CollectionApplyData& bonus : collection->ListApply)
        bonuses += BonusText(bonus.ApplyType, bonus.ApplyValue) + "<br>";
    _infoTitle->SetText(TR::LocalizeGame(collection->CollectionName));
    _infoText->SetText(bonuses);
    SetClickActions(*_infoOk, *this, {[this] { _infoDialog->SetActive(false); }});
    _infoDialog->SetActive(true);
}

void PopupCollection::OnAddCollectionItemClicked(const CollectionItemData& item)
{
    // Several pieces open the list of stacks, even if they all lie in one.
    const uint32_t count = CountInBag(item);
    if (count == 1) _dialogAdd->SetItem(item); // also opens it
    if (count < 2) return;
    _dialogSelectItem->SetItem(item);
    _dialogSelectItem->Host()->SetActive(true);
}
}
