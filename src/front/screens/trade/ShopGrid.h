#pragma once
#include "model/CustomInventory.h"
#include "screens/items/UIInventory.h"

namespace GameMain
{
// A grid of offers with a title. Offers are packed from the first cell on, over up to six pages, and one can be
// selected. The layouts of all shops have it as ShopInventory, see Trade/ShopWindow.xml.
//
//     _shop->Clear();
//     for (size_t i = 0; i < offers.size(); ++i)
//         _shop->Add(i, offers[i].Item.ToGameItemData(), offers[i].Price);
//     _shop->Show();
//     _shop->OfferTapped.Add(*this, [this](int32_t cell) { ... offers[_shop->At(cell)->Cell] ... });
class ShopGrid final : public Component
{
public:
    Delegate<int32_t /*cell*/> OfferTapped; // the window decides what a tap does
    Delegate<> EmptyCellTapped;
    Delegate<> SelectionLost; // the selected offer was replaced, so nothing is selected now

    // ---- offers. Cells are numbered through all pages; a tall item counts as its uppermost cell.
    void Clear();
    // Adds an offer to the first cell where it fits. Ignores unknown items. `source` identifies the offer for the
    // window.
    void Add(ItemPos source, const GameItemData& item, int64_t price = 0);
    void Add(size_t index, const GameItemData& item, int64_t price = 0)
    {
        Add(ItemPos(INVENTORY, uint16_t(index)), item, price);
    }
    void Show(); // draws the page and its buttons
    // Returns null for an empty cell. The result's `Cell` is the index that was given to Add().
    const CustomSlot* At(int32_t cell) const { return _offers.GetDstSlot(cell); }
    int64_t PriceAt(int32_t cell) const { return At(cell) ? _prices[size_t(cell)] : 0; }
    uint8_t MaxPage() const { return _maxPage; } // the last page with offers

    // ---- selection; it stays while another page is shown
    void Select(int32_t cell); // -1 = none
    int32_t SelectedCell() const { return _selectedCell; }
    const CustomSlot* Selected() const { return At(_selectedCell); }

    void SetTitle(std::string_view title) { _textTitle->SetText(title); }
    UIInventory& View() const { return *_view; }

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind(".", _view);
        bind("Header/TextTitle", _textTitle);
    }

private:
    bool IsSelectedStillThere() const;
    void ShowSelection();

    Ref<UIInventory> _view;
    Ref<Label> _textTitle;
    CustomInventory _offers{UIInventory::PageCount, Inventory_Page_Column, Inventory_Page_Row};
    // By cell.
    std::array<int64_t, size_t(UIInventory::PageCount* UIInventory::PageSize)> _prices{};
    int32_t _selectedCell = -1;               // -1 = none
    std::optional<CustomSlot> _selectedOffer; // as it was when it was selected, like its price
    int64_t _selectedPrice = 0;
    uint8_t _maxPage = 0;
};
}
