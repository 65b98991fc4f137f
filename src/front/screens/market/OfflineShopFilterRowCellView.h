#pragma once
#include "core/Delegate.h"
#include "net/packets/OfflineShop.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Scroller.h"

namespace GameMain
{
// Whether an offer of a list is the chosen one.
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

// An offer that a search has found, as a cell of a scroller: its picture is as high as the item.
class OfflineShopFilterRowCellView final : public ScrollerCell
{
public:
    static std::string TitleOf(const OfflineshopItemInfoEx& item); // of a book with its skill, of a purse with its gold; empty for an unknown one

    std::function<void(OfflineShopFilterRowCellView&)> selected;
    void SetData(int32_t dataIndex, std::shared_ptr<FilterItemData> data); // the place of the offer among all that were found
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
