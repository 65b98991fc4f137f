#pragma once
#include "model/CustomInventory.h"
#include "screens/items/UIInventory.h"

namespace GameMain
{
// A grid of offers with a title. Offers are packed from the first cell on, over up to six pages, and one can be
// selected. The layouts of all shops have it as ShopInventory, `<use address="UserInterface/GUI/Trade/ShopWindow.xml"
// name="..."/>`.
//
//     _shop->Clear();
//     for (size_t place = 0; place < offers.size(); ++place) _shop->Add(place, offers[place].Item.ToGameItemData(),
//     offers[place].Price); _shop->Show(); _shop->OfferTapped.Add(*this, [this](int32_t cell) { _shop->Select(cell);
//     ... offers[_shop->At(cell)->Cell] ... });
class ShopGrid final : public Component
{
public:
    Delegate<int32_t /*cell*/> OfferTapped; // tap on an offer; the window decides what it does
    Delegate<> EmptyCellTapped;             // tap on an empty cell
    Delegate<> SelectionLost;               // the selected offer was replaced, so nothing is selected now

    // ---- offers. Cells are numbered across all pages; a tall item counts as its uppermost cell.
    void Clear();
    // Ignores unknown items, and those without room.
    void Add(ItemPos source, const GameItemData& item, int64_t price = 0);
    void Add(size_t place, const GameItemData& item, int64_t price = 0)
    {
        Add(ItemPos(INVENTORY, uint16_t(place)), item, price);
    }
    void Show(); // the page, its offers and the page buttons
    // Null if empty; its Cell is the place given to Add().
    const CustomSlot* At(int32_t cell) const { return _offers.GetDstSlot(cell); }
    int64_t PriceAt(int32_t cell) const { return At(cell) ? _prices[size_t(cell)] : 0; }
    uint8_t MaxPage() const { return _maxPage; } // the last page with offers

    // ---- selection; it stays while another page is shown
    void Select(int32_t cell); // -1 = none
    int32_t SelectedCell() const { return _selected; }
    const CustomSlot* Selected() const { return At(_selected); }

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
    CustomInventory _offers{UIInventory::PageCount, 6, 6};
    std::array<int64_t, size_t(UIInventory::PageCount* UIInventory::PageSize)> _prices{}; // by cell
    std::optional<CustomSlot> _chosen;
    int64_t _chosenPrice = 0;
    int32_t _selected = -1;
    uint8_t _maxPage = 0;
};
}
