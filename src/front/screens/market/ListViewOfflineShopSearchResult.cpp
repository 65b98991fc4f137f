#include "screens/market/ListViewOfflineShopSearchResult.h"
#include "runtime/Numbers.h"

namespace GameMain
{
void ListViewOfflineShopSearchResultComponent::SetData(const ListViewOfflineShopSearchResultItemDescription& item)
{
    ItemNameAdapter->SetText(item.ItemName);
    ItemCountAdapter->SetText(fmt::format("x {}", item.ItemCount));
    ItemPriceAdapter->SetText(item.ItemPrice);
    Slot->Clear();
    Slot->SetAnimation(true);
    Slot->SetItem(int32_t(item.ItemInfo.Item.Vnum), Saturate<int32_t>(item.ItemCount), item.HasAttribute);
    SetClickActions(*ButtonBuy, *this, {item.OnClickBuy});
}

void ListViewOfflineShopSearchResultComponent::ShowState(RowState state)
{
    ListRow::ShowState(state);
    ButtonBuy->Style = state == RowState::Selected ? "button.primary" : "button";
}

void ListViewOfflineShopSearchResult::Created()
{
    ItemSelected.Add(*this, [this](int) {
        if (const auto* selected = SelectedItem()) selected->OnSelected(selected->ItemInfo);
    });
}
}
