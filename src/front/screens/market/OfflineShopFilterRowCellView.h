#pragma once
#include "core/Delegate.h"
#include "net/packets/OfflineShop.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Scroller.h"

namespace GameMain
{
// The selection state of an offer in the list.
class FilterItemData
{
public:
    uint32_t ItemId = 0;
    Delegate<bool> SelectedChanged;
    bool IsSelected() const { return _isSelected; }
    void Select(bool isSelected)
    {
        if (std::exchange(_isSelected, isSelected) != isSelected) SelectedChanged(isSelected);
    }

private:
    bool _isSelected = false;
};

// An offer in the search results, as a cell of a scroller. Its picture is as tall as the item is in the bag. No layout
// uses it: the market window shows a ListViewOfflineShopSearchResult.
class OfflineShopFilterRowCellView final : public ScrollerCell
{
public:
    // Returns the item's name with a book's skill or a purse's gold; "" for an unknown item or skill.
    static std::string TitleOf(const OfflineshopItemInfoEx& item);

    std::function<void(OfflineShopFilterRowCellView&)> selected;           // called when the player selects the cell
    void SetData(int32_t dataIndex, std::shared_ptr<FilterItemData> data); // dataIndex: index in the search results
    void OnSelected()
    {
        if (selected) selected(*this);
    }
    void Widgets(auto&& bind)
    {
        bind("Selected", _selectedMarker);
        bind("Picture", _picture);
        bind("Name", _textName);
        bind("Price", _textPrice);
        bind("Count", _textCount);
    }

private:
    std::shared_ptr<FilterItemData> _data;
    Ref<Object> _selectedMarker;
    Ref<Image> _picture;
    Ref<Label> _textName, _textPrice, _textCount;
};
}
