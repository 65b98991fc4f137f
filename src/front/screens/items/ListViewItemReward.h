#pragma once
#include "locale/TR.h"
#include "runtime/Numbers.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// An item that the player may receive.
struct ListViewItemRewardDescription
{
    uint32_t ItemId = 0, Count = 0;
    bool operator==(const ListViewItemRewardDescription&) const = default;
};

class ListViewItemRewardComponent final : public ListRow<ListViewItemRewardDescription>
{
public:
    void SetData(const ListViewItemRewardDescription& item) override
    {
        _icon->SetAnimation(true);
        _icon->SetItem(int32_t(item.ItemId), Saturate<int32_t>(item.Count), false);
        _name->SetText(TR::LocalizeItem(item.ItemId));
    }
    void Widgets(auto&& bind)
    {
        bind("Icon", _icon);
        bind("Name", _name);
    }

private:
    Ref<UISlot> _icon;
    Ref<Label> _name;
};

// Rows with an item's picture, count and name.
class ListViewItemReward final : public ListView<ListViewItemRewardDescription>
{
};
}
