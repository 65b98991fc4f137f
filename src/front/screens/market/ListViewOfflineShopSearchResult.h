#pragma once
#include "net/packets/OfflineShop.h"
#include "ui/Clicks.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// An offer in the search results.
struct ListViewOfflineShopSearchResultItemDescription
{
    std::string ItemName;
    uint32_t ItemCount = 0;
    std::string ItemPrice;
    uint32_t ItemId = 0; // index in the search results, not the item's type
    bool HasAttribute = false;
    ClickAction OnClickBuy;
    std::function<void(const OfflineshopItemInfo&)> OnSelected;
    OfflineshopItemInfo ItemInfo;
    uint32_t Key() const { return ItemInfo.ItemId; }
};

class ListViewOfflineShopSearchResultComponent final : public ListRow<ListViewOfflineShopSearchResultItemDescription>
{
public:
    void SetData(const ListViewOfflineShopSearchResultItemDescription& item) override;
    void ShowState(RowState state) override; // highlights the buy button of the selected row
    void Widgets(auto&& bind)
    {
        bind("Name", ItemNameAdapter);
        bind("Count", ItemCountAdapter);
        bind("Price/Amount", ItemPriceAdapter);
        bind("Slot", Slot);
        bind("ButtonBuy", ButtonBuy);
    }

private:
    Ref<Label> ItemNameAdapter, ItemCountAdapter, ItemPriceAdapter;
    Ref<UISlot> Slot;
    Ref<Button> ButtonBuy;
};

class ListViewOfflineShopSearchResult final : public ListView<ListViewOfflineShopSearchResultItemDescription>
{
public:
    void DeselectAll() { ShowSelected(-1); }
    void Created() override;
};
}
